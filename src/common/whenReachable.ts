import { getCurrentScope, onScopeDispose } from 'vue'
import { onNetworkChange } from '@/platform/network'
import { whenOutdated } from './whenOutdated'

/**
 * Runs when what got no answer may get one now: there is a network again, or the service is back. It
 * ends with the component that asks for it.
 */
export function whenReachable(run: () => void) {
  whenOutdated(['service'], run)
  const stop = onNetworkChange(({ isConnected }) => isConnected && run())
  if (getCurrentScope()) onScopeDispose(stop)
}
