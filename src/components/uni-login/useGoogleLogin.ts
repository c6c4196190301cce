/*
 * Signs in with Google: once the terms are agreed to, it gets an id token from Google, trades it
 * for one of the app and hands that to the popup. The popup may close during either wait, so
 * isActive is read again after each.
 */
import { askGoogle, tradeGoogleToken } from '@/common/account/googleLogin'
import type { LoginPopup } from '@/common/account/loginPopup'
import { translate } from '@/common/i18n'
import { sleep } from '@/platform/sleep'
import { showDialog } from '@/platform/surfaces/dialog'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'

export function useGoogleLogin(popup: LoginPopup) {
  // Keeps a second tap from asking Google again while the first question is open.
  let isAsking = false

  async function loginWithGoogle() {
    if (isAsking || !popup.requireAgreement('google')) return
    isAsking = true
    const answer = await askGoogle()
    isAsking = false
    // A cancel is the user's own choice, so no failure is told.
    if (!popup.isActive.value || answer.status === 'cancelled') return
    if (answer.status === 'confirmed') {
      await finish(answer.idToken)
      return
    }
    // Google's own message leaves first.
    if (answer.status === 'failed') await sleep(300)
    tellFailure()
  }

  /** The waiting sign stays until the user is loaded. */
  async function finish(idToken: string) {
    showLoading({ title: 'login...' })
    const token = await tradeGoogleToken(idToken)
    if (token && popup.isActive.value) {
      await popup.finishLogin(token, 'google')
      return
    }
    hideLoading()
    // With a token but a closed popup it ends in silence; only a failed trade is told.
    if (!token) tellFailure()
  }

  return { loginWithGoogle }
}

function tellFailure() {
  const content = translate('login.googleLoginFail')
  showDialog({ content, cancelText: '', confirmText: translate('app.confirmText') })
}
