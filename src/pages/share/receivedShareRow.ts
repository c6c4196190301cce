/*
 * Reads one entry of the list of received shares into a small row and writes that row's line of
 * details. The reader takes unchecked data and answers null for what can't be shown; the row type
 * is derived from it, so both change together.
 */
import { currentLocale } from '@/common/i18n'
import { finiteNumberOr, isJsonObject, jsonField, trimmedString, type ReadBy } from '@/common/json'
import { dateText, formatDurationText } from '@/common/records/homeListItem'
import { recordItemSourceLabel } from '@/common/records/recordSource'
import { parseTime } from '@/common/time'

/** A record that somebody shared with the user, as far as a list for choosing shows it. */
export type ReceivedShareRow = ReadBy<typeof readReceivedShareRow>

export function readReceivedShareRow(value: unknown) {
  const id = trimmedString(jsonField(value, 'public_id'))
  const info = jsonField(value, 'audio_info')
  // The share_id has to be there but is not kept: the row is identified by public_id alone.
  const isUsable = id.startsWith('shr_') && trimmedString(jsonField(value, 'share_id')) !== ''
  if (!isUsable || !isJsonObject(info)) return null
  return {
    id,
    title: trimmedString(info.ai_title) || trimmedString(info.file_name),
    source: trimmedString(info.source),
    duration: finiteNumberOr(info.duration),
    createdAt: trimmedString(info.created_at),
  }
}

/** Source, length and date in one line. */
export function receivedShareMetadata({ source, duration, createdAt }: ReceivedShareRow): string {
  // A time that can't be parsed is handed on as 0. Parts that come out empty are dropped before
  // joining, so no separator is left dangling.
  const date = dateText(parseTime(createdAt) ?? 0, currentLocale())
  return [recordItemSourceLabel(source), formatDurationText(duration), date]
    .filter(Boolean)
    .join(' · ')
}
