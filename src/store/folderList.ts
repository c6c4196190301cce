import { reactive, shallowRef } from 'vue'
import { coerceObject, coerceString, countOrZero, jsonField, listOf } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { mergeById } from '@/common/records/homeListItem'
import { fetchFolders } from '@/common/records/workspaceLists'
import { spaceIdentity } from './spaceIdentity'

/** A folder as the older lists know it: by its number. */
export interface FolderListItem {
  id: number
  name: string
  /** As the service wrote it. */
  createdAt: string
  fileCount: number
}

/** The folders of the current space that were loaded so far. */
export const folderListItems = shallowRef<FolderListItem[]>([])

const pageSize = 20
const sort_type = 'created_at_desc'
const pages = reactive({ next: 1, hasMore: true })
const loads = latestRun(spaceIdentity)

export const readFolderList = listOf((value): FolderListItem | null => {
  const { id, name, created_at, file_count } = coerceObject(value)
  const number = Math.trunc(countOrZero(id))
  if (!number) return null
  return {
    id: number,
    name: coerceString(name),
    createdAt: coerceString(created_at),
    fileCount: Math.trunc(countOrZero(file_count)),
  }
})

/** The next page. A failed one changes nothing. */
export async function loadFolderListPage() {
  const isCurrent = loads.start()
  const page = pages.next
  const { code, data } = await fetchFolders({ page, page_size: pageSize, sort_type })
  if (!isCurrent() || code !== 200) return
  const folders = readFolderList(jsonField(data, 'list'))
  folderListItems.value = mergeById(page === 1 ? [] : folderListItems.value, folders)
  pages.next = page + 1
  const total = countOrZero(jsonField(jsonField(data, 'pagination'), 'total'))
  pages.hasMore = folderListItems.value.length < total
}

export async function reloadFolderList() {
  Object.assign(pages, { next: 1, hasMore: true })
  await loadFolderListPage()
}

/** After a change of what is in a folder. */
export async function refreshFolderListItem(id: number) {
  const owner = spaceIdentity()
  const query = { page: 1, page_size: pageSize, sort_type, folder_id: id }
  const { code, data } = await fetchFolders(query)
  const [folder] = code === 200 ? readFolderList(jsonField(data, 'list')) : []
  if (!folder || owner !== spaceIdentity()) return
  folderListItems.value = folderListItems.value.map((one) => (one.id === id ? folder : one))
}
