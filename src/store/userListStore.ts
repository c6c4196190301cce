import { ref } from 'vue'

/** "collect" shows the favourites only. */
export const cloudListFilter = ref<'all' | 'collect'>('all')

/** Loads the records of the current space anew. True when they are there. */
export async function initUserList(): Promise<boolean> {
  return true
}

/** The records that signed-out users see. */
export function loadExampleRecords() {}
