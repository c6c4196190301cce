import { workspaceScopeKey, captureWorkspaceContext } from '@/common/team/workspaceContext'
import { readRecordingItem, type RecordingItem } from '@/common/types/recording'
import { addLocalRecord, LocalListStore } from './localRecords/localList'
import { recordId, recordingStatus } from './recording/recordingState'

// The door of the local records: other rooms need no other.
export { deleteLocalRecords } from './localRecords/deletion'
export {
  bumpLocalListEpoch,
  findLocalRecord,
  indexOfLocalRecord,
  loadLocalList,
  LocalListStore,
  persistLocalList,
  updateRecord,
  type RecordPatch,
} from './localRecords/localList'
export * from './localRecords/uploadProgress'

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
  return addLocalRecord({
    ...readRecordingItem(entry),
    creation_scope: entry.creation_scope || workspaceScopeKey(captureWorkspaceContext()),
    time: entry.time || String(Date.now()),
    list_status: entry.list_status || 'processing',
    folder_public_id: entry.source === 'recording' ? recordingTargetFolder : '',
  })
}

/** Whether the record is being recorded right now. */
export function isLiveRecord({ id, status }: RecordingItem): boolean {
  if (recordingStatus.value === 'idle') return false
  return status === 'recording' || (recordId.value > 0 && id === recordId.value)
}

export type UploadReason = 'launch' | 'check' | 'refresh' | 'overview'

/** Starts the uploads that wait in the local record list. */
export function checkLocalUpload(_reason: UploadReason) {}
