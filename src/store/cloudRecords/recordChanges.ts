import { ref } from 'vue'
import type { RecordingItem } from '@/common/types/recording'
import { cloudList, saveCloudListCache } from './cloudList'

// Any page can change a record at the service. The list shows that at once, without being loaded anew.

/** Records have come, gone or moved in a way that only another load can show. */
export const isCloudListStale = ref(false)

export function changeListedRecord(id: string, change: Partial<RecordingItem>) {
  changeList((record) => (record.public_id === id ? { ...record, ...change } : record))
}

export function renameListedFolder(id: string, name: string) {
  changeList((record) => {
    const { folder } = record
    return folder?.public_id === id ? { ...record, folder: { ...folder, name } } : record
  })
}

function changeList(change: (record: RecordingItem) => RecordingItem) {
  const changed = cloudList.value.map(change)
  if (changed.every((record, at) => record === cloudList.value[at])) return
  cloudList.value = changed
  // The next start shows what is kept before it has asked the service.
  saveCloudListCache()
}

/** The pages at the service have moved up: the next load starts over. */
export function dropListedRecord(id: string) {
  isCloudListStale.value = true
  if (!cloudList.value.some(({ public_id }) => public_id === id)) return
  cloudList.value = cloudList.value.filter(({ public_id }) => public_id !== id)
  saveCloudListCache()
}
