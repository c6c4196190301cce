import { onPageHide, onPageShow } from '@/platform/pages/pageLife'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { useAccountChanges } from './useAccountChanges'

/**
 * Runs `reload` whenever the page comes back to the front, as colleagues may have changed what it
 * shows, and when the details of the account or the team have changed.
 */
export function useReloadAfterChanges(reload: () => void) {
  useAccountChanges(reload)
  let wasLeft = false
  onPageHide(() => (wasLeft = true))
  // Without a network, what is there is the best there is.
  onPageShow(() => wasLeft && isConnected() && reload())
}
