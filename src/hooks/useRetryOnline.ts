import { onUnmounted } from 'vue'
import { onNetworkChange } from '@/platform/network'

/** What could not be loaded is loaded when there is a network again. */
export function useRetryOnline(content: { error: string }, retry: () => Promise<unknown>) {
  const stop = onNetworkChange(({ isConnected }) => {
    if (isConnected && ['offline', 'failed'].includes(content.error)) void retry()
  })
  onUnmounted(stop)
}
