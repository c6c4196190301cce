import {
  fetchCardContent,
  fetchRecordNotes,
  updateCardContent,
  updateRecordOverview,
} from '@/common/detail/detailApi'
import { resolveCardContent } from '@/common/detail/recordDetail'
import { parseSpeakerSummary } from '@/common/detail/speakerSummary'
import { coerceObject, coerceString } from '@/common/json'
import { notSent, notWritten, written } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'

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

/** What may be replaced by a text that the user wrote. */
export interface Replacement {
  /** The texts that they have seen or written themselves. */
  known: readonly (string | undefined)[]
  /** Asks about one that somebody else wrote since, as the service keeps it. */
  confirm: (theirs: string) => Promise<boolean>
  isHere: () => boolean
}

/**
 * Reads the text again before it is replaced, and once more after the user was asked: others write on
 * while they think. Null when it stays.
 */
async function saveCardText(
  place: CardPlace,
  text: string,
  { known, confirm, isHere }: Replacement,
): Promise<{ answer: ApiResponse; replaced: string } | null> {
  for (let confirmed: string | undefined; ;) {
    const { code, message, content: replaced } = await readCardText(place)
    if (!isHere()) return null
    if (code !== 200 || replaced === text)
      return { answer: notSent({ code, message, data: null }), replaced }
    if (replaced === confirmed || known.includes(replaced)) {
      const answer = await (place.kind === 'ai_notes'
        ? updateRecordOverview(place.recordId, text)
        : updateCardContent(place.cardId, text))
      return { answer, replaced }
    }
    if (!(await confirm(replaced))) return null
    confirmed = replaced
  }
}

/** What sends the text, to be handed to `sendInSpace`. */
export function cardSaving(place: CardPlace, text: string, replacement: Replacement) {
  const { recordId, cardId, kind } = place
  let replaced = ''
  return {
    async send() {
      const reply = await saveCardText(place, text, replacement)
      replaced = reply?.replaced ?? ''
      return reply && reply.answer
    },
    write: {
      name: `record:${recordId}:card:${kind === 'ai_notes' ? kind : cardId}`,
      find: async () => {
        const { code, content } = await readCardText(place)
        if (code !== 200) return null
        return content === text ? written() : notWritten
      },
    },
    /** What stood there before. */
    replaced: () => replaced,
  }
}

/** As people read it: what the speakers said is kept as JSON. */
export function readableCardText(kind: string, content: string): string {
  const said = kind === 'speaker_summary' ? parseSpeakerSummary(content) : null
  if (!said) return content
  return [...said.summary, ...said.content].map((entry) => entry.content).join('\n')
}
