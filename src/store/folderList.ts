import { shallowRef } from 'vue'

/** The folders of the current space that were loaded so far. */
export const folderListItems = shallowRef<{ id: string }[]>([])
