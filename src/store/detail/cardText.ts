import {
  fetchCardContent,
  fetchRecordNotes,
  updateCardContent,
  updateRecordOverview,
} from '@/common/detail/detailApi'
import { resolveCardContent } from '@/common/detail/recordDetail'
import { coerceObject, coerceString } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import { parseSpeakerSummary } from '../detailStore'

/** Where the text of a card lies in the service: notes belong to their record. */
export interface CardPlace {
  recordId: string
  cardId: string
  kind: string
  isShared?: boolean
}

export async function readCardText({ recordId, cardId, kind, isShared = false }: CardPlace) {
  const isNotes = kind === 'ai_notes'
  const { code, message, data } = await (isNotes
    ? fetchRecordNotes(recordId, isShared)
    : fetchCardContent(recordId, cardId, isShared))
  const answer = coerceObject(data)
  const content = resolveCardContent(kind, isNotes ? answer.ai_notes : answer.content)
  return { code, message, content, status: coerceString(answer.status) }
}

/**
 * Saves a text over the one that the user knows. What somebody else wrote meanwhile only goes when
 * `mayReplace` says so; null when it stays.
 */
export async function saveCardText(
  place: CardPlace,
  text: string,
  known: readonly (string | undefined)[],
  mayReplace: (theirs: string) => Promise<boolean>,
): Promise<ApiResponse | null> {
  const now = await readCardText(place)
  if (now.code !== 200) return { code: now.code, message: now.message, data: null }
  if (now.content === text) return { code: 200, message: '', data: null }
  if (!known.includes(now.content) && !(await mayReplace(now.content))) return null
  return place.kind === 'ai_notes'
    ? updateRecordOverview(place.recordId, text)
    : updateCardContent(place.cardId, text)
}

/** As people read it: what the speakers said is kept as JSON. */
export function readableCardText(kind: string, content: string): string {
  const said = kind === 'speaker_summary' ? parseSpeakerSummary(content) : null
  if (!said) return content
  return [...said.summary, ...said.content].map((entry) => entry.content).join('\n')
}
