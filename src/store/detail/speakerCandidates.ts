/*
 * Keeps the state of the sheet in which a speaker gets a name, typed or chosen from candidates,
 * and removes profiles the user no longer wants offered. open() resets everything, takes the
 * record and the edit to save through, and loads the candidates; submit() hands name, scope and
 * choice to that edit and closes the sheet once it is saved. Whatever waits for an answer
 * remembers the opening it began in, and leaves the state alone when that has ended. Removals that
 * have begun go on after closing, but no longer change what is shown.
 */
import { shallowReactive } from 'vue'
import {
  longestSpeakerName,
  parseSpeakerCandidates,
  type SpeakerCandidate,
} from '@/common/detail/speakerCandidates'
import { deleteSpeakerProfile, fetchSpeakerCandidates } from '@/common/detail/transcriptApi'
import { latestRun } from '@/common/latestRun'
import { lookUp } from '@/common/lookup'
import { asDeletion } from '@/common/team/spaceWork'
import { isAccepted, success } from './answers'
import type { DetailHost } from './detailHost'
import { sameSpace, save } from './detailWrites'
import type { SpeakerEdit, SpeakerScope } from './transcriptSpeakers'

export interface SpeakerEditorState {
  visible: boolean
  name: string
  /** What the speaker was called when the sheet opened. */
  originalName: string
  scope: SpeakerScope
  candidates: readonly SpeakerCandidate[]
  /** "" for none. */
  selectedKey: string
  /**
   * Only holds back a second load: the user can type, choose and save meanwhile.
   */
  loading: boolean
  /** The name is being saved. */
  busy: boolean
  /** The candidates couldn't be loaded. */
  error: boolean
}

const closedEditor = (): SpeakerEditorState => ({
  visible: false,
  name: '',
  originalName: '',
  scope: 'all',
  candidates: [],
  selectedKey: '',
  loading: false,
  busy: false,
  error: false,
})

export type SpeakerCandidateStore = ReturnType<typeof createSpeakerCandidateStore>

/** The sheet in which the user says who speaks. */
export function createSpeakerCandidateStore(host: DetailHost) {
  // Only the fields themselves are watched, not what is in them, so the candidates are replaced as
  // a whole and never changed in place.
  const state = shallowReactive(closedEditor())
  const openings = latestRun(host.identity)
  // Replaced at each opening and closing. Methods that wait copy it first: the copy tells of their
  // own opening, while this one may already speak of the next.
  let isOpen = () => false
  let recordId = ''
  let edit: SpeakerEdit | null = null

  const isIdle = () => isOpen() && !state.busy
  const isReachable = () => host.online() && host.loggedIn()

  function close() {
    openings.cancel()
    isOpen = () => false
    recordId = ''
    edit = null
    Object.assign(state, closedEditor())
  }

  async function open(id: string, speaker: SpeakerEdit, startingName: string) {
    // Ends the sheet before, so its choice, its candidates and its busy flag don't reach this one.
    // Without a record it stays closed.
    close()
    if (!id) return
    recordId = id
    edit = speaker
    // Has to come before retry(), which does nothing while no sheet is open.
    isOpen = openings.start()
    Object.assign(state, {
      visible: true,
      name: speaker.name || startingName,
      originalName: startingName,
    })
    await retry()
  }

  async function retry() {
    if (!isIdle() || state.loading) return
    state.error = !isReachable()
    if (state.error) return
    const isStillOpen = isOpen
    state.loading = true
    const answer = await fetchSpeakerCandidates(recordId)
    // Not even the loading flag may be touched after this: it may belong to a sheet that was
    // opened since.
    if (!isStillOpen()) return
    state.loading = false
    state.error = !isAccepted(answer)
    if (!state.error) showCandidates(parseSpeakerCandidates(answer.data))
  }

  function showCandidates(candidates: readonly SpeakerCandidate[]) {
    state.candidates = candidates
    // A choice that is no longer offered is dropped, but its name stays in the field and is then
    // saved as a typed one.
    if (!selected()) state.selectedKey = ''
  }

  const selected = () => state.candidates.find(({ key }) => key === state.selectedKey)

  /** A name that is typed is a new one, whoever was chosen before. */
  function setName(text: string) {
    if (isIdle()) Object.assign(state, { name: text, selectedKey: '' })
  }

  function setScope(scope: SpeakerScope) {
    if (isIdle()) state.scope = scope
  }

  function select(key: string) {
    const candidate = state.candidates.find((one) => one.key === key)
    // The key and the name change together, so the field shows the one who is chosen.
    if (isIdle() && candidate) Object.assign(state, { selectedKey: key, name: candidate.name })
  }

  async function submit(): Promise<boolean> {
    const name = state.name.trim()
    // Measured without the spaces around it, which aren't saved either.
    if (!isIdle() || !edit || !name || name.length > longestSpeakerName) return false
    if (!isReachable()) {
      host.notify(host.failedText())
      return false
    }
    const isStillOpen = isOpen
    // Set before the wait: until it ends, isIdle() refuses a second submit and any change to name,
    // scope or choice.
    state.busy = true
    const isSaved = await edit.save(name, state.scope, selected())
    if (isStillOpen()) {
      state.busy = false
      // If saving failed, the sheet stays open with what was entered, ready for another try.
      if (isSaved) close()
    }
    return isSaved
  }

  /** What the user is asked about before it is removed: one profile, or all that were used lately. */
  function prepareRemoval(key?: string) {
    // No key means all that can be removed. The caller gets null when there is nothing to ask
    // about.
    const wanted = removable().filter((one) => key === undefined || one.key === key)
    const isStillOpen = isOpen
    if (!wanted.length) return null
    return {
      candidates: wanted,
      run: async () => isStillOpen() && removeAll(wanted.map((one) => one.key)),
    }
  }

  const removable = () => state.candidates.filter((one) => one.removable)

  async function removeAll(keys: readonly string[]): Promise<boolean> {
    // Filtered again, as the list may have changed while the user was asked: of p1 and p4, only p4
    // is sent if p1 has gone by then.
    const wanted = removable().filter(({ key }) => keys.includes(key))
    if (!isOpen() || !wanted.length) return false
    const isStillOpen = isOpen
    const sourceIds = wanted.map(({ sourceId }) => sourceId)
    // Kept here because close() empties recordId, and the list may have to be read after that.
    const place = recordId
    // If the answer is lost, the list decides: the removal counts as done only when none of these
    // ids is left in it. The ids are part of the name, as in "speaker-profile:p1,p4".
    const answer = await save(host, 'rename', () => removeEach(wanted, isStillOpen), {
      name: `speaker-profile:${sourceIds.join()}`,
      find: lookUp(
        () => fetchSpeakerCandidates(place),
        (data) =>
          parseSpeakerCandidates(data).every(({ sourceId }) => !sourceIds.includes(sourceId)),
      ),
    })
    const isDone = answer?.code === 200
    // Those with an answer have been dropped one by one; this also takes out the ones only the
    // list could confirm.
    if (isStillOpen() && isDone) drop(wanted)
    // Some of them may have gone.
    else if (isStillOpen()) void retry()
    return isDone
  }

  async function removeEach(wanted: readonly SpeakerCandidate[], isStillOpen: () => boolean) {
    const isOurs = sameSpace(host.identity)
    for (const candidate of wanted) {
      const answer = await asDeletion(deleteSpeakerProfile(candidate.sourceId))
      // The first failure ends the loop and is the answer for all. Profiles removed before it stay
      // removed.
      if (!isAccepted(answer) || !isOurs()) return answer
      if (isStillOpen()) drop([candidate])
    }
    return success
  }

  function drop(removed: readonly SpeakerCandidate[]) {
    const keys = removed.map(({ key }) => key)
    // Goes through showCandidates() so that the choice is cleared if it was among those removed.
    showCandidates(state.candidates.filter(({ key }) => !keys.includes(key)))
  }

  return {
    state,
    open,
    close,
    retry,
    setName,
    setScope,
    select,
    submit,
    prepareRemoval,
    remove: (key: string) => removeAll([key]),
    clearRecent: () => removeAll(removable().map(({ key }) => key)),
  }
}
