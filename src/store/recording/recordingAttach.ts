import type { AttachPoint } from '@/common/types/recording'
import { attachPoints } from './recordingState'

/** Answers the pictures with the keys of those that have been uploaded. */
export async function uploadRecordingImages(
  _recordId: number,
  _token: string,
  _server: string,
): Promise<AttachPoint[]> {
  return attachPoints.value
}

export function resetRecordingImages() {
  attachPoints.value = []
}
