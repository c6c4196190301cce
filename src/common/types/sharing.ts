import { coerceBoolean, coerceString, finiteNumberOr, jsonField, listOf, recordOf } from '../json'

/** Somebody with whom the user has shared records. */
export interface ShareEntry {
  id: number
  user_id: string
  nickname: string
  avatar: string
  phone: string
  email: string
  /** The record that was asked about is among them. */
  is_shared_to_user: boolean
  audio_id: number
  share_id: string
  share_url: string
  share_source: string
  create_time: number
  view_time: number
  /** 0 while it has not been opened. */
  is_view: number
}

/** Whom a record is shared with: exactly one way to name the person. */
export type ShareTarget = { audio_public_id: string } & (
  { phone: string } | { email: string } | { user_id: string }
)

export function readShareEntries(value: unknown): ShareEntry[] {
  return readEntries(jsonField(value, 'list'))
}

const readEntries = listOf(
  recordOf<ShareEntry>({
    id: finiteNumberOr,
    user_id: coerceString,
    nickname: coerceString,
    avatar: coerceString,
    phone: coerceString,
    email: coerceString,
    is_shared_to_user: coerceBoolean,
    audio_id: finiteNumberOr,
    share_id: coerceString,
    share_url: coerceString,
    share_source: coerceString,
    create_time: finiteNumberOr,
    view_time: finiteNumberOr,
    is_view: finiteNumberOr,
  }),
)
