import type { Text } from '@/texts'
import { vendorAccounts, vendorCode } from '../vendors'
import { pickVendorAccount } from './vendorAccountSheet'

const google: Text = ['Google', 'Google', 'Google', 'Google']

export interface GoogleSignIn {
  /** New for every attempt. */
  nonce: string
  /** Of the app's backend, which the token is for. */
  clientId: string
}

export interface GoogleSignInResult {
  /** 0 is success. */
  code: number
  msg?: string
  idToken?: string
}

/** The local service stands in for Google. It takes no nonce: its tokens are good for one use. */
export async function login(
  _options: GoogleSignIn,
  callback: (result: GoogleSignInResult) => void,
) {
  const accounts = await vendorAccounts('google')
  if (accounts.length === 0) {
    callback({ code: -1, msg: 'not available in this browser' })
    return
  }
  const account = await pickVendorAccount(google, accounts)
  if (!account) {
    callback({ code: -1, msg: 'canceled' })
    return
  }
  const idToken = await vendorCode('google', account)
  callback(idToken ? { code: 0, idToken } : { code: -1, msg: 'no answer' })
}

/** Makes the next login ask for the account again, which it does here anyway. */
export function logout(callback: () => void = () => {}) {
  callback()
}
