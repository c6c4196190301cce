import { translate } from './i18n'
import { noReason, type ApiResponse } from './request'

/** Nobody knows whether the service did what it was asked. */
export const isUnclear = ({ code }: Pick<ApiResponse, 'code'>): boolean =>
  code < 0 || code === 408 || code >= 500

/** Other messages are for the log. */
const hasWords = ({ code, message }: Pick<ApiResponse, 'code' | 'message'>): boolean =>
  code > 0 && message !== noReason

/** What the service itself says to a refusal; "" when there is nothing for people to read. */
export const refusalWords = (answer: Pick<ApiResponse, 'code' | 'message'>): string =>
  hasWords(answer) ? answer.message : ''

/**
 * What people are told of a write that didn't succeed: that nobody knows how it ended, else why it was
 * refused, else `failed`.
 */
export function writeFailure(
  answer: Pick<ApiResponse, 'code' | 'message'>,
  failed: string,
): string {
  return isUnclear(answer) ? translate('menu.unclear') : refusalWords(answer) || failed
}

/** What people are told of a request that failed: the service's own words, which may be "". */
export function failureText(answer: Pick<ApiResponse, 'code' | 'message'>): string {
  return hasWords(answer) ? answer.message : translate('login.phoneBinding.requestFailed')
}
