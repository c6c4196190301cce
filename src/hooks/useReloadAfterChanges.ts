import { onPageHide, onPageShow } from '@/platform/pages/pageLife'
import { useAccountChanges } from './useAccountChanges'

/**
 * Runs `reload` whenever the page comes back to the front, as colleagues may have changed what it
 * shows, and when the details of the account or the team have changed.
 */
export function useReloadAfterChanges(reload: () => void) {
  useAccountChanges(reload)
  let wasLeft = false
  onPageHide(() => (wasLeft = true))
  onPageShow(() => wasLeft && reload())
}
