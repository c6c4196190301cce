import { translate } from './i18n'
import { noReason, type ApiResponse } from './request'

/** What the service itself says to a refusal; "" when there is nothing for people to read. */
export const refusalWords = ({ code, message }: Pick<ApiResponse, 'code' | 'message'>): string =>
  code > 0 && message !== noReason ? message : ''

/**
 * What people are told of a request that failed: the service's own words, which may be "". All others
 * are for the log.
 */
export function failureText({ code, message }: Pick<ApiResponse, 'code' | 'message'>): string {
  const hasWords = code > 0 && message !== noReason
  return hasWords ? message : translate('login.phoneBinding.requestFailed')
}
