/*
 * Keeps one transcript on screen in step with the service: it reads the sentences, then the
 * speakers, pictures, marks and translation tasks, and it sends changes. The helper modules share
 * its state through one core object. A load goes from load through read and readResources to
 * endLoad, and a write that overlaps it makes it run again once that write has ended. Answers
 * count while their load and their visit are still current, which is checked after waiting.
 * Leaving calls suspend, which keeps what is loaded, coming back calls resume, and invalidate
 * empties everything.
 */
import { shallowReactive } from 'vue'
import { fetchSpeakerNameMap } from '@/common/detail/detailApi'
import { fetchMarks } from '@/common/detail/marksApi'
import {
  parseAttachments,
  parseSpeakerNameMap,
  parseTimedMarks,
} from '@/common/detail/recordDetail'
import { fetchAttachments } from '@/common/detail/transcriptApi'
import { latestRun } from '@/common/latestRun'
import { watchWrites } from '@/common/runningWrites'
import { readSpeakerInfo } from '@/common/types/transcripts'
import { noteLeftPictures } from '../cloudRecords/recordChanges'
import { failureKind, isAccepted, isMissing } from './answers'
import { save } from './detailWrites'
import { createTranscriptEdits } from './transcriptEdits'
import { createTranscriptLooks } from './transcriptLooks'
import { isSameTranscript, pageSize, readRows, readSentences } from './transcriptReading'
import { createTranscriptSpeakers } from './transcriptSpeakers'
import {
  freshTranscriptState,
  transcriptResources,
  type TranscriptCore,
  type TranscriptHost,
  type TranscriptResource,
  type TranscriptTarget,
} from './transcriptState'
import { createTranscriptTranslation } from './transcriptTranslation'

export type { TranscriptHost, TranscriptStoreState, TranscriptTarget } from './transcriptState'

export type TranscriptStore = ReturnType<typeof createTranscriptStore>

type Writes = ReturnType<typeof watchWrites>

type SideResource = 'speakers' | 'attachments' | 'marks'
const sideResources: readonly SideResource[] = ['speakers', 'attachments', 'marks']

/** The transcript of one record, with its speakers, pictures and translations. */
export function createTranscriptStore(host: TranscriptHost) {
  // Shallow: replacing a whole property is noticed, changing something inside an array or object
  // is not, so new ones are assigned throughout.
  const state = shallowReactive(freshTranscriptState())
  /** A visit lasts until the user leaves the transcript. */
  const visits = latestRun(host.identity)
  // Tells the latest load or retry from those it has overtaken; both begin in startLoad.
  const loads = latestRun()
  // A copy made by load. hold compares the object itself, so the same record loaded again after
  // invalidate counts as something new.
  let held: TranscriptTarget | null = null
  // The host's identity when held was set; under another identity the same record counts as a
  // different one.
  let owner = ''
  let isHere = () => false
  let isReloadDue = false
  /** The user was elsewhere, while others may have changed it. */
  let isOld = false
  /** The service was still making the transcript when it was last asked. */
  let isAwaited = false
  // The language to read next, kept while a write delays showIn; empty when none is waiting.
  let nextLanguage = ''
  let writing = 0

  const isSame = ({ id, share }: TranscriptTarget) =>
    held?.id === id && held.share === share && owner === host.identity()
  const holds = (target: TranscriptTarget) => isSame(target) && isHere()

  // Gives a check to call after waiting. Unlike a visit it outlives suspend, so a write that ends
  // while the user is elsewhere can still correct the state.
  function hold() {
    const record = held
    return () => record !== null && record === held && owner === host.identity()
  }

  const failureOf = (code: number) => failureKind(code, host.online())

  /** The code of an answer that needn't be waited for; null when the service can be asked. */
  function obstacle(): number | null {
    // A shared transcript needs no login here, so it can meet -1 but not 401.
    if (!held?.share && !host.loggedIn()) return 401
    return host.online() ? null : -1
  }

  function mayLoad(): boolean {
    if (!isHere()) return false
    const code = obstacle()
    if (code !== null) failLoad(code)
    return code === null
  }

  function failLoad(code: number) {
    Object.assign(state, { status: failureOf(code), error: host.failedText() })
  }

  // Like mayLoad, but the obstacle is noted against this one resource and the status of the
  // sentences stays.
  function mayRead(resource: TranscriptResource): boolean {
    if (!isHere()) return false
    const code = obstacle()
    if (code !== null) settle(resource, { code })
    return code === null
  }

  // An accepted answer takes the resource out of the errors, any other puts it in. If marks had
  // failed, an accepted answer for speakers leaves the entry of marks alone.
  function settle(resource: TranscriptResource, answer: { code: number }) {
    const { [resource]: _, ...others } = state.resourceErrors
    state.resourceErrors = isAccepted(answer)
      ? others
      : { ...others, [resource]: failureOf(answer.code) }
  }

  function mayWrite(): boolean {
    if (!isHere()) return false
    const isReachable = obstacle() === null
    if (!isReachable) tellFailedWrite(host.operationFailedText?.() ?? host.failedText())
    return isReachable
  }

  function tellFailedWrite(text: string) {
    state.operationError = text
    host.notify(text)
  }

  // Reading

  async function load(target: TranscriptTarget) {
    if (!target.id) return
    if (!isSame(target)) {
      // Comes first, since it clears the target, the owner and the visit that are set right after
      // it.
      invalidate()
      held = { ...target }
      owner = host.identity()
      isHere = visits.start()
      state.language = target.language ?? ''
    }
    // A second call for the same transcript during a load starts nothing.
    if (mayLoad() && !state.loading) await read(target)
  }

  async function read(target: TranscriptTarget) {
    const isCurrent = startLoad()
    // Must come before dropReload, which empties nextLanguage.
    state.language = nextLanguage || state.language
    dropReload()
    isOld = false
    looks.trust()
    Object.assign(state, { loading: true, error: '', resourceErrors: {} })
    const isFirst = !state.sentences.length
    if (isFirst) Object.assign(state, { loaded: false, status: 'loading' })

    // The first sentences can be read while the others are on their way. A transcript that is there
    // stays until all of it has come again.
    const writes = watchWrites('transcript')
    const answer = await readSentences(target, state.language, isCurrent, (sentences) => {
      if (isFirst) Object.assign(state, { sentences, status: 'ready' })
    })
    // loading is left as it is: suspend and showIn reset it themselves when they cancel a load,
    // and invalidate replaces the whole state.
    if (!answer) return
    state.loading = false
    isAwaited = answer.isComing === true
    if (isAwaited) awaitTranscript()
    else if (!answer.rows) failLoad(answer.code)
    else if (isFirst || !writes.overlapped()) {
      // Then nothing is drawn anew, and nobody loses the place that they had searched for.
      const isKnown = isSameTranscript(answer.rows, state.sentences)
      // With the same array assigned again, the reactive state sees no change.
      const sentences = isKnown ? state.sentences : answer.rows
      Object.assign(state, { sentences, loaded: true, status: 'ready' })
      translation.updateCodes()
    }
    if (answer.rows || isAwaited) {
      await readResources(sideResources, isCurrent, writes)
      if (isCurrent() && !target.share) await translation.refreshTranslationTasks(target)
    }
    if (isCurrent()) await endLoad(isCurrent, writes)
  }

  /** What is shown stays until the new one is there. */
  function awaitTranscript() {
    state.status = 'ready'
    if (state.sentences.length) host.changed?.()
    else state.loaded = true
  }

  /** What was read during a write may be older than the screen: it is read once more. */
  async function endLoad(isCurrent: () => boolean, writes: Writes) {
    isReloadDue ||= writes.overlapped()
    // A reload begun before the write has ended would overlap it again.
    if (writes.overlapped()) await writes.ended()
    if (isCurrent()) reloadIfDue()
  }

  /** Answers whether the load is still the latest of this visit. */
  function startLoad() {
    const isLatest = loads.start()
    // Captured now, because stopAll puts another function into isHere.
    const isStillHere = isHere
    // A load that was overtaken no longer lowers this flag, since readResources asks isCurrent
    // first.
    state.loadingResources = false
    return () => isLatest() && isStillHere()
  }

  async function readResources(
    wanted: readonly SideResource[],
    isCurrent: () => boolean,
    writes: Writes,
  ) {
    state.loadingResources = true
    // Stricter than isCurrent: answers that overlap a write are dropped, and endLoad has them read
    // again.
    const isWanted = () => isCurrent() && !writes.overlapped()
    await Promise.all(wanted.map((resource) => readResource[resource](isWanted)))
    // Asks isCurrent and not isWanted, or the flag would stay up after an overlapping write.
    if (isCurrent()) state.loadingResources = false
  }

  const readResource: Record<SideResource, (isCurrent: () => boolean) => Promise<void>> = {
    async speakers(isCurrent) {
      if (!held || !mayRead('speakers')) return
      const answer = await fetchSpeakerNameMap(held.id, held.share)
      if (!isCurrent()) return
      settle('speakers', answer)
      if (!isAccepted(answer)) return
      const people = readSpeakerInfo(answer.data).speaker_name_map
      state.speakerNames = parseSpeakerNameMap(answer.data)
      state.speakerAvatars = Object.fromEntries(
        people.filter(({ avatar }) => avatar).map((one) => [String(one.speaker_id), one.avatar]),
      )
    },
    async attachments(isCurrent) {
      if (!held || held.share || !mayRead('attachments')) return
      // Taken before waiting, because held may be another record afterwards.
      const { id } = held
      const fetchPage = (page: number) => fetchAttachments(id, page, pageSize)
      const answer = await readRows(fetchPage, 'attachments', parseAttachments, isCurrent)
      if (!answer) return
      settle('attachments', answer)
      if (!answer.rows) return
      state.attachments = answer.rows
      const ids = new Set(answer.rows.map((picture) => picture.id))
      noteLeftPictures(id, (picture) => ids.has(picture))
    },
    async marks(isCurrent) {
      if (!held || !mayRead('marks')) return
      const { id, share } = held
      const fetchPage = (page: number) => fetchMarks(id, share, page, pageSize)
      const answer = await readRows(fetchPage, 'marks', parseTimedMarks, isCurrent)
      if (!answer) return
      settle('marks', answer)
      // When the read fails, the marks already there stay.
      state.marks = answer.rows ?? state.marks
    },
  }

  /** What failed beside the sentences, and what else is wanted anew. */
  async function retryResources(
    target: TranscriptTarget,
    wanted: readonly TranscriptResource[] = [],
  ) {
    const isBusy = state.loading || state.loadingResources
    // If marks failed and nothing more is wanted, this is just marks. resume passes the side
    // resources as wanted to have them read again without an error.
    const failed = transcriptResources.filter(
      (resource) => state.resourceErrors[resource] || wanted.includes(resource),
    )
    if (!holds(target) || isBusy || !failed.length) return
    const isCurrent = startLoad()
    const writes = watchWrites('transcript')
    await readResources(
      sideResources.filter((resource) => failed.includes(resource)),
      isCurrent,
      writes,
    )
    if (!isCurrent()) return
    // readResources has just lowered the flag, and the steps below still run.
    state.loadingResources = true
    if (failed.includes('translationLanguages')) await translation.loadTranslationLanguages()
    if (isCurrent() && failed.includes('translationTasks')) {
      await translation.refreshTranslationTasks(target)
    }
    if (isCurrent() && failed.includes('speakerTask')) await speakers.askHowFar()
    if (!isCurrent()) return
    state.loadingResources = false
    await endLoad(isCurrent, writes)
  }

  function reload() {
    // Noted first: while a load or a write runs, reloadIfDue does nothing, and it is called again
    // when they end.
    isReloadDue = true
    reloadIfDue()
  }

  async function showIn(language: string) {
    // Choosing the present language takes back a waiting one: with "en" shown and "ja" waiting for
    // a write, choosing "en" leaves the coming reload in "en".
    nextLanguage = ''
    if (language === state.language || !held) return
    nextLanguage = language
    isReloadDue = true
    // The end of the write calls reloadIfDue, and read then takes nextLanguage.
    if (state.saving) return
    loads.cancel()
    // load starts nothing while this is true, and the cancelled load won't reset it.
    state.loading = false
    await load(held)
  }

  function reloadIfDue() {
    const isFree = !state.loading && !state.saving && host.online()
    if (isReloadDue && held && isHere() && isFree) void load(held)
  }

  function dropReload() {
    isReloadDue = false
    nextLanguage = ''
  }

  function refreshAfterAgentWrite(target: TranscriptTarget) {
    if (isSame(target)) reload()
  }

  // Writing

  const write: TranscriptCore['write'] = async (target, operation, send, how) => {
    if (!holds(target) || target.share || !mayWrite()) return false
    const isHeld = hold()
    writing++
    Object.assign(state, { saving: true, operationError: '' })
    // Once another transcript is held, its state must not show this error; the host still tells
    // the user.
    const notify = (text: string) => (isHeld() ? tellFailedWrite(text) : host.notify(text))
    const sendIt = async () => {
      const answer = await send()
      // Accepted answers all get the code 200, so the result below can be told by one number.
      return answer && isAccepted(answer) ? { ...answer, code: 200 } : answer
    }
    const name = `transcript:${target.id}`
    // how comes last, so a caller can replace the name, as an order for a translation does.
    const answer = await save({ ...host, notify }, operation, sendIt, { name, ...how })
    if (isHeld()) {
      // With two writes running the count falls from 2 to 1, and saving stays true until the
      // second ends. invalidate sets it to 0, and isHeld keeps older writes from counting below
      // that.
      state.saving = --writing > 0
      // Somebody may have deleted the record meanwhile: then its page says so.
      if (answer?.code === 404) host.changed?.()
      reloadIfDue()
    }
    return answer?.code === 200
  }

  // Coming and going

  /** The user looks elsewhere: what is loaded stays. */
  function suspend() {
    // Must be read before loading is reset below: a load cut off here is made up for on return.
    isReloadDue ||= state.loading
    isOld = true
    stopAll()
    Object.assign(state, {
      loading: false,
      loadingResources: false,
      loadingLanguages: false,
      pollingTranslation: false,
    })
  }

  async function resume(target: TranscriptTarget) {
    if (!isSame(target)) return load(target)
    // suspend ends the visit but keeps held, so load would not start a new visit by itself.
    if (!isHere()) isHere = visits.start()
    const isOutdated = isReloadDue || isAwaited || isMissing(state.status)
    if (!state.loaded || isOutdated) await load(target)
    else {
      // Without a network, what is there is the best there is.
      const isRenewed = isOld && obstacle() === null
      if (isRenewed) looks.doubt()
      // Offline it stays true, and the next return with a network still renews the side resources.
      isOld &&= !isRenewed
      await retryResources(target, isRenewed ? sideResources : [])
      await translation.refreshTranslationTasks(target)
    }
    if (holds(target)) speakers.follow()
  }

  function invalidate() {
    stopAll()
    dropReload()
    held = null
    isAwaited = false
    isOld = false
    writing = 0
    owner = ''
    Object.assign(state, freshTranscriptState())
  }

  function stopAll() {
    isHere = () => false
    // Checks handed out earlier belong to the old visit; replacing isHere alone would not end
    // them.
    visits.cancel()
    loads.cancel()
    looks.stop()
    translation.stop()
    speakers.stop()
  }

  const core: TranscriptCore = {
    state,
    host,
    // Hands out the check itself, not its result, so that a caller can ask again after waiting.
    visit: () => isHere,
    hold,
    holds,
    target: () => (isHere() ? held : null),
    mayRead,
    mayWrite,
    settle,
    write,
    reload,
    showIn,
    dropReload,
  }
  // Created before the other three, which are given functions of it. The functions above use all
  // four, but run after this point.
  const translation = createTranscriptTranslation(core, mayLoad)
  const speakers = createTranscriptSpeakers(core, translation.stop)
  const edits = createTranscriptEdits(core, translation.updateCodes)
  const looks = createTranscriptLooks(core, translation.updateCodes)

  return {
    state,
    load,
    look: looks.look,
    // Keeps the second parameter for calls from inside the store.
    retryResources: (target: TranscriptTarget) => retryResources(target),
    refreshAfterAgentWrite,
    suspend,
    resume,
    invalidate,
    saveSentence: edits.saveSentence,
    replaceCurrent: edits.replaceCurrent,
    replaceAll: edits.replaceAll,
    deleteAttachment: edits.deleteAttachment,
    saveSpeaker: speakers.saveSpeaker,
    prepareSpeakerEdit: speakers.prepareSpeakerEdit,
    prepareSpeaker: speakers.prepareSpeaker,
    submitSpeaker: speakers.submitSpeaker,
    loadTranslationLanguages: translation.loadTranslationLanguages,
    selectTranslation: translation.selectTranslation,
    refreshTranslationTasks: translation.refreshTranslationTasks,
  }
}
