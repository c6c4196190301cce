import { coerceString, finiteNumberOr, listOf, recordOf, trimmedString } from '../json'

/** What a sign-in answers. Without a token it failed, whatever its code says. */
export interface TokenLoginResult {
  token: string
  user_id: string
  expires_at: string
}

/** What a request for a code by phone or e-mail answers, also when it comes too early. */
export interface PhoneCodeResult {
  /** Seconds for which the code is valid. */
  expires_in: number
  /** Seconds until another code can be asked for. */
  retry_after: number
}

/** What a developer's token answers: who he may sign in as. */
export interface TestUserSwitch {
  current_user_id: string
  target_user_id: string
  /** Of the target account; "" when none was asked for. */
  token: string
  test_users: TestUser[]
}

export interface TestUser {
  id: string
  note: string
}

export const readTokenLogin = recordOf<TokenLoginResult>({
  token: trimmedString,
  user_id: coerceString,
  expires_at: coerceString,
})

export const readPhoneCode = recordOf<PhoneCodeResult>({
  expires_in: finiteNumberOr,
  retry_after: (value) => finiteNumberOr(value) || 60,
})

export const readTestUserSwitch = recordOf<TestUserSwitch>({
  current_user_id: coerceString,
  target_user_id: coerceString,
  token: trimmedString,
  test_users: listOf(recordOf<TestUser>({ id: coerceString, note: coerceString })),
})
