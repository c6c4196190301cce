import { onUnmounted } from 'vue'

/**
 * Ends each opening of a popup exactly once: when its container tells that it has left, or, should
 * that not come, after `patience` in ms.
 */
export function useClosing(patience: () => number, ended: () => void) {
  let isOpen = false
  let timer = 0
  const stopTimer = () => clearTimeout(timer)
  onUnmounted(stopTimer)

  const finish = () => {
    stopTimer()
    if (!isOpen) return
    isOpen = false
    ended()
  }
  return {
    /** Also while the popup closes: it then stays. */
    opened() {
      stopTimer()
      isOpen = true
    },
    closing() {
      stopTimer()
      if (isOpen) timer = setTimeout(finish, patience())
    },
    left: finish,
  }
}
