import { ref } from 'vue'
import { whenOutdated } from '@/common/whenOutdated'
import { onPageShow } from '@/platform/pages/pageLife'

/** The time, as far as the day matters: it moves on at midnight and whenever the page comes back. */
export function useToday() {
  const now = ref(Date.now())
  const renew = () => (now.value = Date.now())
  onPageShow(renew)
  whenOutdated(['midnight'], renew)
  return now
}
