import { openLogin } from '@/common/account/loginHost'
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { networkMediaUrl } from '@/common/transfer/networkDownload'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { cloudList } from '../userListStore'
import { hasLoginEnded } from '../userStore'
import { deleteLocalRecords } from './deletion'
import { applyLateChanges, noteLateChange } from './lateChanges'
import { findLocalRecord, isLiveRecord, updateRecord } from './localList'
import { isIdle, sendRecord, submitAgain } from './uploadQueue'
import { isSeenTwice } from './uploadSubmission'

let startDownload: (recordId: number) => unknown = () => {}

/** The import of links knows how to download, and tells it here: it stands above the list. */
export function whenDownloadIsRetried(start: (recordId: number) => unknown) {
  startDownload = start
}

/**
 * What the user does to a record of the phone. Rejects when there is none to rename or delete, or
 * when it is being recorded.
 */
export async function uploadLocalRecordById(
  id: number | string,
  action: 'rename' | 'delete' | 'sync' | 'retry',
  title = '',
  /** The media of the link never came. */
  needsDownload = false,
) {
  if (action === 'rename') await renameRecord(id, title)
  else if (action === 'delete') await deleteRecord(id)
  else if (action === 'retry' && needsDownload) retryNetworkDownload(Number(id))
  else await sendNow(id)
}

async function renameRecord(id: number | string, name: string) {
  noteLateChange(await updateRecord(id, { name }), 'rename', name)
  applyLateChanges(cloudList.value)
}

async function deleteRecord(id: number | string) {
  const record = findLocalRecord(id)
  if (record && isLiveRecord(record)) throw new Error('the recording still runs')
  // Whoever sees both only wants to be rid of the one.
  if (record && !isSeenTwice(id)) noteLateChange(record, 'delete')
  await deleteLocalRecords([id])
}

async function sendNow(id: number | string) {
  const record = findLocalRecord(id)
  if (!record || !isIdle(record) || record.status === 'failed') return
  if (!isConnected()) {
    showAppToast({ title: translate('menu.checkNetworkText') })
    return
  }
  if (await hasLoginEnded()) return openLogin('/pages/index/index')
  const isFromLink = record.network_platform || networkMediaUrl(record.id)
  if (record.status === 'create_pending') await submitAgain(record)
  else if (!record.file_path && isFromLink) retryNetworkDownload(record.id)
  else await sendRecord(record, true)
}

function retryNetworkDownload(id: number) {
  if (networkMediaUrl(id)) startDownload(id)
  else showAppToast({ title: translate('components.network.retryResolveHint') })
}
