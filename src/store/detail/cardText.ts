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
 * Reads the text again before it is replaced: `mayReplace` decides about what stands there now. Null
 * when it stays.
 */
export async function saveCardText(
  place: CardPlace,
  text: string,
  mayReplace: (current: string) => Promise<boolean>,
): Promise<ApiResponse | null> {
  const { code, message, content } = await readCardText(place)
  if (code !== 200 || content === text) return { code, message, data: null }
  if (!(await mayReplace(content))) return null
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
