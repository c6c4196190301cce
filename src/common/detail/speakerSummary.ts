import { coerceObject, coerceString, finiteNumberOr, isJsonObject, parseJson } from '../json'

/** What one speaker said, in short (`summary`) and at length (`content`): the two belong together by position. */
export interface SpeakerSummary {
  summary: SpeakerSummaryItem[]
  content: SpeakerSummaryItem[]
}

export interface SpeakerSummaryItem {
  /** Counted from 0. */
  speaker: number
  content: string
}

/** Null for a text that is no JSON. */
export function parseSpeakerSummary(text: string): SpeakerSummary | null {
  const parsed = parseJson(text)
  if (parsed === null) return null
  const { summary, content } = coerceObject(parsed)
  return { summary: readSpeakerItems(summary), content: readSpeakerItems(content) }
}

/**
 * The edited summary as the text to save. What this app doesn't know in the original stays; null when
 * that can't be read at all and would be lost.
 */
export function writeSpeakerSummary(original: string, edited: SpeakerSummary): string | null {
  const known = original.trim() ? parseJson(original) : {}
  if (!isJsonObject(known)) return null
  return JSON.stringify({
    ...known,
    summary: withEdited(known.summary, edited.summary),
    content: withEdited(known.content, edited.content),
  })
}

function withEdited(original: unknown, edited: SpeakerSummaryItem[]): unknown {
  if (!Array.isArray(original)) return edited.length || !original ? edited : original
  return edited.map(({ speaker, content }, at) => {
    const entry: unknown = original[at]
    const before = readSpeakerItem(entry)
    const isSame = before.speaker === speaker && before.content === content
    return isSame && at in original ? entry : { ...coerceObject(entry), speaker, content }
  })
}

function readSpeakerItems(value: unknown): SpeakerSummaryItem[] {
  return Array.isArray(value) ? value.map(readSpeakerItem) : []
}

function readSpeakerItem(value: unknown): SpeakerSummaryItem {
  const { speaker, content } = coerceObject(value)
  return { speaker: finiteNumberOr(speaker), content: coerceString(content) }
}
