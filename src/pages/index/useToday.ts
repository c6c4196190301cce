import { onUnmounted, ref } from 'vue'
import { onPageHide, onPageShow } from '@/platform/pages/pageLife'

/** The time, as far as the day matters: it moves on at midnight and whenever the page comes back. */
export function useToday() {
  const now = ref(Date.now())
  let timer: ReturnType<typeof setTimeout> | undefined

  function renew() {
    stopTimer()
    now.value = Date.now()
    const midnight = new Date(now.value).setHours(24, 0, 0, 0)
    timer = setTimeout(renew, midnight - now.value)
  }
  const stopTimer = () => clearTimeout(timer)

  onPageShow(renew)
  onPageHide(stopTimer)
  onUnmounted(stopTimer)
  return now
}
