import { ref } from 'vue'

export type RecordingStatus = 'idle' | 'initializing' | 'recording' | 'paused' | 'stopped' | 'error'

export const recordingStatus = ref<RecordingStatus>('idle')
