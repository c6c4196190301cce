/*
 * Looks at the connection on a timer and turns changes into toasts. `look` compares the present
 * state with the last one seen, while the alert count and the time of the last alert decide
 * whether a loss is told again. This state belongs to one call of the hook, so start and stop have
 * to come from the same call.
 */
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { logFor } from '@/platform/log'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { hasLoginToken } from '@/store/userStore'

const { log } = logFor('hooks/useNetworkDetection', '[网络检测]')

const lookEvery = 3000
const remindAfter = 20_000
const maxAlerts = 3

/** Tells the user when the connection is lost, three times at most, and when it is back. */
export function useNetworkDetection() {
  let timer = 0
  let wasConnected = true
  /** By a clock that never jumps, unlike the time of day. */
  let lastAlertAt = -Infinity
  let alertCount = 0

  /** Counts the alerts anew, unless it runs already. */
  function startNetworkDetection() {
    if (timer) return
    wasConnected = isConnected()
    forgetAlerts()
    // While signed out, `wasConnected` stays as it was, so a change meanwhile is noticed at the
    // first look after a login.
    timer = setInterval(() => hasLoginToken() && look(), lookEvery)
  }

  function stopNetworkDetection() {
    clearInterval(timer)
    timer = 0
  }

  function look() {
    const connected = isConnected()
    if (connected && !wasConnected) noteReturn()
    else if (!connected && alertCount < maxAlerts) noteLoss()
    // Set last, because `noteLoss` still reads the state before this look.
    wasConnected = connected
  }

  function noteReturn() {
    const title = translate('app.network.restored')
    showAppToast({ title, icon: 'success', duration: 2000, position: 'top' })
    forgetAlerts()
  }

  function noteLoss() {
    // After an alert at 6 s, the look at 24 s has 2 s to wait and only logs; the one at 27 s
    // alerts. From `-Infinity` the wait is negative, so nothing holds a first alert back.
    const wait = lastAlertAt + remindAfter - performance.now()
    if (!wasConnected && wait > 0) {
      const seconds = Math.ceil(wait / 1000)
      log('网络仍未连接，距下次提醒还有', seconds, '秒，剩余提醒次数:', maxAlerts - alertCount)
      return
    }
    if (wasConnected) log('网络断开，准备提示', alertCount)
    const title = translate(wasConnected ? 'app.network.lost' : 'app.network.missing')
    showAppToast({ title, duration: 3000, position: 'top' })
    lastAlertAt = performance.now()
    alertCount++
  }

  function forgetAlerts() {
    lastAlertAt = -Infinity
    alertCount = 0
  }

  return { startNetworkDetection, stopNetworkDetection }
}
