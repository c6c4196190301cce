import { fetchSpeakerNameMap } from '@/common/detail/detailApi'
import type { SpeakerNames } from '@/common/detail/recordDetail'
import { writeFailure } from '@/common/failureText'
import { currentLocale } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { jsonField, jsonNumber, jsonString, listOf } from '@/common/json'
import { sendInSpace } from '@/common/team/spaceWork'
import { showAppToast } from '@/common/toast'
import { adoptOldCardDraft, openDraft } from '../drafts'
import { userInfo } from '../userInfo'
import { cardSaving, readableCardText } from './cardText'
import type { DetailCore } from './detailState'
import { sameSpace } from './detailWrites'

/** A card that is edited on a page of its own. The page's address holds only its key. */
export interface CardEditorSession {
  /** Of the card; notes may only have that of their record. */
  id: string
  audioId: string
  kind: string
  title: string
  /** As it was when the editor opened. */
  content: string
  /** What the user had written there when the app ended. */
  draft: string | null
  /** From now on, that is this; null for nothing. */
  keep: (text: string | null) => void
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

/** Of the people whose summary is edited; none when they can't be read. */
export async function loadEditorSpeakerNames(key: string): Promise<SpeakerNames> {
  const session = getCardEditorSession(key)
  if (!session) return {}
  const { code, data } = await fetchSpeakerNameMap(session.audioId, false)
  return code === 200 && session.isValid() ? readNames(jsonField(data, 'speaker_name_map')) : {}
}

const readNames = (rows: unknown): SpeakerNames =>
  Object.fromEntries(
    listOf((row) => {
      const id = jsonNumber(row, 'speaker_id') ?? jsonString(row, 'speaker_id')
      const name = jsonString(row, 'name')
      return id !== null && name !== null ? [String(id), name] : null
    })(rows),
  )

/** A card whose editor was opened without its record. */
export type EditedCard = Pick<CardEditorSession, 'id' | 'audioId' | 'kind' | 'content'>

export async function saveCardFromEditor(
  { id, audioId, kind, content }: EditedCard,
  text: string,
  confirmOverwrite: (theirs: string) => Promise<boolean>,
): Promise<boolean> {
  if (!userInfo.isLogin || !id || (kind === 'ai_notes' && !audioId)) return false
  const { send, write } = cardSaving({ recordId: audioId, cardId: id, kind }, text, {
    known: [content],
    confirm: (theirs) => confirmOverwrite(readableCardText(kind, theirs)),
    isHere: sameSpace(),
  })
  const answer = await sendInSpace('edit', send, write)
  if (answer?.code === 200) return true
  const { failed } = selectDetailModuleTexts(currentLocale())
  if (answer) showAppToast({ title: writeFailure(answer, failed) })
  return false
}

/** Leads from a record to the editors of its cards: one at a time. */
export function createCardEditors(
  { state, record, visit }: DetailCore,
  saveCard: (key: string, text: string, known: string) => Promise<boolean>,
) {
  let openKey = ''

  function prepareCardEditor(cardKey: string) {
    const { detail } = state
    const card = detail?.cards.find(({ key }) => key === cardKey)
    const isHere = visit()
    if (!detail || !card || record.isShared || !isHere()) return null
    if (!card.id && card.kind !== 'ai_notes') return null
    releaseEditor()

    const audioId = detail.id
    const id = card.id || audioId
    const { kind, title, content } = card
    adoptOldCardDraft()
    // Its own id is another one once its record was transcribed again.
    const kept = openDraft(['card', audioId, kind], { text: content })
    const draft = kept.isRestored ? kept.texts.text : null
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
      const isSaved = await saveCard(cardKey, text, kept.begun.text)
      isSaving = false
      if (isSaved) kept.drop()
      return isSaved && isValid()
    }
    function keep(text: string | null) {
      if (text === null) kept.drop()
      else kept.keep({ text })
    }
    const session: CardEditorSession = {
      id,
      audioId,
      kind,
      title,
      content,
      draft,
      keep,
      isValid,
      save,
    }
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
