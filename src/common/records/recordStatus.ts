/*
 * Works out what a card says about its record, and whether work on the record is underway. Local
 * records go by their own set of states, while for the others the status from the service decides.
 * Nothing is stored: the result is a copy of the item with the status fields added.
 */
import type { translate } from '../i18n'
import { isInProgressStatus } from '../types/recording'
import type { HomeListItem } from './homeListItem'

/** What a card says about the work on its record. */
export interface RecordStatus {
  /** "" when there is nothing to say. */
  statusText: string
  /** What a tap on it does. */
  statusAction: '' | 'sync' | 'retry'
  /**
   * No state sets both this and `statusError`.
   */
  statusLoading: boolean
  statusError: boolean
}

type Item = Pick<HomeListItem, 'kind' | 'taskStatus' | 'taskPhase' | 'transferProgress'>
type Translate = typeof translate

/**
 * "waiting" is missing here because it also depends on the progress.
 */
const busyOnPhone = [
  'recording',
  'paused',
  'transformation',
  'download',
  'upload',
  'create_pending',
]

/** Whether the phone or the service is at work on it: it can't be renamed or sent then. */
export function isRecordBusy({ kind, taskStatus, transferProgress = 0 }: Item): boolean {
  // The list above holds for local records only. Of those, one that is waiting is free at progress
  // 0 and busy from the first progress on.
  if (kind !== 'local') return isInProgressStatus(taskStatus)
  return busyOnPhone.includes(taskStatus) || (taskStatus === 'waiting' && transferProgress > 0)
}

export function presentRecordStatus<Shown extends Item>(
  item: Shown,
  { text }: { text: Translate },
): Shown & RecordStatus {
  // Spread between the item and its status, this clears status fields that the item may already
  // carry and fills in those that a branch leaves out.
  const nothing = { statusText: '', statusAction: '', statusLoading: false, statusError: false }
  const status = item.kind === 'local' ? localStatus(item, text) : cloudStatus(item, text)
  return { ...item, ...(nothing as RecordStatus), ...status }
}

function localStatus(item: Item, text: Translate): Partial<RecordStatus> {
  switch (item.taskStatus) {
    case 'error':
      return {
        statusText: text('components.recordItem.syncFailed'),
        statusAction: 'retry',
        statusError: true,
      }
    case 'failed':
      return { statusText: text('components.recordItem.processFailed'), statusError: true }
    case 'recording':
    case 'paused':
      return { statusText: text('components.recordItem.recording') }
    case 'upload':
      return { statusText: text('components.recordItem.syncing'), statusLoading: true }
    case 'waiting':
    // It waits for the network.
    case 'warning':
      // A missing progress counts like 0: nothing is being sent yet, so a tap may start it.
      return item.transferProgress
        ? { statusText: text('components.recordItem.syncing'), statusLoading: true }
        : { statusText: text('components.recordItem.syncCloud'), statusAction: 'sync' }
    // "transformation", "download" and "create_pending" end up here, and so does a status that no
    // case names.
    default:
      return { statusText: text('components.recordItem.processing'), statusLoading: true }
  }
}

function cloudStatus(item: Item, text: Translate): Partial<RecordStatus> {
  if (item.kind === 'shared') return {}
  if (isRecordBusy(item)) {
    // The service may name its present step; without one the general text stands in.
    const statusText = item.taskPhase || text('components.recordItem.processing')
    return { statusText, statusLoading: true }
  }
  // Success, like any other status that is neither in progress nor failed, needs no words.
  if (item.taskStatus !== 'failed') return {}
  return { statusText: text('components.recordItem.processFailed'), statusError: true }
}
