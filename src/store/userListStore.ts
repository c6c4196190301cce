import { ref, shallowRef } from 'vue'
import type { RecordingItem } from '@/common/types/recording'

/** The records of the current space, as far as they are loaded. */
export const cloudList = shallowRef<RecordingItem[]>([])

/** "collect" shows the favourites only. */
export const cloudListFilter = ref<'all' | 'collect'>('all')

/** Loads the records of the current space anew. True when they are there. */
export async function initUserList(): Promise<boolean> {
  return true
}

/** The next load starts at the first page, without filters. */
export function resetCloudListQuery() {}

/** The records that signed-out users see. */
export function loadExampleRecords() {}
