import { ref } from 'vue'
import { logFor } from '@/platform/log'
import {
  checkNotificationPermission,
  requestNotificationPermission,
} from '@/platform/plugins/ts-utils'

const { warn } = logFor('common/notificationPermission', '[NotificationPermission]')

/**
 * How far the question for notifications is. It comes once per start of the app; "denied": the user
 * has just refused, and has yet to be told where to change that.
 */
export const notificationPermissionState = ref<'idle' | 'requesting' | 'denied' | 'done'>('idle')

/** In ms: nobody answers that quickly. Some browsers refuse by themselves, without a question. */
const quickestAnswer = 400

/** Browsers ask once: who refused before the start is not bothered again. */
export async function askForNotifications() {
  const known = checkNotificationPermission()
  if (known !== 'prompt') {
    notificationPermissionState.value = 'done'
    return
  }
  notificationPermissionState.value = 'requesting'
  try {
    const askedAt = performance.now()
    const isGranted = await requestNotificationPermission()
    const wasAsked = performance.now() - askedAt > quickestAnswer
    notificationPermissionState.value = !isGranted && wasAsked ? 'denied' : 'done'
  } catch (reason) {
    warn(reason)
    notificationPermissionState.value = 'done'
  }
}
