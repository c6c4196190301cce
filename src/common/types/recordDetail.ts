import {
  coerceBoolean,
  coerceString,
  countOrZero,
  finiteNumberOr,
  jsonField,
  jsonNumber,
  jsonString,
  listOf,
  optional,
  recordOf,
  trimmedString,
  trimmedStringList,
} from '../json'
import { idText, readId } from './ids'
import type { ListStatus, RecordingSource } from './recording'

/** One record of the service with all that was made of it. */
export interface AudioDetail {
  /** "aud_..." */
  public_id: string
  /** The number by which the AI assistant knows the record, as text; "" for none. */
  audio_id: string
  file_name: string
  /** The title that the service found; "" until there is one. */
  ai_title: string
  ai_topics: string[]
  /** In seconds. */
  duration: number
  format: string
  source: RecordingSource
  file_public_url: string
  file_key: string
  created_at: string
  updated_at: string
  /** The language that was recognised. */
  language: string
  task_status: ListStatus
  transcript_id: string
  transcript_status: ListStatus
  transcript_oss_key: string
  /** Of the transcript's translation; "" when there is none. */
  translation_language: string
  /** "on" when the speakers are told apart. */
  enable_speaker: string
  speaker_status: string
  chapters: Chapter[]
  summary: string
  cards: SummaryCard[]
  summary_template: SummaryTemplateRef
  recommend?: RecommendBlock
  conversation_id: number
  is_collect: boolean
  /** 0 while the user may still have a failed record processed again. */
  retry: number
}

/** Times are in ms from the start of the recording. */
export interface Chapter {
  title: string
  summary: string
  start_ms: number
  end_ms: number
}

/** Something that the AI wrote about a record. */
export interface SummaryCard {
  public_id: string
  title: string
  /** "summary", "35" (mind map), "36" (meeting template), "ai_notes", "speaker_summary", "user" ... */
  kind: string
  content: string
  /** "done" or "success" once it is written. */
  status: string
}

export interface SummaryTemplateRef {
  /** 0 when none was chosen. */
  selected_template_id: number
}

/** Follow-ups that the service suggests. */
export interface RecommendBlock {
  title: string
  recommendations: Recommendation[]
}

export interface Recommendation {
  title: string
  summary: string
  content: string
}

export interface NotesBody {
  user_notes: string
  ai_notes: string
}

/** Null for an answer that names no record. */
export function readAudioDetail(value: unknown): AudioDetail | null {
  const detail = readDetail(value)
  const hasTitle = jsonString(value, 'file_name') !== null || jsonString(value, 'ai_title') !== null
  if (!detail.public_id || !hasTitle) return null
  return { ...detail, audio_id: detail.audio_id || numericId(jsonField(value, 'id')) }
}

/** Such ids may be too long for a number. */
function numericId(value: unknown): string {
  const id = idText(value)
  return /^[1-9]\d*$/.test(id) ? id : ''
}

/** In the order of the recording. None ends before it starts. */
export function readChapters(value: unknown): Chapter[] {
  const chapters = listOf((entry) => {
    const start_ms = jsonNumber(entry, 'start_ms') ?? -1
    if (start_ms < 0) return null
    const chapter = readChapter(entry)
    return { ...chapter, end_ms: Math.max(start_ms, chapter.end_ms) }
  })(value)
  return chapters.toSorted((one, other) => one.start_ms - other.start_ms)
}

/** Texts that the AI wrote arrive as they are or inside an object, under one of two names. */
export function cardContentText(value: unknown): string {
  return coerceString(value) || jsonString(value, 'content') || jsonString(value, 'summary') || ''
}

export const readNotes = recordOf<NotesBody>({
  user_notes: coerceString,
  ai_notes: cardContentText,
})

const readChapter = recordOf<Chapter>({
  title: coerceString,
  summary: coerceString,
  start_ms: finiteNumberOr,
  end_ms: finiteNumberOr,
})

const readCard = recordOf<Omit<SummaryCard, 'public_id'>>({
  title: coerceString,
  kind: coerceString,
  content: cardContentText,
  status: coerceString,
})

const readCards = listOf<SummaryCard>((value) => {
  const card = { ...readCard(value), public_id: readId(value) }
  return card.public_id && card.kind && card.kind !== 'deleted' ? card : null
})

const readDetail = recordOf<AudioDetail>({
  public_id: trimmedString,
  audio_id: numericId,
  file_name: trimmedString,
  ai_title: trimmedString,
  ai_topics: trimmedStringList,
  duration: finiteNumberOr,
  format: coerceString,
  source: coerceString,
  file_public_url: coerceString,
  file_key: coerceString,
  created_at: coerceString,
  updated_at: coerceString,
  language: coerceString,
  task_status: coerceString,
  transcript_id: coerceString,
  transcript_status: coerceString,
  transcript_oss_key: coerceString,
  translation_language: coerceString,
  enable_speaker: coerceString,
  speaker_status: coerceString,
  chapters: readChapters,
  summary: cardContentText,
  cards: readCards,
  summary_template: recordOf<SummaryTemplateRef>({
    selected_template_id: (value) => Number(numericId(value)),
  }),
  recommend: optional(
    recordOf<RecommendBlock>({
      title: coerceString,
      recommendations: listOf(
        recordOf<Recommendation>({
          title: coerceString,
          summary: coerceString,
          content: coerceString,
        }),
      ),
    }),
  ),
  conversation_id: finiteNumberOr,
  is_collect: coerceBoolean,
  retry: countOrZero,
})
