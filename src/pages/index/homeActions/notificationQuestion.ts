import { watch, type Ref } from 'vue'
import { askForNotifications, notificationPermissionState } from '@/common/notificationPermission'
import { isSheetOpen } from '@/platform/surfaces/behindSheets'

/** In ms: the page is there first, and its question later. */
const delay = 2000

/** Asks for notifications once, while the user looks at their records: in a sheet, they do something else. */
export function useNotificationQuestion(isInFront: Ref<boolean>, explainRefusal: () => void) {
  watch(
    () => isInFront.value && !isSheetOpen() && notificationPermissionState.value,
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
