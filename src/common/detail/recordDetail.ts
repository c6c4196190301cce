import {
  coerceObject,
  coerceString,
  finiteNumberOr,
  isJsonObject,
  jsonNumber,
  jsonString,
  listOf,
  parseJson,
} from '../json'
import { readId } from '../types/ids'
import { cardContentText, readAudioDetail, readChapters } from '../types/recordDetail'
import { formatClockDuration } from './detailTimes'

/** One record as its page shows it. */
export interface RecordDetail {
  id: string
  publicId: string
  /** The number by which the AI assistant knows the record, as text. */
  agentReceiptAudioId?: string
  title: string
  /** "00:45:10" */
  duration: string
  durationSeconds: number
  source: string
  audioUrl: string
  format: string
  favorite: boolean
  taskStatus: string
  transcriptStatus: string
  /** The speakers are told apart. */
  speakerEnabled: boolean
  speakerStatus: string
  translationLanguage: string
  chapters: TranscriptChapter[]
  /** A record that failed may be processed again. */
  canRetry: boolean
  summary: string
  /** 0 for none. */
  recommendedTemplateId: number
  cards: DetailCard[]
}

/** Something that the AI wrote about the record, or the place where it will stand. */
export interface DetailCard {
  key: string
  /** "" until the service has made it. */
  id: string
  /** "summary", "35" (mind map), "36" (meeting template), "ai_notes", "speaker_summary", "user" ... */
  kind: string
  title: string
  content: string
  status: string
}

/** Times are in ms from the start of the recording. */
export interface TranscriptChapter {
  key: string
  startMs: number
  endMs: number
  title: string
  summary: string
}

/** Null for an answer that names no record. */
export function parseRecordDetail(value: unknown): RecordDetail | null {
  const answer = readAudioDetail(value)
  if (!answer) return null
  const summary = answer.summary
  const source = coerceObject(value)
  return {
    id: answer.public_id,
    publicId: answer.public_id,
    ...(answer.audio_id && { agentReceiptAudioId: answer.audio_id }),
    title: coerceString(source.ai_title) || coerceString(source.file_name),
    duration: formatClockDuration(answer.duration),
    durationSeconds: answer.duration,
    source: coerceString(source.source),
    audioUrl: answer.file_public_url,
    format: answer.format,
    favorite: answer.is_collect,
    taskStatus: coerceString(source.task_status),
    transcriptStatus: coerceString(source.transcript_status),
    speakerEnabled: answer.enable_speaker === 'on',
    speakerStatus: answer.speaker_status,
    translationLanguage: answer.translation_language,
    chapters: parseChapters(source.chapters),
    canRetry: source.retry === 0 || source.retry === null || source.retry === undefined,
    summary,
    recommendedTemplateId: answer.summary_template.selected_template_id,
    cards: readCards(source.cards, summary),
  }
}

/** The cards that every record shows, whether the service has made them or not. */
const usualCards = ['35', '36', 'ai_notes']

function readCards(value: unknown, summary: string): DetailCard[] {
  const cards = listOf(readCard)(value)
  const own = cards.find(({ kind }) => kind === 'summary')
  if (own) own.content = summary || own.content
  else cards.unshift({ ...emptyCard('summary'), content: summary, status: 'done' })
  const missing = usualCards.filter((kind) => cards.every((card) => card.kind !== kind))
  return [...cards, ...missing.map(emptyCard)]
}

function readCard(value: unknown): DetailCard | null {
  const row = coerceObject(value)
  const id = readId(value)
  const kind = coerceString(row.kind)
  if (!id || !kind || kind === 'deleted') return null
  return {
    key: kind === 'user' ? `user:${id}` : kind,
    id,
    kind,
    title: coerceString(row.title),
    content: resolveCardContent(kind, row.content),
    status: coerceString(row.status),
  }
}

/** The place where a card will stand. */
export function emptyCard(kind: string): DetailCard {
  return { key: kind, id: '', kind, title: '', content: '', status: '' }
}

const documentKeys = [
  'docx_url',
  'docxUrl',
  'url',
  'file_url',
  'fileUrl',
  'download_url',
  'downloadUrl',
]

/** The text of a card; of a meeting template the address of its document, which may stand in JSON. */
export function resolveCardContent(kind: string, value: unknown): string {
  const text = cardContentText(value)
  if (kind !== '36' || !text.trim().startsWith('{')) return text
  const addresses = documentKeys.map((key) => jsonString(parseJson(text), key)?.trim() ?? '')
  return addresses.find((address) => /^https?:\/\//i.test(address)) ?? ''
}

export function parseChapters(value: unknown): TranscriptChapter[] {
  if (!Array.isArray(value)) return []
  const chapters = value.flatMap((row: unknown, index) => {
    const [chapter] = readChapters([row])
    return chapter ? [{ key: `${chapter.start_ms}-${index}`, chapter }] : []
  })
  return chapters
    .map(({ key, chapter }) => ({
      key,
      startMs: chapter.start_ms,
      endMs: chapter.end_ms,
      title: chapter.title,
      summary: chapter.summary,
    }))
    .toSorted((one, other) => one.startMs - other.startMs)
}

export interface SummaryTemplateOption {
  id: number
  name: string
  description: string
  /** A picture of the filled-in template. */
  previewUrl: string
  docxUrl: string
}

/** Null for an answer without a list. */
export function parseSummaryTemplates(value: unknown): SummaryTemplateOption[] | null {
  const { list } = coerceObject(value)
  if (!Array.isArray(list)) return null
  const templates = new Map<number, SummaryTemplateOption>()
  for (const row of list.filter(isJsonObject)) {
    const id = jsonNumber(row, 'id') ?? 0
    if (!Number.isSafeInteger(id) || id <= 0) continue
    templates.set(id, {
      id,
      name: coerceString(row.name),
      description: coerceString(row.desc),
      previewUrl: coerceString(row.preview_url),
      docxUrl: coerceString(row.docx_url),
    })
  }
  return [...templates.values()]
}

/** Names by speaker id. */
export type SpeakerNames = Record<string, string>

export function parseSpeakerNameMap(value: unknown): SpeakerNames {
  const rows = listOf((row) => {
    const id = jsonNumber(row, 'speaker_id')
    const name = jsonString(row, 'name')
    return Number.isInteger(id) && name !== null ? { id: String(id), name } : null
  })(coerceObject(value).speaker_name_map)
  return Object.fromEntries(rows.map(({ id, name }) => [id, name]))
}

export interface AttachmentRow {
  id: string
  file_url: string
  /** In ms from the start of the recording. */
  time_point: number
}

export function parseAttachments(value: unknown): AttachmentRow[] {
  return listOf((row) => {
    const id = entityIdText(row)
    const file_url = jsonString(row, 'file_url')
    const time_point = Math.max(0, finiteNumberOr(coerceObject(row).time_point))
    return id && file_url ? { id, file_url, time_point } : null
  })(coerceObject(value).attachments)
}

export interface TimedMarkRow {
  id: string
  /** In ms from the start of the recording. */
  mark_time: number
  content: string
}

export function parseTimedMarks(value: unknown): TimedMarkRow[] {
  return listOf((row) => {
    const id = entityIdText(row)
    const mark_time = jsonNumber(row, 'mark_time') ?? -1
    return id && mark_time >= 0
      ? { id, mark_time, content: coerceString(coerceObject(row).content) }
      : null
  })(coerceObject(value).marks)
}

/** The id just as the service wrote it. */
function entityIdText(value: unknown): string {
  const { public_id, id } = coerceObject(value)
  const own = public_id === undefined ? id : public_id
  if (typeof own === 'number') return Number.isFinite(own) ? String(own) : ''
  return coerceString(own).trim() ? coerceString(own) : ''
}

export interface ListPageSummary {
  rowCount: number
  ids: string[]
  limit: number
  /** Null when the service doesn't say. */
  total: number | null
}

export function summariseListPage(
  value: unknown,
  listName: string,
  pageSize: number,
): ListPageSummary {
  const data = coerceObject(value)
  const rows: unknown = data[listName]
  const list = Array.isArray(rows) ? rows : []
  const limit = jsonNumber(data, 'limit') ?? 0
  const total = jsonNumber(data, 'total') ?? -1
  return {
    rowCount: list.length,
    ids: list.map(entityIdText).filter(Boolean),
    limit: Number.isInteger(limit) && limit > 0 ? limit : pageSize,
    total: Number.isInteger(total) && total >= 0 ? total : null,
  }
}
