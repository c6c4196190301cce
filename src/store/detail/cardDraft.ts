import { coerceString, isJsonObject } from '@/common/json'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '../userInfo'

/** What the user was writing when the app ended or their space closed. */
interface CardDraft {
  /** The text that they had begun with. */
  begun: string
  text: string
}

/** The card that is written. Its own id is another one once its record was transcribed again. */
interface DraftPlace {
  audioId: string
  kind: string
}

const storageKey = 'card_editor_draft'

const keyOf = ({ audioId, kind }: DraftPlace) => JSON.stringify([userInfo.user_id, audioId, kind])

/** There is one at a time: the latest. */
export function keepCardDraft(place: DraftPlace, draft: CardDraft) {
  writeStorage(storageKey, { ...draft, place: keyOf(place) })
}

export function readCardDraft(place: DraftPlace): CardDraft | null {
  const kept = readStorage(storageKey)
  if (!isJsonObject(kept) || kept.place !== keyOf(place)) return null
  return { begun: coerceString(kept.begun), text: coerceString(kept.text) }
}

export function dropCardDraft(place: DraftPlace) {
  if (readCardDraft(place)) removeStorage(storageKey)
}
