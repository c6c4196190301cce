import { currentLocale } from '../i18n'
import { selectHomeTexts, type HomeTexts } from '../i18n/homeTexts'
import { coerceObject, countOrZero, listOf, recordOf, trimmedString } from '../json'
import { formatDate, parseTime } from '../time'
import { readRecordingItem, type RecordingItem } from '../types/recording'
import { readAudioListItem } from '../types/records'
import { mapRemoteRecord } from './mapRemoteRecord'

/** Who shared a record with the user. */
export interface SharedBy {
  name: string
  avatar: string
  account: string
}

/** A record as a list shows it. Its card also wants its status and its playback. */
export interface HomeListItem {
  /** The public id; "local:" and the local id for a record of this phone. */
  id: string
  kind: 'online' | 'example' | 'shared' | 'local'
  /** The `list_status` of the service, or the status of a local record. */
  taskStatus: string
  /** What the service is doing with it, in its own words. */
  taskPhase: string
  title: string
  /** Source, length and date in one line. */
  metadata: string
  /** The header under which it stands. */
  group: string
  /** In ms since 1970; 0 when unknown. */
  createdAt: number
  keyPoints: string[]
  attachmentCount: number
  attachmentImages: string[]
  /** Smaller pictures, in the same order. */
  attachmentPreviewImages: string[]
  aiMessageCount: number
  folderId: string
  folderName: string
  favorite: boolean
  unread: boolean
  audioUrl: string
  durationSeconds: number
  canPlay: boolean
  /** It has a menu. */
  canManage: boolean
  /** What its page is opened with; "" when it has none. */
  detailId: string
  detailType: 'record' | 'share'
  playing: boolean
  /** In percent. */
  progress: number
  elapsed: string
  duration: string
  sharedBy?: SharedBy
  localId?: number
  /** In percent. */
  transferProgress?: number
  /** The file that leaves the app when the user exports a local record. */
  exportPath?: string
  /** The media of its link is not on the phone yet. */
  needsDownload?: boolean
  /** The clock of the recording that runs right now. */
  recordingElapsed?: string
}

const day = 24 * 60 * 60 * 1000

/** For many records, hand over the texts and the time: they are the same for all. */
export function toHomeListItem(
  record: RecordingItem,
  texts: HomeTexts,
  locale: string = currentLocale(),
  now = Date.now(),
): HomeListItem {
  const isExample = record.source === 'example'
  const publicId = record.public_id?.trim() ?? ''
  const shareId = (isExample && record.share_id?.trim()) || ''
  const createdAt = createdAtOf(record)
  const duration = durationText(record.duration, texts)
  const images = parseAttachmentImages(record.attachments)
  const audioUrl = record.file_url?.trim() ?? ''
  const folderId = record.folder?.public_id ?? ''
  return {
    id: publicId || shareId,
    kind: isExample ? 'example' : 'online',
    taskStatus: record.list_status,
    taskPhase: record.generation_status?.label ?? '',
    title: record.name,
    metadata: [recordSourceLabel(record.source, texts), duration, dateText(createdAt, locale)]
      .filter(Boolean)
      .join(' · '),
    group: recencyGroupLabel(createdAt, texts, now),
    createdAt,
    keyPoints: record.ai_topics ?? [],
    attachmentCount: Math.max(images.length, outputCount(record, 'attachments')),
    attachmentImages: images.map(({ fileUrl }) => fileUrl),
    attachmentPreviewImages: images.map(({ previewUrl }) => previewUrl),
    aiMessageCount: Math.max(0, outputCount(record, 'ai_message_count')),
    folderId,
    folderName: folderId && (record.folder?.name ?? ''),
    favorite: record.is_collect === true,
    unread: !isExample && record.is_read === 0,
    audioUrl,
    durationSeconds: record.duration,
    canPlay: audioUrl !== '',
    canManage: !isExample && publicId !== '',
    detailId: shareId || publicId,
    detailType: shareId ? 'share' : 'record',
    playing: false,
    progress: 0,
    elapsed: '00:00',
    duration,
  }
}

/** Records without an id can't be opened: lists leave them out. */
export function toHomeListItems(
  records: readonly RecordingItem[],
  texts: HomeTexts,
  locale: string = currentLocale(),
  now = Date.now(),
): HomeListItem[] {
  return records.map((record) => toHomeListItem(record, texts, locale, now)).filter(({ id }) => id)
}

/** A record as the service's pages name it; null without an id. */
export function recordToHomeListItem(
  value: unknown,
  texts: HomeTexts,
  locale: string = currentLocale(),
): HomeListItem | null {
  const record = mapRemoteRecord(readAudioListItem(value))
  if (!record.public_id) return null
  const { is_read, outputs } = coerceObject(value)
  // These pages leave the mark out of what nobody has read, and write some numbers as texts.
  const read = { is_read: countOrZero(is_read), outputs: readCounts(outputs) }
  return toHomeListItem({ ...record, ...read }, texts, locale)
}

const readCounts = listOf(recordOf({ key: trimmedString, total: countOrZero }))

/** Adds a page to a list. What the list holds already is renewed where it stands. */
export function mergeById<Entry extends { id: string | number }>(
  list: readonly Entry[],
  page: readonly Entry[],
): Entry[] {
  const merged = new Map(list.map((entry) => [entry.id, entry]))
  for (const entry of page) merged.set(entry.id, entry)
  return [...merged.values()]
}

/** The pictures of a record, each once. */
export function parseAttachmentImages(attachments: RecordingItem['attachments'] = []) {
  const byFile = new Map(attachments.map(({ file_url, preview_url }) => [file_url, preview_url]))
  return [...byFile].map(([fileUrl, previewUrl]) => ({ fileUrl, previewUrl }))
}

/** Examples are of no day. */
export function hasTodayItems(
  items: readonly Pick<HomeListItem, 'kind' | 'createdAt'>[],
  now = Date.now(),
): boolean {
  const start = new Date(now).setHours(0, 0, 0, 0)
  const end = new Date(now).setHours(24, 0, 0, 0)
  return items.some(
    ({ kind, createdAt }) => kind !== 'example' && createdAt >= start && createdAt < end,
  )
}

/** A record of the stored first page without its sound, whose address has expired; null when it is none. */
export function toCachedListRecord(value: unknown): RecordingItem | null {
  const stored = readRecordingItem(value)
  const public_id = stored.public_id?.trim() ?? ''
  const name = stored.name.trim()
  if (!public_id.startsWith('aud_') || !name) return null
  const is_read = stored.is_read === 0 ? 0 : 1
  return { ...stored, public_id, name, is_read, file_url: '' }
}

export function recordSourceLabel(source: string | undefined, texts: HomeTexts): string {
  if (!source) return ''
  const labels = new Map([
    ['recording', texts.recorded],
    ['upload', texts.imported],
    ['share_upload', texts.sharedImported],
    ['recorder_upload', texts.recorderImported],
    ['network', texts.networkSource],
    ['example', texts.exampleSource],
  ])
  return labels.get(source) ?? texts.otherSource
}

/** "1h 2m" of seconds. */
function durationText(seconds: number, texts: HomeTexts): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, seconds) : 0
  const hours = Math.floor(whole / 3600)
  const minutes = Math.floor((whole % 3600) / 60)
  if (hours) return `${hours}${texts.hourUnit}${minutes}${texts.minuteUnit}`
  return minutes ? `${minutes}${texts.minuteUnit}` : texts.lessThanMinute
}

/** "1小时5分钟", in the user's language. */
export const formatDurationText = (seconds: number) =>
  durationText(seconds, selectHomeTexts(currentLocale()))

/** "3/5 09:07", outside English "3月5日 09:07". */
export function dateText(time: number, locale: string): string {
  const date = new Date(time)
  if (!(date.getTime() > 0)) return ''
  const clock = formatDate(time, 'HH:mm')
  const month = date.getMonth() + 1
  return locale === 'en-US'
    ? `${month}/${date.getDate()} ${clock}`
    : `${month}月${date.getDate()}日 ${clock}`
}

export function recencyGroupLabel(createdAt: number, texts: HomeTexts, now = Date.now()): string {
  const age = Math.max(0, now - createdAt)
  if (age < 7 * day) return texts.recent
  return age < 30 * day ? texts.sevenDaysAgo : texts.thirtyDaysAgo
}

/** 0 when nobody knows. */
function createdAtOf({ time }: Pick<RecordingItem, 'time'>): number {
  return parseTime(time) ?? 0
}

function outputCount({ outputs }: RecordingItem, name: string): number {
  return outputs?.find(({ key }) => key === name)?.total ?? 0
}
