import type { HomeListItem } from '@/common/records/homeListItem'
import type { FileActionRequest } from '@/common/records/recordActionApi'
import type { RecordingItem } from '@/common/types/recording'
import { cloudList, saveCloudListCache } from '@/store/userListStore'
import type { HomeCollectionsState } from '../homeState'

/** Shows in every list what an action has done to a record, without loading any of them anew. */
export function showFileChange(
  state: HomeCollectionsState,
  id: string,
  request: FileActionRequest,
) {
  const { action, collect } = request
  const isGone = action === 'delete'
  const record = changedRecord(request)
  if (isGone || record) {
    cloudList.value = changed(cloudList.value, ({ public_id }) => public_id === id, record, isGone)
    // The next start shows what is kept before it has asked the service.
    saveCloudListCache()
  }
  const item = changedItem(request)
  const isIt = (one: HomeListItem) => one.id === id
  if (!isGone && !item) return
  state.favorites = changed(state.favorites, isIt, item, isGone || collect === false)
  state.shared = changed(state.shared, isIt, item, isGone)
}

function changed<Entry extends object>(
  entries: Entry[],
  isIt: (entry: Entry) => boolean,
  change: Partial<Entry> | undefined,
  isGone: boolean,
): Entry[] {
  if (!entries.some(isIt)) return entries
  if (isGone) return entries.filter((entry) => !isIt(entry))
  return entries.map((entry) => (isIt(entry) ? { ...entry, ...change } : entry))
}

function changedRecord({ action, title, collect }: FileActionRequest) {
  const changes: Partial<Record<typeof action, Partial<RecordingItem>>> = {
    read: { is_read: 1 },
    rename: { name: title },
    collect: { is_collect: collect },
  }
  return changes[action]
}

function changedItem({ action, title, collect }: FileActionRequest) {
  const changes: Partial<Record<typeof action, Partial<HomeListItem>>> = {
    read: { unread: false },
    rename: { title },
    collect: { favorite: collect },
  }
  return changes[action]
}
