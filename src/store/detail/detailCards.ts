/*
 * Keeps the cards of a record's page: reads their texts, saves and deletes them, and has the
 * service write new ones. Everything works on the state in core, and after a wait that state is
 * only touched if visit() says that the page is still where it was. Since the service can lag
 * behind, maps remember what was saved and sent here, and merge lays a newly read record over what
 * the page already has. A card written anew may get another id, so texts are matched by id and not
 * by key alone.
 */
import {
  deleteUserCard,
  fetchSummaryTemplates,
  generateRecordCard,
} from '@/common/detail/detailApi'
import {
  parseSummaryTemplates,
  type DetailCard,
  type RecordDetail,
} from '@/common/detail/recordDetail'
import { refusalWords } from '@/common/failureText'
import { latestRun } from '@/common/latestRun'
import { asDeletion } from '@/common/team/spaceWork'
import { readId } from '@/common/types/ids'
import { isInProgressStatus } from '@/common/types/recording'
import { cardSaving, readableCardText, readCardText, type CardPlace } from './cardText'
import { changeCard, type DetailCore } from './detailState'
import { findInRecord, sameSpace } from './detailWrites'

const notesKey = 'ai_notes'
const mindMapKey = '35'

/** What the AI wrote about a record. */
export function createDetailCards(core: DetailCore) {
  const { state, host, record, visit, write } = core
  /** Texts that the user saved, by card: the service may answer with the replaced one for a while. */
  const saved = new Map<string, { text: string; replaced: string }>()
  /** Texts that the user has sent, by card: they know them, whoever reads them there. */
  const sent = new Map<string, readonly string[]>()
  // The running load of each card, by key. The object is a mere mark: a load that no longer finds
  // its own under the key has been overtaken, and drops its answer.
  const loads = new Map<string, object>()
  const templateLoads = latestRun()
  let hasNotes = false
  /** The assistant has changed it since it was read. */
  let isMindMapOld = false
  let hasTemplates = false

  // Notes may have no id, so their texts go by kind. Other cards go by id, so a card written anew
  // under another id doesn't inherit what was saved for the one before.
  const slotOf = ({ id, kind }: DetailCard) => (kind === notesKey ? notesKey : id)
  const cardOf = (key: string) => state.detail?.cards.find((card) => card.key === key)

  /** A new answer, without losing what was loaded, ordered or saved since. */
  function merge(detail: RecordDetail): RecordDetail {
    const cards = detail.cards.map((card) => {
      const before = cardOf(card.key)
      // An answer that was read before an order took effect may list the card without an id; the
      // ordered one then stays.
      if (before?.id && !card.id && isInProgressStatus(before.status)) return before
      // The record can come without a card's text. What was loaded is kept if the id is the same;
      // under another id it would be the text of an older card.
      const isKnown = !card.content && before?.id === card.id
      return isKnown && before ? { ...card, content: before.content } : withSaved(card)
    })
    const summary = cards.find(({ key }) => key === 'summary')?.content || detail.summary
    return { ...detail, cards, summary }
  }

  // With 'B' saved over 'A', an answer 'A' is late and shows as 'B'. An answer 'B' or 'C' shows as
  // it is and ends the entry, so that a later 'A' is believed again.
  function withSaved(card: DetailCard): DetailCard {
    const own = saved.get(slotOf(card))
    if (own?.replaced === card.content) return { ...card, content: own.text }
    saved.delete(slotOf(card))
    return card
  }

  const placeOf = ({ id, kind }: DetailCard): CardPlace => ({
    recordId: record.isShared ? record.id : (state.detail?.id ?? ''),
    cardId: id,
    kind,
    isShared: record.isShared,
  })

  /** Silent: the user doesn't wait for them. */
  async function loadNotes() {
    const card = cardOf(notesKey)
    if (!card || hasNotes || loads.has(notesKey) || !host.online()) return
    const isHere = visit()
    const { code, content } = await readCardText(placeOf(card))
    if (!isHere() || code !== 200) return
    hasNotes = true
    const current = cardOf(notesKey)
    if (content && current) {
      changeCard(state, notesKey, { content: withSaved({ ...current, content }).content })
    }
  }

  async function selectCard(key: string, force = false) {
    if (!cardOf(key)) return
    state.selectedKey = key
    state.cardError = ''
    await loadContent(key, force)
  }

  async function loadContent(key: string, force = false) {
    const card = cardOf(key)
    if (!card || card.kind === 'summary' || !(card.id || card.kind === notesKey)) return
    const isOld = key === mindMapKey && isMindMapOld
    const isLoading = loads.has(key)
    const isComplete = card.content !== '' && !isInProgressStatus(card.status)
    // Who comes back to a card that is still loading isn't offered to have it written anew.
    if (isLoading && state.selectedKey === key) state.cardLoading = key
    // Notes are read at each look, others only while their text is missing or being written, or by
    // force. A running load is enough for all but an old mind map: that load may have begun before
    // the assistant's change.
    const isWanted = force || !isComplete || card.kind === notesKey
    if (isOld || (!isLoading && isWanted)) await readContent(card, isOld)
  }

  async function readContent(card: DetailCard, isOld: boolean) {
    const { key } = card
    if (isOld) saved.delete(slotOf(card))
    const load = {}
    const isHere = visit()
    loads.set(key, load)
    if (state.selectedKey === key) state.cardLoading = key

    const { code, message, content, status } = await readCardText(placeOf(card))
    // A load that was overtaken must not end the loading sign of the one that followed it, so it
    // stops before it touches anything.
    if (!isHere() || loads.get(key) !== load) return
    loads.delete(key)
    if (state.cardLoading === key) state.cardLoading = ''
    const current = cardOf(key)
    if (code !== 200) {
      if (state.selectedKey === key)
        state.cardError = refusalWords({ code, message }) || host.failedText()
    } else if (current?.id === card.id) {
      hasNotes ||= card.kind === notesKey
      // Stays set after a failure, so the next look reads the mind map again.
      if (isOld) isMindMapOld = false
      // An empty answer leaves the text as it is, and may still bring a new status.
      const shown = content ? withSaved({ ...current, content }) : current
      changeCard(state, key, { content: shown.content, ...(status && { status }) })
    }
    core.follow()
  }

  /** Without a connection, the mind map is read again when it is next looked at. */
  async function loadNewMindMap(refresh: () => Promise<void>) {
    isMindMapOld = true
    if (!host.online()) return
    // Without an id there is nothing to read the map by, but the record may bring one. The flag is
    // looked at again afterwards, as it may have been cleared during the wait.
    if (!cardOf(mindMapKey)?.id) await refresh()
    if (isMindMapOld) await loadContent(mindMapKey)
  }

  function forgetSavedSummary() {
    const card = cardOf('summary')
    if (card) saved.delete(slotOf(card))
  }

  /** While the service writes a card, each look at the record also looks at it. */
  async function refreshSelected() {
    const card = cardOf(state.selectedKey)
    if (card && (isInProgressStatus(card.status) || (card.id && !card.content))) {
      await selectCard(card.key, true)
    }
  }

  /**
   * `known` is the text that the user began with: what somebody else wrote since is only replaced
   * when the user says so.
   */
  async function saveCard(key: string, text: string, known?: string): Promise<boolean> {
    const card = cardOf(key)
    if (!card || !(card.id || card.kind === notesKey)) return false
    const isHere = visit()
    const slot = slotOf(card)
    const place = placeOf(card)
    const ownTexts = sent.get(slot) ?? []
    // Noted before it is sent, because a write without an answer may have arrived all the same.
    // The next save then doesn't ask the user about their own words.
    sent.set(slot, [...ownTexts, text])
    const saving = cardSaving(place, text, {
      known: [known ?? card.content, ...ownTexts],
      isHere: sameSpace(host.identity),
      async confirm(theirs) {
        if (isHere()) {
          // Their text is shown whatever the user answers, and the saved one no longer covers it.
          saved.delete(slot)
          changeCard(state, key, { content: theirs })
        }
        return (await host.confirmOverwrite?.(readableCardText(card.kind, theirs))) ?? false
      },
    })
    const answer = await write(`card:${key}`, 'edit', saving.send, saving.write)
    if (answer?.code !== 200) return false
    if (!isHere()) return true
    saved.set(slot, { text, replaced: saving.replaced() })
    changeCard(state, key, { content: text })
    const isGone = card.kind === notesKey && !text.trim()
    if (isGone && state.selectedKey === key) state.selectedKey = 'summary'
    return true
  }

  async function deleteCard(key: string): Promise<boolean> {
    const card = cardOf(key)
    if (card?.kind !== 'user' || !card.id) return false
    const isHere = visit()
    const { recordId } = placeOf(card)
    // If the answer is lost, a record that no longer lists the id proves the deletion.
    const answer = await write(`card:${key}`, 'edit', () => asDeletion(deleteUserCard(card.id)), {
      name: `record:${recordId}:card:${card.id}`,
      find: findInRecord(recordId, ({ cards }) => cards.every(({ id }) => id !== card.id)),
    })
    if (answer?.code !== 200) return false
    if (isHere() && state.detail) {
      const cards = state.detail.cards.filter((other) => other.key !== key)
      state.detail = { ...state.detail, cards }
      state.selectedKey = 'summary'
    }
    return true
  }

  /** Has the service draw the mind map ("35") or fill in a meeting template ("36"). */
  async function generateCard(key: string, templateId = 0): Promise<boolean> {
    const card = cardOf(key)
    const kind = card?.kind
    if (!card || (kind !== '35' && kind !== '36') || isInProgressStatus(card.status)) return false
    const isHere = visit()
    const { recordId } = placeOf(card)
    const send = () => generateRecordCard(recordId, kind, templateId)
    const answer = await write(`generate:${key}`, 'generate', send, {
      name: `record:${recordId}:new:${kind}:${templateId}`,
      isNew: true,
      find: findInRecord(recordId, ({ cards }) => {
        // After a lost answer, the order has arrived if the card has another id, or the same one
        // and is being written. Ordered over a finished 'a', a 'b' counts, a finished 'a' does
        // not.
        const now = cards.find((other) => other.key === key)
        const isNew = now?.id && (now.id !== card.id || isInProgressStatus(now.status))
        return isNew && { public_id: now.id }
      }),
    })
    if (answer?.code !== 200) return false
    const id = readId(answer.data)
    // Without an id the new card can't be read later, so even an answer with code 200 counts as
    // failed here.
    if (!id) host.notify(host.failedText())
    else if (isHere()) {
      changeCard(state, key, { id, status: 'pending', content: '' })
      state.selectedKey = key
      state.cardError = ''
      core.follow()
    }
    return id !== ''
  }

  async function loadTemplates() {
    if (record.isShared || !state.detail || hasTemplates || state.templatesLoading) return
    if (!host.online()) {
      state.templatesError = host.failedText()
      return
    }
    const isHere = visit()
    const isLatest = templateLoads.start()
    Object.assign(state, { templatesLoading: true, templatesError: '' })
    const { code, data } = await fetchSummaryTemplates()
    if (!isHere() || !isLatest()) return
    state.templatesLoading = false
    const templates = code === 200 ? parseSummaryTemplates(data) : null
    if (templates) Object.assign(state, { templates })
    else state.templatesError = host.failedText()
    hasTemplates = templates !== null
  }

  /** After the service was asked to write everything anew. */
  function forgetTexts() {
    saved.clear()
    sent.clear()
    // Loads under way find their mark gone and drop their answers.
    loads.clear()
    hasNotes = false
    state.cardLoading = ''
  }

  function reset() {
    forgetTexts()
    templateLoads.cancel()
    hasTemplates = isMindMapOld = false
  }

  return {
    merge,
    loadNotes,
    expectNewNotes: () => void (hasNotes = false),
    selectCard,
    refreshSelected,
    loadNewMindMap,
    forgetSavedSummary,
    saveCard,
    deleteCard,
    generateCard,
    loadTemplates,
    forgetTexts,
    reset,
  }
}
