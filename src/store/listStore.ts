import { reactive } from 'vue'
import type { RecordingItem } from '@/common/types/recording'

/** What was recorded or imported on this phone and is not at the service yet, the newest first. */
export const LocalListStore = reactive({
  list: [] as RecordingItem[],
  loading: false,
  error: null as string | null,
  /** Grows with every change. */
  localListEpoch: 0,
})

export type UploadReason = 'launch' | 'check' | 'refresh' | 'overview'

/** Starts the uploads that wait in the local record list. */
export function checkLocalUpload(_reason: UploadReason) {}
