import { onPageHide, onPageShow } from '@/platform/pages/pageLife'
import { recordChangeCount } from '@/store/cloudRecords/recordChanges'
import { useAccountChanges } from './useAccountChanges'

/**
 * Runs `reload` when the page comes back to the front after records were changed on others, and when
 * the details of the account or the team have changed.
 */
export function useReloadAfterChanges(reload: () => void) {
  useAccountChanges(reload)
  let seen = recordChangeCount.value
  onPageHide(() => (seen = recordChangeCount.value))
  onPageShow(() => {
    if (seen !== recordChangeCount.value) reload()
  })
}
