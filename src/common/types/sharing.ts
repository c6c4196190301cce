import {
  coerceBoolean,
  coerceString,
  finiteNumberOr,
  jsonField,
  listOf,
  recordOf,
  type ReadBy,
} from '../json'

/** Somebody with whom the user has shared records. */
export type ShareEntry = ReadBy<typeof readShareEntry>
const readShareEntry = recordOf({
  id: finiteNumberOr,
  user_id: coerceString,
  nickname: coerceString,
  avatar: coerceString,
  phone: coerceString,
  email: coerceString,
  /** The record that was asked about is among them. */
  is_shared_to_user: coerceBoolean,
  audio_id: finiteNumberOr,
  share_id: coerceString,
  share_url: coerceString,
  share_source: coerceString,
  create_time: finiteNumberOr,
  view_time: finiteNumberOr,
  /** 0 while it has not been opened. */
  is_view: finiteNumberOr,
})

/** Whom a record is shared with: exactly one way to name the person. */
export type ShareTarget = { audio_public_id: string } & (
  { phone: string } | { email: string } | { user_id: string }
)

export function readShareEntries(value: unknown): ShareEntry[] {
  return listOf(readShareEntry)(jsonField(value, 'list'))
}
