import {
  coerceObject,
  coerceString,
  countOrNull,
  finiteNumberOr,
  isJsonObject,
  oneOf,
  trimmedString,
  type JsonObject,
} from '@/common/json'
import { dayText } from '@/common/records/folderChoices'
import { SpaceError } from '@/common/team/spaceError'
import { formatDate, parseTime } from '@/common/time'

/** A recording that can be restored, or deleted for good. */
export interface TeamTrashItem {
  id: string
  title: string
  /** Whose it was. */
  manager: string
  /** The day, such as "2026-03-05". */
  deletedAt: string
  /** It was to be deleted for good, and still is there. */
  failed: boolean
}

/** Somebody whose files are shown, or a folder that files go to. */
export interface TeamTrashOption {
  id: string | number
  name: string
}

export interface TrashFolder extends TeamTrashOption {
  /** The day on which it was made, such as "3月5日". */
  dateLabel: string
  fileCount?: number
}

const unknown = '—'

export interface TeamTrashAccess {
  /** The user may delete files for good. */
  canPurge: boolean
}

/** Rejects who isn't in the team any more. */
export function readTrashAccess(data: unknown): TeamTrashAccess {
  const answer = coerceObject(data)
  const team = isJsonObject(answer.team) ? answer.team : answer
  const { role = team.current_user_role ?? team.role, status } = coerceObject(answer.current_member)
  const isOut = status === 'disabled' || status === 'removed' || !readRole(role)
  if (isOut) throw new SpaceError('forbidden')
  return { canPurge: role === 'owner' || role === 'admin' }
}

const readRole = oneOf(['owner', 'admin', 'member', 'guest'], null)

export function readTrashPage(data: unknown, page: number) {
  const { entries, ...position } = readPage(data, page, 50)
  const isPurging = ({ purge_status }: JsonObject) =>
    purge_status === 'pending' || purge_status === 'processing'
  return {
    items: entries.filter((entry) => !isPurging(entry)).map(readItem),
    /** The ids of those that are being deleted for good. */
    purging: entries.filter(isPurging).map(idOf),
    ...position,
  }
}

const idOf = ({ public_id, audio_public_id }: JsonObject): string =>
  trimmedString(public_id) || trimmedString(audio_public_id)

/** What isn't understood must not be deleted on the strength of it: then the whole page can't be read. */
function readItem(entry: JsonObject): TeamTrashItem {
  const { title, manager, deleted_at, purge_status = null } = entry
  const id = idOf(entry)
  if (!id || (purge_status !== null && purge_status !== 'failed')) throw new SpaceError('failed')
  const deletedAt = parseTime(coerceString(deleted_at))
  return {
    id,
    title: trimmedString(title) || unknown,
    manager: trimmedString(coerceObject(manager).display_name) || unknown,
    deletedAt: deletedAt === null ? unknown : formatDate(deletedAt, 'YYYY-MM-DD'),
    failed: purge_status === 'failed',
  }
}

export function readTrashFolders(data: unknown, page: number) {
  const { entries, ...position } = readPage(data, page, 100)
  return { folders: entries.map(readFolder), ...position }
}

function readFolder({ public_id, id, name, created_at, file_count }: JsonObject): TrashFolder {
  const known = trimmedString(public_id) || trimmedString(id) || Math.max(0, finiteNumberOr(id))
  if (!known) throw new SpaceError('failed')
  const fileCount = finiteNumberOr(file_count, NaN)
  return {
    id: known,
    name: trimmedString(name) || String(known),
    dateLabel: dayText(coerceString(created_at)),
    ...(fileCount >= 0 && { fileCount: Math.trunc(fileCount) }),
  }
}

function readPage(data: unknown, page: number, pageSize: number) {
  const { list, pagination } = coerceObject(data)
  if (!Array.isArray(list)) throw new SpaceError('failed')
  const { total, total_page } = coerceObject(pagination)
  const pages = countOrNull(total_page)
  return {
    entries: list.map(coerceObject),
    more: pages === null ? list.length >= pageSize : page < pages,
    total: countOrNull(total),
  }
}
