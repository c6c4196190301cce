import type { DetailCore } from './detailState'

/** A card that is edited on a page of its own. The page's address holds only its key. */
export interface CardEditorSession {
  /** Of the card; notes may only have that of their record. */
  id: string
  audioId: string
  kind: string
  title: string
  /** As it was when the editor opened. */
  content: string
  isValid: () => boolean
  save: (text: string) => Promise<boolean>
}

const sessions = new Map<string, CardEditorSession>()
let count = 0

/** Null once the record, the user or the space is another. */
export function getCardEditorSession(key: string): CardEditorSession | null {
  const session = sessions.get(key)
  return session?.isValid() ? session : null
}

export function releaseCardEditorSession(key: string) {
  sessions.delete(key)
}

/** Leads from a record to the editors of its cards: one at a time. */
export function createCardEditors(
  { state, record, visit }: DetailCore,
  saveCard: (key: string, text: string) => Promise<boolean>,
) {
  let openKey = ''

  function prepareCardEditor(cardKey: string) {
    const { detail } = state
    const card = detail?.cards.find(({ key }) => key === cardKey)
    const isHere = visit()
    if (!detail || !card || record.isShared || state.busy || !isHere()) return null
    if (!card.id && card.kind !== 'ai_notes') return null
    releaseEditor()

    const audioId = detail.id
    const id = card.id || audioId
    const { kind, title, content } = card
    const key = `card-editor-${Date.now()}-${++count}`
    let isSaving = false
    const isValid = () =>
      sessions.get(key) === session &&
      isHere() &&
      state.detail?.id === audioId &&
      state.detail.cards.some((other) => other.key === cardKey && (other.id || audioId) === id)
    async function save(text: string) {
      if (isSaving || !isValid()) return false
      isSaving = true
      const isSaved = await saveCard(cardKey, text)
      isSaving = false
      return isSaved && isValid()
    }
    const session: CardEditorSession = { id, audioId, kind, title, content, isValid, save }
    sessions.set(key, session)
    openKey = key
    return { key, id, audioId, kind }
  }

  function releaseEditor() {
    releaseCardEditorSession(openKey)
    openKey = ''
  }

  return { prepareCardEditor, releaseEditor }
}
