import type { Text } from '@/texts'
import type { Failure } from '../failure'
import { vendorAccounts, vendorCode } from '../vendors'
import { pickVendorAccount } from './vendorAccountSheet'

const wechat: Text = ['微信', 'WeChat', 'WeChat', 'WeChat']

/** The phone's ways to let another app confirm who its user is. */
export interface OAuthLogin {
  provider: 'weixin'
  /** Only asks for a code, which the app's backend trades for the user. */
  onlyAuthorize: true
  success: (result: { code: string }) => void
  fail: (failure: Failure) => void
}

export async function oauthLogin({ success, fail }: OAuthLogin) {
  const accounts = await vendorAccounts('wechat')
  if (accounts.length === 0) {
    fail({ errCode: 1310500, errMsg: 'login:fail not available in this browser' })
    return
  }
  const account = await pickVendorAccount(wechat, accounts)
  if (account) success({ code: await vendorCode('wechat', account) })
  else fail({ errCode: 1310509, errMsg: 'login:fail cancel' })
}
