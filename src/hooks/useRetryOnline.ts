import { whenReachable } from '@/common/whenReachable'

/** What could not be loaded is loaded as soon as it can be. */
export function useRetryOnline(content: { error: string }, retry: () => Promise<unknown>) {
  whenReachable(() => {
    if (['offline', 'failed'].includes(content.error)) void retry()
  })
}
