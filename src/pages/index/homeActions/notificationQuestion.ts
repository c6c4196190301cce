import { watch, type Ref } from 'vue'
import { askForNotifications, notificationPermissionState } from '@/common/notificationPermission'

/** In ms: the page is there first, and its question later. */
const delay = 2000

/** Asks for notifications once, while the user looks at their records. */
export function useNotificationQuestion(isInFront: Ref<boolean>, explainRefusal: () => void) {
  watch(
    () => isInFront.value && notificationPermissionState.value,
    (state, _, onCleanup) => {
      if (state === 'denied') {
        notificationPermissionState.value = 'done'
        explainRefusal()
      }
      if (state !== 'idle') return
      const timer = setTimeout(() => void askForNotifications(), delay)
      onCleanup(() => clearTimeout(timer))
    },
    { flush: 'post' },
  )
}
