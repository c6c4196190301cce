import { isWebAddress } from '@/platform/webAddress'
import {
  coerceBoolean,
  coerceString,
  countOrZero,
  finiteNumberOr,
  jsonField,
  jsonNumber,
  jsonString,
  listOf,
  oneOf,
  optional,
  recordOf,
  trimmedString,
  trimmedStringList,
} from '../json'
import { readId } from './ids'

/**
 * Where a record stands on this phone. "waiting", "warning" and "error" go out with the next
 * upload, "failed" never does, and "success" is a record of the service.
 */
export type RecordingItemStatus = (typeof recordingItemStatuses)[number]

const recordingItemStatuses = [
  'recording',
  'waiting',
  'upload',
  'download',
  'transformation',
  'warning',
  'create_pending',
  'error',
  'failed',
  'success',
] as const

/** Where the audio came from. The service may name sources that this app doesn't know. */
export type RecordingSource =
  | 'recording'
  | 'upload'
  | 'share_upload'
  | 'recorder_upload'
  | 'network'
  | 'example'
  | (string & {})

/** How far the service is with a record. "success" and "failed" are final. */
export type ListStatus =
  'pending' | 'processing' | 'in_progress' | 'success' | 'failed' | (string & {})

/** A comment made while recording. */
export interface RecordingMark {
  /** In ms from the start of the recording. */
  mark_time: number
  content: string
  /** Tells the comments made on this phone apart. */
  local_id?: string
  nickname?: string
  avatar?: string
  /** ISO 8601 in UTC. */
  created_at?: string
}

/** A picture added while recording. */
export interface AttachPoint {
  /** "" until the picture is uploaded. */
  oss_key: string
  /** In ms from the start of the recording. No two pictures of a record have the same. */
  time_point: number
}

/** A picture of a record of the service. */
export interface RecordingAttachment {
  file_url: string
  /** A smaller picture; the same one when the service has none. */
  preview_url: string
  public_id: string
  /** In ms from the start of the recording. */
  time_point: number
}

export interface FolderRef {
  name: string
  id: number
  /** "fld_...". Without it the record is in no folder. */
  public_id: string
}

/** How many things of a kind the service made of a record, such as "ai_message_count". */
export interface OutputCount {
  key: string
  total: number
}

/** What the service is doing with a record right now. */
export interface GenerationStage {
  stage: string
  /** For the user to read. */
  label: string
}

/** A record of the lists: on this phone, on its way to the service, or shown from there. */
export interface RecordingItem {
  /** The workspace that it was made in, as the JSON text of {account, teamId, server}. */
  creation_scope?: string
  /** On this phone from 1 to 999999; the service has numbers of its own. */
  id: number
  /** "aud_..." once the service has the record. */
  public_id?: string
  name: string
  /** When it was made, in ms since 1970 as text. */
  time: string
  /** In seconds. */
  duration: number
  status: RecordingItemStatus
  /** Of the transfer, in percent. */
  process: number
  /** The file as recorded, chosen or downloaded. */
  origin_path: string
  /** The file that is uploaded. */
  file_path: string
  /** "" until it is uploaded. */
  file_path_oss_key: string
  /** Of the file at `file_path`, in bytes. */
  size: number
  /** The live transcript. */
  transcription_file_path: string
  transcription_file_path_oss_key: string
  list_status: ListStatus
  marks: RecordingMark[]
  attach: AttachPoint[]
  attachments?: RecordingAttachment[]
  cover_img?: string
  source?: RecordingSource
  /** The audio on the service. */
  file_url?: string
  transcript_id?: string
  transcript_status?: ListStatus
  format?: string
  /** Key points of the recording. */
  ai_topics?: string[]
  ai_notes: string
  user_notes: string
  is_collect?: boolean
  /** When it became a favourite, in ms since 1970 as text. */
  collect_time?: string
  /** The language that is recognised. */
  lang?: string
  /** Where a linked recording comes from, such as "youtube". */
  network_platform?: string
  network_task_id?: number
  share_id?: string
  /** 0 while the record is unread. */
  is_read?: number
  folder?: FolderRef
  /** The language of the live translation. */
  trans_lang?: string
  recording_session_id?: string
  /** The folder that the service is asked to put the record into. */
  folder_public_id?: string
  outputs?: OutputCount[]
  generation_status?: GenerationStage
}

/** A file that becomes a record of this phone. */
export interface NewRecordingEntry {
  creation_scope?: string
  name: string
  /** In seconds; 0 when unknown. */
  duration: number
  status: 'waiting' | 'upload'
  origin_path: string
  file_path: string
  size: number
  cover_img: string
  source: 'upload' | 'share_upload'
}

/** Whether the service is still busy with a record. */
export function isPendingOrProcessing(status: ListStatus): boolean {
  return status === 'pending' || status === 'processing'
}

export const readFolderRef = recordOf<FolderRef>({
  name: trimmedString,
  id: finiteNumberOr,
  public_id: trimmedString,
})

export const readGenerationStage = recordOf<GenerationStage>({
  stage: coerceString,
  label: coerceString,
})

/** Anything but a list says nothing: the counts that are known stay. */
export function readOutputCounts(value: unknown): OutputCount[] | undefined {
  return Array.isArray(value) ? readCounts(value) : undefined
}

const readCounts = listOf<OutputCount>((value) => {
  const key = jsonString(value, 'key')
  const total = jsonNumber(value, 'total')
  return key === null || total === null ? null : { key, total }
})

export const readAttachments = listOf<RecordingAttachment>((value) => {
  const file_url = webAddressIn(value, 'file_url')
  if (!file_url) return null
  return {
    file_url,
    preview_url: webAddressIn(value, 'preview_url') || file_url,
    public_id: readId(value),
    time_point: countOrZero(jsonField(value, 'time_point')),
  }
})

function webAddressIn(value: unknown, key: string): string {
  const address = trimmedString(jsonField(value, key))
  return isWebAddress(address) ? address : ''
}

const readMark = recordOf<RecordingMark>({
  mark_time: finiteNumberOr,
  content: coerceString,
  local_id: optional(coerceString),
  nickname: optional(coerceString),
  avatar: optional(coerceString),
  created_at: optional(coerceString),
})

const readAttachPoint = recordOf<AttachPoint>({ oss_key: coerceString, time_point: finiteNumberOr })

/** Reads a record that this phone stored. */
export const readRecordingItem = recordOf<RecordingItem>({
  creation_scope: optional(coerceString),
  // Older versions stored some ids as texts.
  id: (value) => Math.trunc(Number(value)) || 0,
  public_id: optional(coerceString),
  name: coerceString,
  time: coerceString,
  duration: countOrZero,
  // The next upload takes care of "error": a record is never lost over its status.
  status: oneOf(recordingItemStatuses, 'error'),
  process: finiteNumberOr,
  origin_path: coerceString,
  file_path: coerceString,
  file_path_oss_key: coerceString,
  size: finiteNumberOr,
  transcription_file_path: coerceString,
  transcription_file_path_oss_key: coerceString,
  list_status: coerceString,
  marks: listOf(readMark),
  attach: listOf(readAttachPoint),
  attachments: optional(readAttachments),
  cover_img: optional(coerceString),
  source: optional(coerceString),
  file_url: optional(coerceString),
  transcript_id: optional(coerceString),
  transcript_status: optional(coerceString),
  format: optional(coerceString),
  ai_topics: optional(trimmedStringList),
  ai_notes: coerceString,
  user_notes: coerceString,
  is_collect: optional(coerceBoolean),
  collect_time: optional(coerceString),
  lang: optional(coerceString),
  network_platform: optional(coerceString),
  network_task_id: optional(finiteNumberOr),
  share_id: optional(coerceString),
  is_read: optional(finiteNumberOr),
  folder: optional(readFolderRef),
  trans_lang: optional(coerceString),
  recording_session_id: optional(coerceString),
  folder_public_id: optional(coerceString),
  outputs: readOutputCounts,
  generation_status: optional(readGenerationStage),
})
