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
  type Reader,
} from '../json'
import {
  readAttachments,
  readFolderRef,
  readGenerationStage,
  readOutputCounts,
  type FolderRef,
  type GenerationStage,
  type ListStatus,
  type OutputCount,
  type RecordingAttachment,
  type RecordingSource,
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

/** Null for what the service doesn't say: a folder without a total may still hold files. */
export interface PageInfo {
  /** From 1. */
  page: number | null
  /** Entries of all pages. */
  total: number | null
  total_page: number | null
  page_size: number | null
}

export interface PagedList<Entry> {
  list: Entry[]
  /** What the page held, with the entries that the list leaves out: a full page may not be the last. */
  rowCount: number
  pagination: PageInfo
}

/** A record of the service, as its lists name it. */
export interface AudioListItem {
  id: number
  /** "aud_..."; no list shows a record without one. */
  public_id: string
  attachments: RecordingAttachment[]
  file_name: string
  /** In bytes. */
  file_size: number
  /** In seconds. */
  duration: number
  format: string
  file_url: string
  source: RecordingSource
  /** Such as "2026-03-05 09:07:00"; `parseTime` reads it. */
  created_at: string
  transcript_id: string
  transcript_status: ListStatus
  transcript_oss_key: string
  list_status: ListStatus
  /** The title that the service found; "" until there is one. */
  ai_title: string
  ai_topics: string[]
  is_collect: boolean
  /** When it became a favourite; "" when it is none. */
  collect_time: string
  network_platform: string
  share_id: string
  /** 0 while unread. Absent when the service doesn't say. */
  is_read?: number
  folder?: FolderRef
  outputs?: OutputCount[]
  generation_status?: GenerationStage
}

/** What the service calls a record that it has just made. */
export interface AudioIdRef {
  id: number
  public_id: string
}

/** How far the service is with a record. */
export interface AudioTaskStatus {
  /** "aud_..." */
  audio_public_id: string
  audio_id: number
  task_status: ListStatus
  list_status: ListStatus
  ai_title: string
  ai_topics: string[]
  sub_task_status: SubTaskStatus
  /** Absent when the service doesn't speak of them. */
  outputs?: OutputCount[]
  generation_status?: GenerationStage
}

export interface SubTaskStatus {
  transcript_status: ListStatus
  ai_task_status: ListStatus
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

const readPageInfo = recordOf<PageInfo>({
  page: countOrNull,
  total: countOrNull,
  total_page: countOrNull,
  page_size: countOrNull,
})

export const readAudioListItem = recordOf<AudioListItem>({
  id: finiteNumberOr,
  public_id: trimmedString,
  attachments: readAttachments,
  file_name: trimmedString,
  file_size: countOrZero,
  duration: countOrZero,
  format: coerceString,
  file_url: trimmedString,
  source: coerceString,
  created_at: coerceDateText,
  transcript_id: coerceString,
  transcript_status: coerceString,
  transcript_oss_key: coerceString,
  list_status: coerceString,
  ai_title: trimmedString,
  ai_topics: trimmedStringList,
  is_collect: (value) => value === true || value === 1,
  collect_time: coerceDateText,
  network_platform: coerceString,
  share_id: trimmedString,
  is_read: optional(finiteNumberOr),
  folder: optional(readFolderRef),
  outputs: readOutputCounts,
  generation_status: optional(readGenerationStage),
})

export const readAudioIdRef = recordOf<AudioIdRef>({ id: finiteNumberOr, public_id: trimmedString })

/** Null for a status that names no record. */
export function readAudioTaskStatus(value: unknown): AudioTaskStatus | null {
  const status = readTaskStatus(value)
  const audio_public_id = status.audio_public_id || trimmedString(jsonField(value, 'public_id'))
  return audio_public_id.startsWith('aud_') ? { ...status, audio_public_id } : null
}

const readTaskStatus = recordOf<AudioTaskStatus>({
  audio_public_id: trimmedString,
  audio_id: finiteNumberOr,
  task_status: coerceString,
  list_status: coerceString,
  ai_title: trimmedString,
  ai_topics: trimmedStringList,
  sub_task_status: recordOf<SubTaskStatus>({
    transcript_status: coerceString,
    ai_task_status: coerceString,
  }),
  outputs: readOutputCounts,
  generation_status: optional(readGenerationStage),
})

/** Some answers give a time as a number; after this all are texts of the same form. */
function coerceDateText(value: unknown): string {
  const time = typeof value === 'number' && parseTime(value)
  return time ? formatDate(time, 'YYYY-MM-DD HH:mm:ss') : coerceString(value)
}
