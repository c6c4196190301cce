import { isInProgressStatus } from '@/common/types/recording'
import type { SummaryState } from './summaryState'

export function isRetrying(busy: readonly string[]) {
  return busy.includes('retry')
}

/**
 * Whether there is something to read. A record that was read once stays readable without a network and
 * after an error, but not when access to it is refused. One that waits again keeps its summary.
 */
export function isContentReady({ status, detail, busy }: SummaryState): boolean {
  if (!detail || !['ready', 'offline', 'error'].includes(status) || isRetrying(busy)) return false
  const { taskStatus, transcriptStatus, summary } = detail
  if (taskStatus === 'failed' || transcriptStatus === 'failed') return false
  return !isInProgressStatus(taskStatus) || (taskStatus === 'pending' && summary !== '')
}
