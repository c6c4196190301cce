import { computed, shallowReactive } from 'vue'
import { coerceString, countOrZero, jsonField, type JsonObject } from '@/common/json'
import { createRecordPages, freshRecordPages } from '@/common/records/recordPages'
import { fetchFolders } from '@/common/records/workspaceLists'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { spaceIdentity } from './spaceIdentity'

/** A folder as the older lists know it: by its number. */
export interface FolderListItem {
  id: number
  name: string
  /** As the service wrote it. */
  createdAt: string
  fileCount: number
}

const sort_type = 'created_at_desc'

/** The folders of the current space, newest first. */
export const folderSource = {
  identity: spaceIdentity,
  obstacle: () => (isConnected() ? '' : 'offline'),
  fetch: (page: number, page_size: number) => fetchFolders({ page, page_size, sort_type }),
  readEntry: readFolder,
  content: 'folder',
} as const

const list = shallowReactive(freshRecordPages<FolderListItem>())
const pages = createRecordPages(list, folderSource)

/** Those that were loaded so far. */
export const folderListItems = computed(() => list.files)
export const reloadFolderList = pages.reload
export const forgetFolderList = pages.clear

function readFolder({ id, name, created_at, file_count }: JsonObject): FolderListItem | null {
  const number = Math.trunc(countOrZero(id))
  if (!number) return null
  return {
    id: number,
    name: coerceString(name),
    createdAt: coerceString(created_at),
    fileCount: Math.trunc(countOrZero(file_count)),
  }
}

/** After a change of what is in a folder. */
export async function refreshFolderListItem(id: number) {
  const owner = spaceIdentity()
  const { code, data } = await fetchFolders({ page: 1, page_size: 20, sort_type, folder_id: id })
  const entries = code === 200 ? jsonField(data, 'list') : null
  const folder = Array.isArray(entries) && entries.map(readFolder).find((one) => one?.id === id)
  if (folder && owner === spaceIdentity()) pages.change(id, folder)
}
