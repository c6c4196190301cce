import { FileManager } from '@/common/fileManager'
import { trackClick } from '@/common/tracking/tracking'
import { uploadFiles } from '@/common/transfer/uploadTosManager'
import type { AttachPoint } from '@/common/types/recording'
import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { getFilePath } from '@/platform/plugins/ts-filePathConvert'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { patchRecord } from '../localRecords/localList'
import { waitAtEnd } from './endPatience'
import { deleteRecordingImages, imagePathOf, recordingImagePath } from './recordingImages'
import { currentRecording, type Recording } from './recordingState'

export { recordingImagePath as resolveRecordingImage } from './recordingImages'

const { log, warn } = logFor('store/recording/recordingAttach', '[attach]')

/** In ms; the upload queue sends what takes longer. */
const uploadPatience = 15000

/**
 * Pins a copy of the picture to a moment of the recording: to the next free one, in ms, since a moment
 * names its picture. Rejects when there is no copy.
 */
export async function addRecordingImage(
  source: string,
  timePoint: number,
  recordId: number,
  recording = currentRecording.value,
) {
  const isTaken = () =>
    recording.attachPoints.some(({ time_point }) => time_point === timePoint) ||
    recordingImagePath(timePoint, recordId)
  while (isTaken()) timePoint++
  // Taken from now on: another picture may come while this one is copied.
  const picture = { oss_key: '', time_point: timePoint }
  recording.attachPoints = [...recording.attachPoints, picture]
  if (!(await copyRecordingImage(source, recordId, timePoint))) {
    forget(timePoint, recordId, recording)
    throw new Error('Failed to copy image to persistent storage')
  }
  trackClick('添加图片', { page_model: 1329 })
  const record = patchRecord(recordId, { attach: recording.attachPoints })
  // The user has thrown the recording away meanwhile.
  if (!record) deleteRecordingImages(recordId, [picture])
}

/** Answers the path of the copy; "" when there is none. */
async function copyRecordingImage(source: string, recordId: number, timePoint: number) {
  // "" for a file that is not the app's own.
  const from = getFilePath(source)
  if (recordId <= 0 || !from) return ''
  const copy = imagePathOf(timePoint, recordId)
  try {
    await FileManager.copyFileResilient(from, copy)
    return copy
  } catch (reason) {
    warn('复制图片失败:', from, copy, asFailure(reason).errMsg)
    return ''
  }
}

export function removeRecordingImage(timePoint: number, recordId: number) {
  trackClick('移除图片', { page_model: 1330 })
  deleteRecordingImages(recordId, [{ oss_key: '', time_point: timePoint }])
  forget(timePoint, recordId, currentRecording.value)
}

function forget(timePoint: number, recordId: number, recording: Recording) {
  recording.attachPoints = recording.attachPoints.filter(
    ({ time_point }) => time_point !== timePoint,
  )
  patchRecord(recordId, { attach: recording.attachPoints })
}

/** Answers the pictures with the keys of those that have been uploaded. */
export async function uploadRecordingImages(
  recordId: number,
  authToken: string,
  authServer: string,
  recording = currentRecording.value,
): Promise<AttachPoint[]> {
  if (!isConnected()) {
    log('离线，跳过上传')
    return recording.attachPoints
  }
  const files = recording.attachPoints
    .filter(({ oss_key, time_point }) => !oss_key && recordingImagePath(time_point, recordId))
    .map(({ time_point }) => {
      const id = uploadIdOf(recordId, time_point)
      const filePath = imagePathOf(time_point, recordId)
      return { filePath, name: `${id}.jpg`, id, type: 'attach' }
    })
  const keys = new Map<string, string>()
  const uploads = uploadFiles(files, {
    maxConcurrent: 2,
    authToken,
    authServer,
    onComplete({ taskId, key, error }) {
      if (key) keys.set(taskId, key)
      else warn('上传失败', taskId, error)
    },
  })
  await Promise.race([uploads, waitAtEnd(uploadPatience)])
  recording.attachPoints = recording.attachPoints.map(({ oss_key, time_point }) => ({
    oss_key: oss_key || keys.get(uploadIdOf(recordId, time_point)) || '',
    time_point,
  }))
  return recording.attachPoints
}

/** The upload queue uses the same, and takes over what still runs. */
function uploadIdOf(recordId: number, timePoint: number) {
  return `attach_${recordId}_${timePoint}`
}
