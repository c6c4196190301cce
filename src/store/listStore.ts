import { workspaceScopeKey, captureWorkspaceContext } from '@/common/team/workspaceContext'
import { readRecordingItem, type RecordingItem } from '@/common/types/recording'
import { addLocalRecord, LocalListStore } from './localRecords/localList'
import { closeOpenRecordings } from './localRecords/openRecordings'
import { handleUpload } from './localRecords/uploadQueue'
import { recordingStatus } from './recording/recordingState'

// What most other rooms need of the local records.
export { deleteLocalRecords } from './localRecords/deletion'
export {
  bumpLocalListEpoch,
  findLocalRecord,
  indexOfLocalRecord,
  isLiveRecord,
  loadLocalList,
  LocalListStore,
  persistLocalList,
  updateRecord,
  type RecordPatch,
} from './localRecords/localList'
export { whenDownloadIsRetried, uploadLocalRecordById } from './localRecords/recordActions'
export { isForeignRecord } from './localRecords/recordSpace'
export {
  activeDownloadIds,
  clearUploadProgress,
  forgetActiveDownload,
  isDownloadActive,
  savingRecordIds,
  setUploadProgress,
  uploadingRecordIds,
  uploadProgressMap,
  uploadProgressVersion,
  type UploadProgress,
} from './localRecords/transfers'
export { isStranded } from './localRecords/strandedRecords'
export { checkLocalUpload, handleUpload, type UploadReason } from './localRecords/uploadQueue'
export {
  isSeenTwice,
  mayBeSentAgain,
  reconcileSubmittedRecords,
  submittedCleanupVersion,
  successorOf,
} from './localRecords/uploadSubmission'

/** The folder that the next recording goes to; "" for none. */
let recordingTargetFolder = ''

export function setRecordingTargetFolder(folderId: string) {
  recordingTargetFolder = folderId.startsWith('fld_') ? folderId : ''
}

/** What a new record tells of itself; the rest is empty. An id is drawn for it. */
export type NewLocalRecord = Partial<RecordingItem> & Pick<RecordingItem, 'name' | 'status'>

/** Resolves with the record as it is in the list. It is there, and stored, in the same turn. */
export async function createLocalRecord(entry: NewLocalRecord): Promise<RecordingItem> {
  LocalListStore.error = null
  const record = addLocalRecord({
    ...readRecordingItem(entry),
    creation_scope: entry.creation_scope || workspaceScopeKey(captureWorkspaceContext()),
    time: entry.time || String(Date.now()),
    list_status: entry.list_status || 'processing',
    folder_public_id: entry.source === 'recording' ? recordingTargetFolder : '',
  })
  if (record.status === 'waiting' || record.status === 'upload') void handleUpload(record.id)
  return record
}

/**
 * For whoever comes back to the list while nothing is recorded: what a recording left open is
 * complete, and goes out.
 */
export function reconcileStuckRecordings() {
  if (recordingStatus.value !== 'idle') return
  void closeOpenRecordings()
}
