import { ref } from 'vue'

export type RecordingStatus = 'idle' | 'initializing' | 'recording' | 'paused' | 'stopped' | 'error'

export const recordingStatus = ref<RecordingStatus>('idle')

/** False while a recording is being made ready, runs or waits. */
export function isRecordingInactive(): boolean {
  return recordingStatus.value === 'idle' || recordingStatus.value === 'stopped'
}

/** The local record of the running recording; 0 when there is none. */
export const recordId = ref(0)
