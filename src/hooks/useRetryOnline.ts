import { onUnmounted } from 'vue'
import type { RecordPages } from '@/common/records/recordPages'
import { onNetworkChange } from '@/platform/network'

/** A list that could not be loaded for want of a network is loaded when there is one again. */
export function useRetryOnline(pages: RecordPages, retry: () => Promise<boolean>) {
  const stop = onNetworkChange(({ isConnected }) => {
    if (isConnected && pages.error === 'offline') void retry()
  })
  onUnmounted(stop)
}
