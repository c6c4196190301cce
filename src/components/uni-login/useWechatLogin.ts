import type { LoginPopup } from '@/common/account/loginPopup'
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'

export function useWechatLogin(popup: LoginPopup) {
  function startWechatLogin() {
    if (!popup.requireAgreement('weixin')) return
    showAppToast({ title: translate('login.oauthUnavailable') })
  }
  /** What a login under way still answers is dropped. */
  function cancelWechatLogin() {}
  return { startWechatLogin, cancelWechatLogin }
}
