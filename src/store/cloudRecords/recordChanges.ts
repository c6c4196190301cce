import { getCurrentScope, onScopeDispose, ref } from 'vue'
import type { HomeListItem } from '@/common/records/homeListItem'
import { readListStatus, type RecordingItem } from '@/common/types/recording'
import { cloudList, saveCloudListCache } from './cloudList'

// Any page can change a record at the service, or learn that somebody else has. Whatever shows the record
// hears of that here, and follows without being loaded anew.

/** Records have come, gone or moved in a way that only another load can show. */
export const isCloudListStale = ref(false)

/** In the words of the cards. */
export type RecordChange = Partial<HomeListItem>

interface Follower {
  change: (id: string, change: RecordChange) => void
  /** They have been deleted. */
  remove?: (ids: readonly string[]) => void
}

const followers = new Set<Follower>()

/** For as long as the component lives that asks for it. A list of records is a follower as it is. */
export function followRecords(follower: Follower) {
  followers.add(follower)
  if (getCurrentScope()) onScopeDispose(() => followers.delete(follower))
}

export function noteRecordChange(id: string, change: RecordChange) {
  changeList((record) => (record.public_id === id ? withChange(record, change) : record))
  for (const follower of followers) follower.change(id, change)
}

/** The pages at the service have moved up: the next load starts over. */
export function noteDeletedRecords(ids: readonly string[]) {
  isCloudListStale.value = true
  const left = cloudList.value.filter(({ public_id = '' }) => !ids.includes(public_id))
  if (left.length < cloudList.value.length) showList(left)
  for (const follower of followers) follower.remove?.(ids)
}

/** Of the pictures of a record, only those are left. */
export function noteLeftPictures(id: string, isLeft: (pictureId: string) => boolean) {
  changeList((record) => {
    const { attachments = [], outputs } = record
    const left = attachments.filter((picture) => isLeft(picture.public_id))
    if (record.public_id !== id || left.length === attachments.length) return record
    const removed = attachments.length - left.length
    const counts = outputs?.map(({ key, total }) => ({
      key,
      total: key === 'attachments' ? total - removed : total,
    }))
    return { ...record, attachments: left, outputs: counts }
  })
}

/** As they are called by now. */
export function noteFolderNames(folders: readonly { id: string; title: string }[]) {
  const names = new Map(folders.map(({ id, title }) => [id, title]))
  changeList((record) => {
    const { folder } = record
    const name = names.get(folder?.public_id ?? '')
    return folder && name && name !== folder.name
      ? { ...record, folder: { ...folder, name } }
      : record
  })
}

function withChange(record: RecordingItem, change: RecordChange): RecordingItem {
  const { title, favorite, unread, audioUrl, taskStatus } = change
  const known: Partial<RecordingItem> = {
    ...(title !== undefined && { name: title }),
    ...(favorite !== undefined && { is_collect: favorite }),
    ...(unread !== undefined && { is_read: Number(!unread) }),
    ...(audioUrl !== undefined && { file_url: audioUrl }),
    ...(taskStatus !== undefined && { list_status: readListStatus(taskStatus) }),
  }
  const isNew = Object.entries(known).some(
    ([key, value]) => record[key as keyof RecordingItem] !== value,
  )
  return isNew ? { ...record, ...known } : record
}

function changeList(change: (record: RecordingItem) => RecordingItem) {
  const changed = cloudList.value.map(change)
  if (changed.some((record, at) => record !== cloudList.value[at])) showList(changed)
}

/** The next start shows what is kept before it has asked the service. */
function showList(records: RecordingItem[]) {
  cloudList.value = records
  saveCloudListCache()
}
