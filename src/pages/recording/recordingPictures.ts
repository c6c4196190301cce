import { hostFor } from '@/common/hosts'
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import type { AttachPoint } from '@/common/types/recording'
import { asFailure } from '@/platform/failure'
import { deleteFile } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { sleep } from '@/platform/sleep'
import { showActionSheet } from '@/platform/surfaces/actionSheet'
import { previewImages } from '@/platform/surfaces/imagePreview'
import {
  addRecordingImage,
  removeRecordingImage,
  resolveRecordingImage,
} from '@/store/recording/recordingAttach'
import {
  attachPoints,
  currentRecording,
  recordId,
  recordingStatus,
  type Recording,
} from '@/store/recording/recordingState'

const { warn } = logFor('pages/recording/recordingPictures', '[attach]')

const maxPictures = 30

/** A file of the phone or, where it has none, a web address; "" for neither. */
export function pictureSource({ time_point, oss_key }: AttachPoint): string {
  const path = resolveRecordingImage(time_point, recordId.value)
  return path || (oss_key && hostFor('images') + oss_key)
}

/** Shows it large, with its neighbours a swipe away. */
export function previewPicture(picture: AttachPoint, neighbours: readonly AttachPoint[]) {
  const urls = neighbours.map(pictureSource).filter(Boolean)
  const current = urls.indexOf(pictureSource(picture))
  if (current >= 0) void previewImages({ urls, current })
}

/** Asks what to do with it. Once the recording has moved on, the answer does nothing. */
export async function choosePictureAction(
  picture: AttachPoint,
  neighbours: readonly AttachPoint[],
  isShown: () => boolean,
) {
  const id = recordId.value
  const items = [translate('recording.attachPreview'), translate('recording.attachDelete')]
  const picked = await showActionSheet({ items }).picked
  const isThere = attachPoints.value.some(({ time_point }) => time_point === picture.time_point)
  if (!isShown() || !isLive() || recordId.value !== id || !isThere) return
  if (picked === 0) previewPicture(picture, neighbours)
  if (picked === 1) void removeRecordingImage(picture.time_point, id)
}

function isLive() {
  return recordingStatus.value === 'recording' || recordingStatus.value === 'paused'
}

type Paths = readonly string[]

/**
 * Pins the pictures to this moment of the recording, as many as there is room for. A recording that
 * ends waits for them.
 */
export async function addPictures(paths: Paths | Promise<Paths>) {
  const recording = currentRecording.value
  const adding = addTo(recording, paths)
  recording.newPictures.add(adding)
  await adding
  recording.newPictures.delete(adding)
}

async function addTo(recording: Recording, pictures: Paths | Promise<Paths>) {
  const moment = recording.recordTime * 1000
  const paths = (await pictures).filter(Boolean)
  await pinAll(paths, moment, recording)
  // The recording has its own copies.
  for (const path of paths) deleteFile(path)
}

async function pinAll(paths: Paths, moment: number, recording: Recording) {
  const id = await recordOnceThere(recording)
  if (!id) {
    warn('录音记录尚未创建，无法保存图片')
    showAppToast({ title: translate('feedback.selectPhotoFail') })
    return
  }
  try {
    for (const path of paths) {
      // Others may be added at the same time.
      if (recording.attachPoints.length >= maxPictures) {
        showAppToast({ title: translate('recording.attachMaxCount', { count: maxPictures }) })
        return
      }
      await addRecordingImage(path, moment, id, recording)
    }
  } catch (reason) {
    warn('保存图片失败:', asFailure(reason).errMsg)
    showAppToast({ title: translate('feedback.selectPhotoFail') })
  }
}

/** The record comes a moment after the sound. 0 when it doesn't within 5 s. */
async function recordOnceThere(recording: Recording): Promise<number> {
  for (let tries = 0; tries < 50 && recording.recordId <= 0; tries++) await sleep(100)
  return Math.max(0, recording.recordId)
}
