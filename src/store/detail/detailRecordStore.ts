/*
 * Keeps the reactive state of the one record on screen in step with the service. `enter` clears
 * what belonged to the previous visit, then `load` reads the record, merges its cards into the
 * state, starts reading names and notes, and sets a timer while something is still in progress.
 * Cards, to-dos and card editors live in helpers that share one `core`, so they see the same
 * state, record and way to write. Answers may arrive after the user has moved on, so a check taken
 * before the wait decides whether they may still touch the state.
 */
import { shallowReactive } from 'vue'
import {
  deleteRecordAudioFile,
  fetchRecordDetail,
  fetchSpeakerNameMap,
  retryRecordTranscript,
} from '@/common/detail/detailApi'
import {
  parseRecordDetail,
  parseSpeakerNameMap,
  type RecordDetail,
  type SpeakerNames,
} from '@/common/detail/recordDetail'
import { refusalWords } from '@/common/failureText'
import { latestRun } from '@/common/latestRun'
import { markAudioRead } from '@/common/records/recordActionApi'
import { watchWrites } from '@/common/runningWrites'
import { asDeletion } from '@/common/team/spaceWork'
import { isInProgressStatus } from '@/common/types/recording'
import { followRecords, noteDeletedRecords, noteRecordChange } from '../cloudRecords/recordChanges'
import { lookAtRecord } from '../statusPoll'
import { failureKind } from './answers'
import { createCardEditors } from './cardEditorSession'
import { createDetailCards } from './detailCards'
import {
  freshDetailState,
  type DetailCore,
  type DetailState,
  type DetailStoreHost,
} from './detailState'
import { createDetailTodos } from './detailTodos'
import { findInRecord, save, withoutOne } from './detailWrites'

/**
 * In milliseconds, counted from the end of one round to the start of the next.
 */
const pollInterval = 5000
const withoutSound = { audioUrl: '', canPlay: false }

export type DetailStore = ReturnType<typeof createDetailStore>

/** One record with all that was made of it, but for its transcript and comments. */
export function createDetailStore(host: DetailStoreHost) {
  // Only assignments to the top-level fields are noticed, so a change inside `detail` has to
  // replace the whole object.
  const state = shallowReactive<DetailState>(freshDetailState())
  // `enter` changes this object in place, because the helpers hold the same one through `core`.
  const record = { id: '', isShared: false }
  const visits = latestRun(host.identity)
  // Says no until the first `enter`, so `refresh` and `write` do nothing before that. `visit`
  // hands out whichever check is current when it is called.
  let isHere = () => false
  const core: DetailCore = { state, host, record, visit: () => isHere, write, follow }
  const cards = createDetailCards(core)
  const todos = createDetailTodos(core)
  const editors = createCardEditors(core, cards.saveCard)

  let isUnread = false
  // Stays set while a load or write is in the way, so a wanted reload is put off and not lost.
  let isSummaryOld = false
  let isPaused = false
  let pollTimer = -1
  /** Of a record that the user is asked about. */
  let soundToDelete: (() => boolean) | undefined

  // `invalidate` has to come first: it cancels visits and clears `isUnread`, which would undo the
  // lines below it.
  async function enter(id: string, isShared: boolean, markRead = false) {
    invalidate()
    Object.assign(record, { id, isShared })
    isUnread = markRead && !isShared
    isHere = visits.start()
    await refresh()
  }

  async function refresh() {
    if (!record.id || state.refreshing || !isHere()) return
    // A shared record can be read without logging in, so only an own one ends here.
    if (!record.isShared && !host.loggedIn()) state.status = 'unauthorized'
    else if (!host.online()) state.status = 'offline'
    else await load()
  }

  async function load() {
    const isCurrent = isHere
    state.refreshing = true
    // A reload keeps its status, so what is already on screen isn't replaced by a loading state.
    if (!state.detail) state.status = 'loading'
    const writes = watchWrites('record')
    const { code, data, message } = await fetchRecordDetail(record.id, record.isShared)
    // Leaves `refreshing` alone: the state was reset when the visit ended, and the flag may now
    // belong to the next record's load.
    if (!isCurrent()) return
    // Has to be arranged before the early return below. The callback runs later than the next
    // line, so `refresh` no longer finds `refreshing` set.
    if (writes.overlapped()) void writes.ended().then(() => (isCurrent() ? refresh() : undefined))
    state.refreshing = false
    // What was read meanwhile may be older than the screen.
    if (writes.overlapped() && state.detail) return
    const detail = code === 200 ? parseRecordDetail(data) : null
    if (!detail) {
      // A missing shared record says nothing about the user's own lists.
      if (code === 404 && !record.isShared) noteDeletedRecords([record.id])
      state.status = failureKind(code, host.online())
      state.error = refusalWords({ code, message }) || host.failedText()
      // An earlier detail stays in the state after a failure, and if it was still in progress the
      // looking goes on.
      follow()
      return
    }
    const before = state.detail
    Object.assign(state, { detail: cards.merge(detail), status: 'ready', error: '' })
    // Also true for an empty list of cards, so the selection falls back to the summary then too.
    if (detail.cards.every(({ key }) => key !== state.selectedKey)) state.selectedKey = 'summary'
    // A first load that a write overlapped is shown, but it may be outdated and isn't passed on to
    // the lists.
    if (!record.isShared && !writes.overlapped()) tellLists(detail)
    void loadSpeakerNames()
    void noteRead(detail.publicId)
    // True for the one load in which the record's own status leaves progress; the statuses of
    // transcript and cards don't count here.
    const hasFinished =
      !isInProgressStatus(detail.taskStatus) && isInProgressStatus(before?.taskStatus ?? '')
    if (hasFinished) cards.expectNewNotes()
    if (!before || hasFinished) void todos.reload()
    void cards.loadNotes()
    follow()
    void loadNewSummary()
  }

  /** Colleagues may have changed it since its card was read. */
  function tellLists({ publicId, title, favorite, audioUrl }: RecordDetail) {
    // Spreading `false` adds nothing: with sound, only title and favorite are sent; without it,
    // `audioUrl: ''` and `canPlay: false` go along.
    noteRecordChange(publicId, { title, favorite, ...(!audioUrl && withoutSound) })
  }

  followRecords({
    change(id, { title }) {
      const { detail } = state
      if (detail?.publicId === id && title) state.detail = { ...detail, title }
    },
  })

  /** The AI assistant has changed something of the record for the user. */
  async function refreshAfterAgentWrite(module: string) {
    if (!state.detail || record.isShared || !isHere()) return
    if (module === 'todos') await todos.reload()
    else if (module === 'mindmap') await cards.loadNewMindMap(refresh)
    else {
      isSummaryOld = true
      await loadNewSummary()
    }
  }

  /** Waits for what is loaded or saved at the moment. */
  async function loadNewSummary() {
    if (!isSummaryOld || state.refreshing || state.busy.length) return
    if (!host.online() || !host.loggedIn()) return
    // Cleared before the reload, since `load` ends by calling this function again and would
    // otherwise go round without end.
    isSummaryOld = false
    cards.forgetSavedSummary()
    await refresh()
  }

  async function noteRead(id: string) {
    if (!isUnread || !id || !host.loggedIn()) return
    const isCurrent = isHere
    // Cleared before the wait, so another load meanwhile doesn't send it twice. Any code but 200
    // sets it again, and the next load retries.
    isUnread = false
    const { code } = await markAudioRead(id)
    if (isCurrent()) isUnread = code !== 200
  }

  // Names of speakers. Those that the user has just given stand against the ones that they replaced.

  const nameLoads = latestRun()
  const ownNames = new Map<string, { name: string; replaced: string | undefined }>()

  async function loadSpeakerNames() {
    const isCurrent = isHere
    const isLatest = nameLoads.start()
    const { code, data } = await fetchSpeakerNameMap(record.id, record.isShared)
    if (!isCurrent() || !isLatest() || code !== 200) return
    const names = parseSpeakerNameMap(data)
    for (const [id, { name, replaced }] of ownNames) {
      // If "Speaker 1" became "Host" and the service still says "Speaker 1", "Host" is shown. Once
      // it says anything else, its name stands and the user's entry is dropped.
      if (names[id] === replaced) names[id] = name
      else ownNames.delete(id)
    }
    state.speakerNames = names
  }

  function syncSpeakerNames(names: SpeakerNames) {
    if (!state.detail || record.isShared || !isHere()) return
    // An answer still on its way may hold the names from before this change.
    nameLoads.cancel()
    for (const [id, name] of Object.entries(names)) {
      const replaced = state.speakerNames[id]
      if (replaced !== name) ownNames.set(id, { name, replaced })
    }
    state.speakerNames = { ...state.speakerNames, ...names }
  }

  async function selectCard(key: string, force = false) {
    const kind = state.detail?.cards.find((card) => card.key === key)?.kind
    if (kind === 'speaker_summary') void loadSpeakerNames()
    await cards.selectCard(key, force)
  }

  /** Looks again in a while as long as the service is at work. */
  function follow() {
    // Several paths lead here; clearing first leaves one timer at most.
    clearTimeout(pollTimer)
    if (isPaused || !state.detail) return
    const { taskStatus, transcriptStatus, cards: made } = state.detail
    const statuses = [taskStatus, transcriptStatus, ...made.map(({ status }) => status)]
    if (!statuses.some(isInProgressStatus)) return
    const isCurrent = isHere
    pollTimer = setTimeout(async () => {
      // Offline rounds ask for nothing but still set the next timer, so the looking resumes with
      // the connection. A timer that `load` has set meanwhile is replaced by the `follow` at the
      // end.
      if (host.online()) await refresh()
      if (!isCurrent() || isPaused) return
      if (host.online()) await cards.refreshSelected()
      if (isCurrent()) follow()
    }, pollInterval)
  }

  async function write(...[key, ...what]: Parameters<DetailCore['write']>) {
    const isCurrent = isHere
    if (record.isShared || !state.detail || !isCurrent()) return null
    if (!host.loggedIn()) {
      state.status = 'unauthorized'
      return null
    }
    // The same key may be listed twice; each write takes out one entry when it ends.
    state.busy = [...state.busy, key]
    const answer = await save(host, ...what)
    // After leaving, the list of running writes is a new one. An absent key has index -1 there,
    // and removing it would take out the last entry instead.
    if (isCurrent()) {
      state.busy = withoutOne(state.busy, key)
      void loadNewSummary()
    }
    return answer
  }

  /** Has the service process a record again that failed. */
  async function retry(): Promise<boolean> {
    const { detail } = state
    if (!detail?.canRetry) return false
    const isCurrent = isHere
    // After a lost answer the retry counts as taken unless the record is still both failed and
    // open to a retry.
    const answer = await write('retry', 'transcribe', () => retryRecordTranscript(detail.id), {
      name: `record:${detail.id}:new:transcript`,
      isNew: true,
      find: findInRecord(
        detail.id,
        ({ taskStatus, canRetry }) => taskStatus !== 'failed' || !canRetry,
      ),
      taken() {
        noteRecordChange(detail.id, { taskStatus: 'processing' })
        lookAtRecord(detail.id)
      },
    })
    if (answer?.code !== 200) return false
    if (isCurrent()) {
      // Sets the status to processing, so a later load that finds the work done counts as finished
      // and reads the to-dos again.
      startAnew()
      await refresh()
    }
    return true
  }

  /** What was made of the last transcript no longer holds. */
  function startAnew() {
    const { detail } = state
    if (!detail) return
    cards.forgetTexts()
    todos.clear()
    const empty = { id: '', content: '', status: 'pending' }
    // Cards of kind `user` disappear; the others keep their key and place but wait empty. Of a
    // summary, a user card and a mind map, two remain.
    const made = detail.cards.filter(({ kind }) => kind !== 'user')
    state.detail = {
      ...detail,
      taskStatus: 'processing',
      summary: '',
      cards: made.map((card) => ({ ...card, ...empty })),
    }
    state.selectedKey = 'summary'
  }

  // The page asks the user in between.

  function prepareAudioDeletion(): boolean {
    if (record.isShared || !state.detail || !isHere()) return false
    // Keeps the check of this visit: if the user opens another record before confirming,
    // `deleteAudio` refuses.
    soundToDelete = isHere
    return true
  }

  async function deleteAudio(): Promise<boolean> {
    const isCurrent = soundToDelete
    const { detail } = state
    soundToDelete = undefined
    if (!detail || !isCurrent?.()) return false
    const send = () => asDeletion(deleteRecordAudioFile(detail.id))
    const answer = await write('delete-audio', 'deleteAudioFile', send, {
      name: `record:${detail.id}`,
      find: findInRecord(detail.id, ({ audioUrl }) => audioUrl === ''),
      taken: () => noteRecordChange(detail.id, withoutSound),
    })
    // Whatever the answer was, the screen then shows what the service holds.
    if (isCurrent()) await refresh()
    return answer?.code === 200
  }

  function cancelAudioDeletion() {
    soundToDelete = undefined
  }

  function pause() {
    // A round that is already running sees this after its refresh and stops there.
    isPaused = true
    clearTimeout(pollTimer)
  }

  function resume() {
    isPaused = false
    // The first look comes a full interval later, unless an outdated summary calls for a reload at
    // once.
    follow()
    void loadNewSummary()
  }

  // `isPaused` is left as it is, so a paused store stays paused for the next record too.
  function invalidate() {
    visits.cancel()
    nameLoads.cancel()
    ownNames.clear()
    clearTimeout(pollTimer)
    editors.releaseEditor()
    cards.reset()
    todos.reset()
    soundToDelete = undefined
    isUnread = isSummaryOld = false
    Object.assign(state, freshDetailState())
  }

  return {
    state,
    enter,
    refresh,
    refreshAfterAgentWrite,
    syncSpeakerNames,
    selectCard,
    saveCard: cards.saveCard,
    deleteCard: cards.deleteCard,
    generateCard: cards.generateCard,
    loadTemplates: cards.loadTemplates,
    prepareCardEditor: editors.prepareCardEditor,
    releaseEditor: editors.releaseEditor,
    refreshTodos: todos.refreshTodos,
    allTodos: todos.allTodos,
    catchUpTodos: todos.catchUp,
    saveTodo: todos.saveTodo,
    toggleTodo: todos.toggleTodo,
    deleteTodo: todos.deleteTodo,
    pinTodo: todos.pinTodo,
    resolveTodoSuggestions: todos.resolveTodoSuggestions,
    retryTodoSuggestion: todos.retryTodoSuggestion,
    retry,
    prepareAudioDeletion,
    deleteAudio,
    cancelAudioDeletion,
    pause,
    resume,
    invalidate,
  }
}
