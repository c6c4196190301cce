import { formatDate, parseTime } from '../time'
import {
  coerceObject,
  coerceString,
  countOrNull,
  countOrZero,
  finiteNumberOr,
  isJsonObject,
  jsonField,
  listOf,
  optional,
  recordOf,
  trimmedString,
  trimmedStringList,
  type ReadBy,
  type Reader,
} from '../json'
import {
  readAttachments,
  readFolderRef,
  readGenerationStage,
  readListStatus,
  readOutputCounts,
  readSource,
} from './recording'

/** What a list of records is asked for. Empty texts filter nothing. */
export interface AudioListQuery {
  page: number
  page_size: number
  /** Favourites only. */
  is_collect?: true
  status?: string
  start_time?: string
  end_time?: string
  filename?: string
  /** "desc": newest first. */
  sort_order?: string
  /** Joined by ",". */
  source?: string
}

export interface PagedList<Entry> {
  list: Entry[]
  /** What the page held, with the entries that the list leaves out: a full page may not be the last. */
  rowCount: number
  pagination: PageInfo
}

export function pageOf<Entry>(readEntry: Reader<Entry | null>): Reader<PagedList<Entry>> {
  const readList = listOf(readEntry)
  return (value) => {
    const { list, pagination } = coerceObject(value)
    return {
      list: readList(list),
      rowCount: Array.isArray(list) ? list.length : 0,
      // Some answers count beside the list.
      pagination: readPageInfo(isJsonObject(pagination) ? pagination : value),
    }
  }
}

/** Null for what the service doesn't say: a folder without a total may still hold files. */
export type PageInfo = ReadBy<typeof readPageInfo>
const readPageInfo = recordOf({
  /** From 1. */
  page: countOrNull,
  /** Entries of all pages. */
  total: countOrNull,
  total_page: countOrNull,
  page_size: countOrNull,
})

/** A record of the service, as its lists name it. */
export type AudioListItem = ReadBy<typeof readAudioListItem>
export const readAudioListItem = recordOf({
  id: finiteNumberOr,
  /** "aud_..."; no list shows a record without one. */
  public_id: trimmedString,
  attachments: readAttachments,
  file_name: trimmedString,
  /** In bytes. */
  file_size: countOrZero,
  /** In seconds. */
  duration: countOrZero,
  format: coerceString,
  file_url: trimmedString,
  source: readSource,
  /** Such as "2026-03-05 09:07:00"; `parseTime` reads it. */
  created_at: coerceDateText,
  transcript_id: coerceString,
  transcript_status: readListStatus,
  transcript_oss_key: coerceString,
  list_status: readListStatus,
  /** The title that the service found; "" until there is one. */
  ai_title: trimmedString,
  ai_topics: trimmedStringList,
  is_collect: (value) => value === true || value === 1,
  /** When it became a favourite; "" when it is none. */
  collect_time: coerceDateText,
  network_platform: coerceString,
  share_id: trimmedString,
  /** 0 while unread. Absent when the service doesn't say. */
  is_read: optional(finiteNumberOr),
  folder: optional(readFolderRef),
  outputs: readOutputCounts,
  generation_status: optional(readGenerationStage),
})

/** What the service calls a record that it has just made. */
export type AudioIdRef = ReadBy<typeof readAudioIdRef>
export const readAudioIdRef = recordOf({ id: finiteNumberOr, public_id: trimmedString })

export type SubTaskStatus = ReadBy<typeof readSubTaskStatus>
const readSubTaskStatus = recordOf({
  transcript_status: readListStatus,
  ai_task_status: readListStatus,
})

/** How far the service is with a record. */
export type AudioTaskStatus = ReadBy<typeof readTaskStatus>
const readTaskStatus = recordOf({
  /** "aud_..." */
  audio_public_id: trimmedString,
  audio_id: finiteNumberOr,
  task_status: readListStatus,
  list_status: readListStatus,
  ai_title: trimmedString,
  ai_topics: trimmedStringList,
  sub_task_status: readSubTaskStatus,
  /** Absent when the service doesn't speak of them. */
  outputs: readOutputCounts,
  generation_status: optional(readGenerationStage),
})

/** Null for a status that names no record. */
export function readAudioTaskStatus(value: unknown): AudioTaskStatus | null {
  const status = readTaskStatus(value)
  const audio_public_id = status.audio_public_id || trimmedString(jsonField(value, 'public_id'))
  return audio_public_id.startsWith('aud_') ? { ...status, audio_public_id } : null
}

/** Some answers give a time as a number; after this all are texts of the same form. */
function coerceDateText(value: unknown): string {
  const time = typeof value === 'number' && parseTime(value)
  return time ? formatDate(time, 'YYYY-MM-DD HH:mm:ss') : coerceString(value)
}
