import type { AttachPoint } from '@/common/types/recording'
import { deleteFile, fileExists, userDataDir } from '@/platform/files/files'

/** Where the phone keeps the pictures of recordings. */
const attachDir = `${userDataDir}/attach/`

export function imagePathOf(timePoint: number, recordId: number): string {
  return `${attachDir}${recordId}_${timePoint}.jpg`
}

/** The phone's copy of a picture; "" when there is none. */
export function recordingImagePath(timePoint: number, recordId?: number): string {
  const path = recordId ? imagePathOf(timePoint, recordId) : ''
  return path && fileExists(path) ? path : ''
}

export function deleteRecordingImages(recordId: number, attach: readonly AttachPoint[]) {
  for (const { time_point } of attach) deleteFile(imagePathOf(time_point, recordId))
}
