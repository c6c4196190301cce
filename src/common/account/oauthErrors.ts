import type { MessageKey } from '../i18n/messages'
import { coerceObject, trimmedString } from '../json'

export type OAuthProvider = 'wechat' | 'apple'

/** What the service says when it refuses a login through another company. */
const reasons = {
  WECHAT_PHONE_CODE_INVALID: 'phone-code-invalid',
  APPLE_PHONE_CODE_INVALID: 'phone-code-invalid',
  WECHAT_PHONE_INVALID: 'phone-invalid',
  APPLE_PHONE_INVALID: 'phone-invalid',
  WECHAT_BINDING_CONFLICT: 'bind-conflict',
  APPLE_BINDING_CONFLICT: 'bind-conflict',
  WECHAT_DISABLED: 'disabled',
  APPLE_PHONE_BINDING_DISABLED: 'binding-disabled',
  APPLE_IDENTITY_INVALID: 'identity-invalid',
  WECHAT_ACCOUNT_UNAVAILABLE: 'account-unavailable',
  APPLE_ACCOUNT_UNAVAILABLE: 'account-unavailable',
  WECHAT_RATE_LIMITED: 'rate-limited',
  APPLE_RATE_LIMITED: 'rate-limited',
  WECHAT_UPSTREAM_ERROR: 'upstream',
  WECHAT_UNAVAILABLE: 'upstream',
  APPLE_UNAVAILABLE: 'upstream',
  WECHAT_STATE_INVALID: 'expired',
  WECHAT_CODE_INVALID: 'expired',
  WECHAT_PHONE_TICKET_INVALID: 'expired',
  APPLE_STATE_INVALID: 'expired',
  APPLE_PHONE_TICKET_INVALID: 'expired',
} as const

export type OAuthRefusal = (typeof reasons)[keyof typeof reasons] | 'failed'

export type OAuthFailure =
  OAuthRefusal | 'not-installed' | 'unavailable' | 'authorization-failed' | 'invalid-response'

const textKeys: Partial<Record<OAuthFailure, MessageKey>> = {
  expired: 'login.oauthError.expired',
  'phone-code-invalid': 'login.oauthError.phoneCodeInvalid',
  'phone-invalid': 'login.oauthError.phoneInvalid',
  'bind-conflict': 'login.oauthError.bindConflict',
  disabled: 'login.wechatError.disabled',
  'binding-disabled': 'login.appleError.bindingDisabled',
  'identity-invalid': 'login.appleError.identityInvalid',
  'account-unavailable': 'login.oauthError.accountUnavailable',
  'rate-limited': 'login.oauthError.rateLimited',
  upstream: 'login.oauthError.upstream',
  'not-installed': 'login.wechatNotInstalled',
  unavailable: 'login.oauthUnavailable',
}

/** The service's name for a refusal, out of the data of its answer; "" when it gives none. */
export function errorFieldText(data: unknown): string {
  return trimmedString(coerceObject(data).error)
}

export function mapOAuthErrorCode(error: string): OAuthRefusal {
  const known: Record<string, OAuthRefusal> = reasons
  return (Object.hasOwn(known, error) && known[error]) || 'failed'
}

/** The text that tells the user. */
export function oauthErrorTextKey(provider: OAuthProvider, reason: OAuthFailure): MessageKey {
  if (provider === 'apple' && reason === 'bind-conflict') return 'login.appleError.bindingConflict'
  const general = provider === 'apple' ? 'login.appleLoginFail' : 'login.wechatLoginFailed'
  return textKeys[reason] ?? general
}
