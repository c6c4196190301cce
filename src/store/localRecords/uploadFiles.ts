/*
 * Uploads the files of one record, first its pictures and then its sound and transcript, all with
 * the token and server of the context it was given. Keys go into the record through patchRecord,
 * which stores them at once, and files that have a key are skipped on the next try. Failed
 * pictures are passed to goesWithoutPictures, while a failed sound ends the attempt. Progress
 * takes a separate path that doesn't write to the storage.
 */
import type { WorkspaceContext } from '@/common/team/workspaceContext'
import { uploadFiles, type UploadFileInfo } from '@/common/transfer/uploadTosManager'
import type { RecordingItem } from '@/common/types/recording'
import { logFor } from '@/platform/log'
import { recordingImagePath } from '../recording/recordingImages'
import { resolveRecordAudio, usableTranscriptPath } from './localAudio'
import { bumpLocalListEpoch, isInList, patchRecord } from './localList'
import { goesWithoutPictures } from './refusedPictures'
import { setUploadProgress } from './transfers'

const { warn } = logFor('store/listStore', '[LocalUpload]')

/**
 * Brings what the record names into the object storage, and notes each file as soon as it is there:
 * the next try goes on from it. False when the sound or a picture is missing, which nobody could make
 * again. The service writes a missing transcript itself.
 */
export async function uploadRecordFiles(
  record: RecordingItem,
  context: WorkspaceContext,
  isWanted: boolean,
): Promise<boolean> {
  const sender = { authToken: context.token, authServer: context.server }
  // The sound waits for the pictures: if they fail and may not be left out, it isn't sent at all.
  return (await uploadPictures(record, sender, isWanted)) && uploadSound(record, sender)
}

interface Sender {
  authToken: string
  authServer: string
}

async function uploadPictures(record: RecordingItem, sender: Sender, isWanted: boolean) {
  const { id } = record
  const pictures = record.attach
    .filter(({ oss_key, is_left_out }) => !oss_key && !is_left_out)
    .map(({ time_point }) => ({ time_point, path: recordingImagePath(time_point, id) }))
    .filter(({ path }) => path)
  if (!pictures.length) return true

  const files = pictures.map(({ time_point, path }): UploadFileInfo => {
    const name = `attach_${id}_${time_point}`
    return { id: name, name: `${name}.jpg`, filePath: path, type: 'attach' }
  })
  const results = await uploadFiles(files, { ...sender, maxConcurrent: 2 })
  // Results are matched to pictures by position. With pictures at 5 and 12 of which only the first
  // succeeds, 12 maps to undefined, gets an empty key below, and is tried again next time.
  const keys = new Map(pictures.map(({ time_point }, at) => [time_point, results[at]?.key]))
  // Reads record.attach anew after the wait, so changes made to the pictures during the upload are
  // kept.
  patchRecord(id, {
    attach: record.attach.map((picture) => ({
      ...picture,
      oss_key: picture.oss_key || keys.get(picture.time_point) || '',
    })),
  })
  // Keyed by time point, as goesWithoutPictures looks them up.
  const failures = new Map(
    results.flatMap((result, at) => {
      const picture = pictures[at]
      return picture && result.status !== 'SUCCESS' ? [[picture.time_point, result] as const] : []
    }),
  )
  for (const { taskId, error } of failures.values())
    warn('a picture did not go out:', taskId, error)
  // Nobody is asked about a record that was deleted while its pictures were on their way.
  return !failures.size || (isInList(record) && goesWithoutPictures(record, failures, isWanted))
}

async function uploadSound(record: RecordingItem, sender: Sender): Promise<boolean> {
  const { id, name } = record
  const transcript = transcriptToUpload(record)
  const parts = transcript ? 2 : 1
  const upload = async (file: Omit<UploadFileInfo, 'name'>, partsDone: number) => {
    const onProgress = (percent: number) => {
      // With two parts, a sound at 50 percent shows 25, and a transcript at 50 percent shows (100
      // + 50) / 2 = 75. The transcript starts in the second half even if the sound went out in an
      // earlier try.
      showUpload(record, Math.floor((partsDone * 100 + percent) / parts))
    }
    const [result] = await uploadFiles([{ ...file, name }], { ...sender, onProgress })
    if (!result?.key) warn('a file did not go out:', file.id, result?.error)
    return result?.key
  }

  showUpload(record, 1)
  if (!record.file_path_oss_key) {
    const audio = resolveRecordAudio(record)
    if (!audio) return false
    patchRecord(id, { file_path: audio.path, size: audio.size })
    const key = await upload({ id: `${id}_orig`, filePath: audio.path, type: 'original' }, 0)
    if (!key) return false
    // Stored before the transcript starts, so an interruption there doesn't cost another upload of
    // the sound.
    patchRecord(id, { file_path_oss_key: key })
  }
  if (transcript) {
    const file = { id: `${id}_trans`, filePath: transcript, type: 'transcription' }
    // A failed transcript gives undefined, which patchRecord ignores: the key stays empty and the
    // record goes on without it.
    patchRecord(id, { transcription_file_path_oss_key: await upload(file, 1) })
  }
  showUpload(record, 100)
  return true
}

/**
 * Empty when there is nothing to send: it is uploaded already, was never there, or its file can't
 * be used. In the last case the path is cleared too, so it isn't tried again.
 */
function transcriptToUpload(record: RecordingItem): string {
  const { id, transcription_file_path: path, transcription_file_path_oss_key: key } = record
  if (key || !path) return ''
  const usable = usableTranscriptPath(path)
  if (!usable) patchRecord(id, { transcription_file_path: '' })
  return usable
}

/** Steps come several times a second: they are shown, not stored. */
function showUpload(record: RecordingItem, percent: number) {
  const process = Math.min(100, Math.max(1, percent))
  // Has to be read before the status is overwritten. Only the change to 'upload' moves the list's
  // epoch; later steps are told by setUploadProgress.
  const isNews = record.status !== 'upload'
  // Assigned directly, because patchRecord would store the whole list whenever a status is given.
  Object.assign(record, { status: 'upload', process })
  setUploadProgress(record.id, process, 'upload')
  if (isNews) bumpLocalListEpoch()
}
