import { coerceString, finiteNumberOr, recordOf, trimmedString, type ReadBy } from '../json'

/** What a sign-in answers. Without a token it failed, whatever its code says. */
export type TokenLoginResult = ReadBy<typeof readTokenLogin>
export const readTokenLogin = recordOf({
  token: trimmedString,
  user_id: coerceString,
  expires_at: coerceString,
})

/** What a request for a code by phone or e-mail answers, also when it comes too early. */
export type PhoneCodeResult = ReadBy<typeof readPhoneCode>
export const readPhoneCode = recordOf({
  /** Seconds for which the code is valid. */
  expires_in: finiteNumberOr,
  /** Seconds until another code can be asked for. */
  retry_after: (value) => finiteNumberOr(value) || 60,
})
