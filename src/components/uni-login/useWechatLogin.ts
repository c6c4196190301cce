/*
 * Runs the WeChat login for a popup and turns its result into a finished login, a request for a
 * phone number or a toast. The shared `loginBusy` flag blocks a second start, and a run token lets
 * a cancelled run end without touching that flag.
 */
import { loginBusy, hideLoginBusy } from '@/common/account/loginHost'
import type { LoginPopup } from '@/common/account/loginPopup'
import { oauthErrorTextKey } from '@/common/account/oauthErrors'
import { loginWithWechat } from '@/common/account/wechatLogin'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { showAppToast } from '@/common/toast'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { userInfo } from '@/store/userInfo'

export function useWechatLogin(popup: LoginPopup) {
  const { isActive, region } = popup
  const runs = latestRun(() => region.value)

  async function startWechatLogin() {
    if (!isActive.value || region.value !== 'mainland' || loginBusy.value) return
    if (!popup.requireAgreement('weixin')) return
    const isLatest = runs.start()
    // Stricter than `isLatest`: a sheet that closed or a user who is already logged in stops the
    // login, yet the latest run must still clear the busy state below.
    const isCurrent = () => isLatest() && isActive.value && !userInfo.isLogin
    loginBusy.value = true
    showLoading({ title: translate('public.requestLoading') })

    const result = await loginWithWechat(isCurrent)
    if (isCurrent()) {
      if (result.status === 'need-bind-phone') {
        // The login stays busy until the phone number is there.
        hideLoading()
        popup.askForPhone(result.bindTicket)
        return
      }
      if (result.status === 'success') await popup.finishLogin(result.token, 'weixin')
    }
    if (!isLatest()) return
    hideLoginBusy()
    if (result.status === 'failed') {
      showAppToast({ title: translate(oauthErrorTextKey('wechat', result.reason)) })
    }
  }

  /** What a login under way still answers is dropped. */
  return { startWechatLogin, cancelWechatLogin: runs.cancel }
}
