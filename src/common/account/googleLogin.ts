import { vendorSettings } from '@/config/settings'
import { login, type GoogleSignInResult } from '@/platform/plugins/hy-googleSignIn'
import { simpleEncrypt } from '../crypto'
import { randomText } from '../ids'
import { apiRequest } from '../request'
import { readTokenLogin } from '../types/signIn'

export type GoogleAnswer =
  | { status: 'confirmed'; idToken: string }
  /** Nobody has to be told. */
  | { status: 'cancelled' }
  /** The phone has no Google account. */
  | { status: 'no-account' }
  | { status: 'failed' }

/** Lets Google confirm who the user is. */
export async function askGoogle(): Promise<GoogleAnswer> {
  const options = { nonce: googleNonce(), clientId: vendorSettings.googleClientId }
  return readGoogleAnswer(await new Promise((resolve) => void login(options, resolve)))
}

export function readGoogleAnswer({ code, msg = '', idToken }: GoogleSignInResult): GoogleAnswer {
  if (code === 0 && idToken) return { status: 'confirmed', idToken }
  if (/cancel/i.test(msg)) return { status: 'cancelled' }
  return { status: msg.includes('No credentials') ? 'no-account' : 'failed' }
}

/** The login token for what Google confirmed; "" when the service refuses. */
export async function tradeGoogleToken(idToken: string): Promise<string> {
  const url = 'api/auth/google/token/v2'
  const { code, data } = await apiRequest({ url, method: 'POST', data: { id_token: idToken } })
  return code === 200 ? readTokenLogin(data).token : ''
}

/** New for every attempt, so that nobody can use an older answer again. */
export function googleNonce(): string {
  return simpleEncrypt(randomText())
}
