import type { LoginPopup } from '@/common/account/loginPopup'
import { translate } from '@/common/i18n'
import { showDialog } from '@/platform/surfaces/dialog'

export function useGoogleLogin(popup: LoginPopup) {
  function loginWithGoogle(_trigger: 'click') {
    if (!popup.requireAgreement('google')) return
    showDialog({
      content: translate('login.googleLoginFail'),
      cancelText: '',
      confirmText: translate('app.confirmText'),
    })
  }
  return { loginWithGoogle }
}
