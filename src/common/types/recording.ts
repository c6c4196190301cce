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
  type ReadBy,
  type Reader,
} from '../json'
import { readId } from './ids'

/**
 * Where a record stands on this phone. Its sound stays there until a list of the service shows the
 * record.
 */
const recordingItemStatuses = [
  // It is being recorded, or was when the app ended: then the next start completes it.
  'recording',
  // Whole, and goes out with the next upload, as do "warning" and "error".
  'waiting',
  'upload',
  // The media of a link is on its way to the phone.
  'download',
  // A smaller file is being made of the sound.
  'transformation',
  // That is done, but there was no network or no login to send it.
  'warning',
  // The service was asked to make a record of it, and nobody has seen that yet.
  'create_pending',
  'error',
  // There is no sound in it: it never goes out.
  'failed',
  // Already a record of the service.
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

export const readSource: Reader<RecordingSource> = coerceString

/** How far the service is with a record. "success" and "failed" are final. */
export type ListStatus =
  'pending' | 'processing' | 'in_progress' | 'success' | 'failed' | (string & {})

export const readListStatus: Reader<ListStatus> = coerceString

/** A comment made while recording. */
export type RecordingMark = ReadBy<typeof readMark>
const readMark = recordOf({
  /** In ms from the start of the recording. */
  mark_time: finiteNumberOr,
  content: coerceString,
  /** Tells the comments made on this phone apart. */
  local_id: optional(coerceString),
  nickname: optional(coerceString),
  avatar: optional(coerceString),
  /** ISO 8601 in UTC. */
  created_at: optional(coerceString),
})

/** A picture added while recording. */
export type AttachPoint = ReadBy<typeof readAttachPoint>
const readAttachPoint = recordOf({
  /** "" until the picture is uploaded. */
  oss_key: coerceString,
  /** In ms from the start of the recording. No two pictures of a record have the same. */
  time_point: finiteNumberOr,
  /** The start of the app in which the storage refused it; it may have had a bad day. */
  refused_in: optional(coerceString),
  /** The storage never takes it, and its user agreed that the recording goes without it. */
  is_left_out: optional(coerceBoolean),
})

/** A picture of a record of the service. */
export type RecordingAttachment = ReadBy<typeof readAttachment>
function readAttachment(value: unknown) {
  const file_url = webAddressIn(value, 'file_url')
  if (!file_url) return null
  return {
    file_url,
    /** A smaller picture; the same one when the service has none. */
    preview_url: webAddressIn(value, 'preview_url') || file_url,
    public_id: readId(value),
    /** In ms from the start of the recording. */
    time_point: countOrZero(jsonField(value, 'time_point')),
  }
}

export const readAttachments = listOf(readAttachment)

function webAddressIn(value: unknown, key: string): string {
  const address = trimmedString(jsonField(value, key))
  return isWebAddress(address) ? address : ''
}

export type FolderRef = ReadBy<typeof readFolderRef>
export const readFolderRef = recordOf({
  name: trimmedString,
  id: finiteNumberOr,
  /** "fld_...". Without it the record is in no folder. */
  public_id: trimmedString,
})

/** How many things of a kind the service made of a record, such as "ai_message_count". */
export type OutputCount = ReadBy<typeof readOutputCount>
function readOutputCount(value: unknown) {
  const key = jsonString(value, 'key')
  const total = jsonNumber(value, 'total')
  return key === null || total === null ? null : { key, total }
}

/** Anything but a list says nothing: the counts that are known stay. */
export function readOutputCounts(value: unknown): OutputCount[] | undefined {
  return Array.isArray(value) ? listOf(readOutputCount)(value) : undefined
}

/** What the service is doing with a record right now. */
export type GenerationStage = ReadBy<typeof readGenerationStage>
export const readGenerationStage = recordOf({
  stage: coerceString,
  /** For the user to read. */
  label: coerceString,
})

/**
 * A record of the lists: on this phone, on its way to the service, or shown from there. This phone
 * stores it, and reads it back from there.
 */
export type RecordingItem = ReadBy<typeof readRecordingItem>
export const readRecordingItem = recordOf({
  /** The workspace that it was made in, as the JSON text of {account, teamId, server}. */
  creation_scope: optional(coerceString),
  /**
   * On this phone from 1 to 999999; the service has numbers of its own. Older versions stored some
   * as texts.
   */
  id: (value) => Math.trunc(Number(value)) || 0,
  /** "aud_..." once the service has the record. */
  public_id: optional(coerceString),
  name: coerceString,
  /** When it was made, in ms since 1970 as text. */
  time: coerceString,
  /** In seconds. */
  duration: countOrZero,
  // The next upload takes care of "error": a record is never lost over its status.
  status: oneOf(recordingItemStatuses, 'error'),
  /** Of the transfer, in percent. */
  process: finiteNumberOr,
  /** The file as recorded, chosen or downloaded. */
  origin_path: coerceString,
  /** The file that is uploaded. */
  file_path: coerceString,
  /** "" until it is uploaded. */
  file_path_oss_key: coerceString,
  /** Of the file at `file_path`, in bytes. */
  size: finiteNumberOr,
  /** The live transcript. */
  transcription_file_path: coerceString,
  transcription_file_path_oss_key: coerceString,
  /** When the service was last asked to make a record of it, in ms since 1970. */
  submitted_at: optional(finiteNumberOr),
  list_status: readListStatus,
  marks: listOf(readMark),
  attach: listOf(readAttachPoint),
  attachments: optional(readAttachments),
  cover_img: optional(coerceString),
  source: optional(readSource),
  /** The audio on the service. */
  file_url: optional(coerceString),
  transcript_id: optional(coerceString),
  transcript_status: optional(readListStatus),
  format: optional(coerceString),
  /** Key points of the recording. */
  ai_topics: optional(trimmedStringList),
  ai_notes: coerceString,
  user_notes: coerceString,
  is_collect: optional(coerceBoolean),
  /** When it became a favourite, in ms since 1970 as text. */
  collect_time: optional(coerceString),
  /** The language that is recognised. */
  lang: optional(coerceString),
  /** Where a linked recording comes from, such as "youtube". */
  network_platform: optional(coerceString),
  network_task_id: optional(finiteNumberOr),
  share_id: optional(coerceString),
  /** 0 while the record is unread. */
  is_read: optional(finiteNumberOr),
  folder: optional(readFolderRef),
  /** The language of the live translation. */
  trans_lang: optional(coerceString),
  recording_session_id: optional(coerceString),
  /** The folder that the service is asked to put the record into. */
  folder_public_id: optional(coerceString),
  outputs: readOutputCounts,
  generation_status: optional(readGenerationStage),
})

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

/** Whether the service is still busy with a record, or with a part of it. */
export function isInProgressStatus(status: ListStatus): boolean {
  return ['pending', 'processing', 'in_progress'].includes(status)
}
