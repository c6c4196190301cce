import { coerceString, finiteNumberOr, recordOf, trimmedString } from '../json'

/** What a sign-in answers. Without a token it failed, whatever its code says. */
export const readTokenLogin = recordOf({
  token: trimmedString,
  user_id: coerceString,
  expires_at: coerceString,
})

/** What a request for a code by phone or e-mail answers, also when it comes too early. */
export const readPhoneCode = recordOf({
  /** Seconds for which the code is valid. */
  expires_in: finiteNumberOr,
  /** Seconds until another code can be asked for. */
  retry_after: (value) => finiteNumberOr(value) || 60,
})
