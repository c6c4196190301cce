import { fetchWorkspaceList } from '@/store/userListStore'
import { coerceString, countOrZero, isJsonObject, jsonField, listOf, trimmedString } from '../json'
import { currentLocale } from '../i18n'
import { parseTime } from '../time'

/** A folder that a record can go to. */
export interface FolderChoice {
  id: string
  name: string
  /** The day on which it was made, such as "3/5". */
  dateLabel: string
  fileCount?: number
}

const pageSize = 20

/** Rejects with the service's own words when it refuses. */
export async function loadFolderChoices(page: number) {
  const { code, message, data } = await fetchWorkspaceList({
    resource: 'folders',
    page,
    pageSize,
  })
  if (code !== 200) throw new Error(message)
  const list = jsonField(data, 'list')
  if (!Array.isArray(list)) throw new Error('Invalid folder response')
  const folders = listOf(readFolderChoice)(list)
  const total = countOrZero(jsonField(jsonField(data, 'pagination'), 'total'))
  return { folders, hasMore: folders.length > 0 && pageSize * page < total, total }
}

function readFolderChoice(value: unknown): FolderChoice | null {
  if (!isJsonObject(value) || typeof value.name !== 'string') return null
  const id = trimmedString(value.public_id)
  if (!id) return null
  return {
    id,
    name: value.name,
    dateLabel: dayText(coerceString(value.created_at)),
    fileCount: Math.trunc(countOrZero(value.file_count)),
  }
}

/** "3/5", outside English "3月5日", of the time that the service gives; "" when it is none. */
export function dayText(created: string): string {
  const time = parseTime(created)
  if (time === null) return ''
  const date = new Date(time)
  const [month, day] = [date.getMonth() + 1, date.getDate()]
  return currentLocale() === 'en-US' ? `${month}/${day}` : `${month}月${day}日`
}
