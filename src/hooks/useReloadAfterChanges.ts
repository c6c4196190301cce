import { onPageHide, onPageShow } from '@/platform/pages/pageLife'
import { recordChangeCount } from '@/store/cloudRecords/recordChanges'

/** Runs `reload` when the page comes back to the front after records were changed on others. */
export function useReloadAfterChanges(reload: () => void) {
  let seen = recordChangeCount.value
  onPageHide(() => (seen = recordChangeCount.value))
  onPageShow(() => {
    if (seen !== recordChangeCount.value) reload()
  })
}
