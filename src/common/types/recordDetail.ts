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
  type ReadBy,
} from '../json'
import { idText, readId } from './ids'
import { readListStatus, readSource } from './recording'

/** Texts that the AI wrote arrive as they are or inside an object, under one of two names. */
export function cardContentText(value: unknown): string {
  return coerceString(value) || jsonString(value, 'content') || jsonString(value, 'summary') || ''
}

/** Times are in ms from the start of the recording. */
export type Chapter = ReadBy<typeof readChapter>
const readChapter = recordOf({
  title: coerceString,
  summary: coerceString,
  start_ms: finiteNumberOr,
  end_ms: finiteNumberOr,
})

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

/** Something that the AI wrote about a record. */
export interface SummaryCard extends ReadBy<typeof readCardFields> {
  public_id: string
}

const readCardFields = recordOf({
  title: coerceString,
  /** "summary", "35" (mind map), "36" (meeting template), "ai_notes", "speaker_summary", "user" ... */
  kind: coerceString,
  content: cardContentText,
  /** "done" or "success" once it is written. */
  status: coerceString,
})

function readCard(value: unknown): SummaryCard | null {
  const card = { ...readCardFields(value), public_id: readId(value) }
  return card.public_id && card.kind && card.kind !== 'deleted' ? card : null
}

export type SummaryTemplateRef = ReadBy<typeof readTemplateRef>
const readTemplateRef = recordOf({
  /** 0 when none was chosen. */
  selected_template_id: (value) => Number(numericId(value)),
})

export type Recommendation = ReadBy<typeof readRecommendation>
const readRecommendation = recordOf({
  title: coerceString,
  summary: coerceString,
  content: coerceString,
})

/** Follow-ups that the service suggests. */
export type RecommendBlock = ReadBy<typeof readRecommendBlock>
const readRecommendBlock = recordOf({
  title: coerceString,
  recommendations: listOf(readRecommendation),
})

/** One record of the service with all that was made of it. */
export type AudioDetail = ReadBy<typeof readDetail>
const readDetail = recordOf({
  /** "aud_..." */
  public_id: trimmedString,
  /** The number by which the AI assistant knows the record, as text; "" for none. */
  audio_id: numericId,
  file_name: trimmedString,
  /** The title that the service found; "" until there is one. */
  ai_title: trimmedString,
  ai_topics: trimmedStringList,
  /** In seconds. */
  duration: finiteNumberOr,
  format: coerceString,
  source: readSource,
  file_public_url: coerceString,
  file_key: coerceString,
  created_at: coerceString,
  updated_at: coerceString,
  /** The language that was recognised. */
  language: coerceString,
  task_status: readListStatus,
  transcript_id: coerceString,
  transcript_status: readListStatus,
  transcript_oss_key: coerceString,
  /** Of the transcript's translation; "" when there is none. */
  translation_language: coerceString,
  /** "on" when the speakers are told apart. */
  enable_speaker: coerceString,
  speaker_status: coerceString,
  chapters: readChapters,
  summary: cardContentText,
  cards: listOf(readCard),
  summary_template: readTemplateRef,
  recommend: optional(readRecommendBlock),
  conversation_id: finiteNumberOr,
  is_collect: coerceBoolean,
  /** 0 while the user may still have a failed record processed again. */
  retry: countOrZero,
})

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
