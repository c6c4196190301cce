/*
 * Takes records out of the local list and stores it, then ends their transfers and removes their
 * images and files. Everything up to the file cleanup happens in one turn, so other code never
 * sees a deleted record still listed. Files that a remaining record points to are spared.
 */
import { deleteRecordingFiles } from '@/common/records/recordingFileCleanup'
import { cancelNetworkDownload } from '@/common/transfer/networkDownload'
import { cancelUpload } from '@/common/transfer/uploadTosManager'
import type { RecordingItem } from '@/common/types/recording'
import { deleteRecordingImages } from '../recording/recordingImages'
import { bumpLocalListEpoch, LocalListStore, persistLocalList, toRecordId } from './localList'
import { clearUploadProgress, forgetActiveDownload, savingRecordIds } from './transfers'

/**
 * Deletes records with their files, and ends their transfers. Rejects when none of the ids names a
 * record.
 */
export async function deleteLocalRecords(ids: readonly (number | string)[]): Promise<true> {
  LocalListStore.error = null
  // Brings strings and numbers to the form of the ids in the list; an id given twice counts once.
  const unwanted = new Set(ids.map(toRecordId))
  const deleted = LocalListStore.list.filter(({ id }) => unwanted.has(id))
  if (!deleted.length) {
    LocalListStore.error = '没有找到要删除的记录'
    throw new Error(LocalListStore.error)
  }
  // The list first: a record without its sound would be worse than sound without a record.
  LocalListStore.list = LocalListStore.list.filter(({ id }) => !unwanted.has(id))
  persistLocalList()
  for (const { id, attach } of deleted) {
    endTransfers(id)
    deleteRecordingImages(id, attach)
  }
  bumpLocalListEpoch()

  LocalListStore.loading = true
  // Collected after the removal: if a deleted record has own.wav and shared.wav and a remaining
  // one has shared.wav, only own.wav goes.
  const needed = new Set(LocalListStore.list.flatMap(filesOf))
  await deleteRecordingFiles(deleted.flatMap(filesOf).filter((path) => !needed.has(path)))
  LocalListStore.loading = false
  return true
}

function endTransfers(id: number) {
  // Uploads go by the id with a suffix, the download by the id alone.
  cancelUpload(`${id}_orig`)
  cancelUpload(`${id}_trans`)
  cancelNetworkDownload(id)
  forgetActiveDownload(id)
  clearUploadProgress(id)
  savingRecordIds.delete(id)
}

/**
 * Two of these may be the same path: a recording that can't be converted has its original as
 * file_path, too.
 */
function filesOf({ file_path, origin_path, transcription_file_path }: RecordingItem) {
  return [file_path, origin_path, transcription_file_path]
}
