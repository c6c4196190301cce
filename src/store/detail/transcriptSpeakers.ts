/*
 * Names speakers, gives single sentences to somebody else, and starts and follows the service's
 * work on telling speakers apart. A new name for all sentences is sent only after the service's
 * present name was checked against those the user knows. Once the work has begun, `follow` sets a
 * timer, `askHowFar` asks and calls `follow` again, until the status is no longer "processing".
 * `stop` ends that round and makes an answer still under way count for nothing.
 */
import { fetchRecordDetail, fetchSpeakerNameMap } from '@/common/detail/detailApi'
import { parseSpeakerNameMap } from '@/common/detail/recordDetail'
import {
  longestSpeakerName,
  positiveIdText,
  type SpeakerCandidate,
} from '@/common/detail/speakerCandidates'
import {
  changeSentenceSpeaker,
  identifySpeakers,
  nameSpeaker,
  type SentenceSpeaker,
  type SpeakerSource,
} from '@/common/detail/transcriptApi'
import { sentenceKey } from '@/common/detail/transcriptSentences'
import { isWholeNumber, jsonField, jsonString } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { lookUp, notSent, notWritten, written } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'
import { isInProgressStatus } from '@/common/types/recording'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { isAccepted, success, unusable } from './answers'
import { findInRecord, sameSpace } from './detailWrites'
import { sentenceReader } from './transcriptReading'
import type { TranscriptCore, TranscriptTarget } from './transcriptState'

/**
 * In milliseconds, counted from the end of one question to the next, so slow answers don't pile
 * up.
 */
const pollInterval = 3000

/** "current" is the one sentence that the user came from. */
export type SpeakerScope = 'current' | 'all'

/** Gives a speaker of the transcript another name. */
export interface SpeakerEdit {
  /** The present one, or "". */
  name: string
  save: (
    name: string,
    scope?: SpeakerScope,
    candidate?: SpeakerCandidate | null,
  ) => Promise<boolean>
}

/** Who speaks: their names, and the service's work on telling them apart. */
export function createTranscriptSpeakers(core: TranscriptCore, stopTranslation: () => void) {
  const { state, host } = core
  const polls = latestRun()
  let isAsking = false
  let timer: ReturnType<typeof setTimeout> | undefined

  // A null avatar leaves the present picture as it is, while "" replaces it.
  function showSpeaker(speakerId: number, name: string, avatar: string | null) {
    state.speakerNames = { ...state.speakerNames, [speakerId]: name }
    if (avatar !== null) state.speakerAvatars = { ...state.speakerAvatars, [speakerId]: avatar }
    host.speakerChanged?.({ ...state.speakerNames })
  }

  function prepareSpeakerEdit(
    target: TranscriptTarget,
    speakerId: number,
    place?: Pick<TranscriptSentence, 'sentenceid' | 'channelid'>,
  ): SpeakerEdit | null {
    if (!core.holds(target) || target.share || !core.mayWrite()) return null
    if (!isWholeNumber(speakerId)) return null
    const key = place && sentenceKey(place)
    // Searched anew on each call, as the sentences may have been loaded again. Without a `place`
    // nothing matches, so saving with the scope "current" gives false.
    const find = () => state.sentences.find((one) => sentenceKey(one) === key)
    // The sentence may have gone to another speaker since the user opened it.
    if (place && find()?.speakerid !== speakerId) return null
    const begun = state.speakerNames[speakerId] ?? ''
    /** With those that were sent: one may have arrived although no answer came. */
    const known = [begun]
    return {
      name: begun,
      async save(name, scope = 'all', candidate = null) {
        if (scope !== 'current') {
          // Added before sending. If "B" was sent without an answer and the user now tries "C",
          // finding "B" at the service raises no question.
          known.push(name.trim())
          return saveSpeaker(target, speakerId, name, candidate, known)
        }
        const sentence = find()
        return sentence ? moveSentence(target, sentence, name, candidate) : false
      },
    }
  }

  /** Names somebody in all of their sentences. `known` are names that the user has seen or given. */
  async function saveSpeaker(
    target: TranscriptTarget,
    speakerId: number,
    text: string,
    candidate: SpeakerCandidate | null = null,
    known: readonly string[] = [state.speakerNames[speakerId] ?? '', text.trim()],
  ): Promise<boolean> {
    const name = text.trim()
    const source = candidate ? sourceOf(candidate) : undefined
    // A candidate whose source id comes out empty is refused before anything is sent.
    if (!isWholeNumber(speakerId) || !isName(name) || source?.source_id === '') {
      return false
    }
    const isHeld = core.hold()
    const isOurs = sameSpace(host.identity)
    async function send() {
      // Anything but "mayReplace" ends the write here: null, or the answer of a check that failed.
      const refusal = await askAboutName(target, speakerId, known, { isHeld, isOurs })
      return refusal === 'mayReplace' ? nameSpeaker(target.id, speakerId, name, source) : refusal
    }
    return core.write(target, 'rename', send, {
      find: lookUp(
        () => fetchSpeakerNameMap(target.id, false),
        (data) => parseSpeakerNameMap(data)[speakerId] === name,
      ),
      taken(data) {
        // Whoever is named by hand has no picture any more.
        if (isHeld()) showSpeaker(speakerId, name, candidate?.avatar ?? jsonString(data, 'avatar'))
      },
    })
  }

  /** Somebody else may have named them meanwhile. Null when their name stays. */
  async function askAboutName(
    { id }: TranscriptTarget,
    speakerId: number,
    known: readonly string[],
    { isHeld, isOurs }: Record<'isHeld' | 'isOurs', () => boolean>,
  ): Promise<ApiResponse | 'mayReplace' | null> {
    // Reads the names again after each consent. If "A" is known and the service has "B", the user
    // is asked; if it still has "B", the name may be replaced, but a "C" by then is a new
    // question.
    for (let confirmed: string | undefined; ;) {
      const answer = await fetchSpeakerNameMap(id, false)
      if (!isOurs()) return null
      if (!isAccepted(answer)) return notSent(answer)
      const now = parseSpeakerNameMap(answer.data)[speakerId] ?? ''
      // Nobody loses anything where the speaker has no name yet.
      if (!now || now === confirmed || known.includes(now)) return 'mayReplace'
      if (isHeld()) showSpeaker(speakerId, now, null)
      // Without a way to ask, their name stays.
      if (!(await host.confirmOverwrite?.(now)) || !isOurs()) return null
      confirmed = now
    }
  }

  /** Gives one sentence to somebody else. */
  async function moveSentence(
    target: TranscriptTarget,
    sentence: TranscriptSentence,
    text: string,
    candidate: SpeakerCandidate | null,
  ): Promise<boolean> {
    const name = text.trim()
    const speaker = speakerOf(name, candidate)
    if (!isName(name) || !speaker || !isWholeNumber(sentence.channelid)) return false
    const isHeld = core.hold()
    const key = sentenceKey(sentence)
    // Made before the write, while the sentence can still be found in `state` and its page worked
    // out.
    const read = sentenceReader(core, target, sentence)

    const send = async (given: SentenceSpeaker) => {
      const answer = await changeSentenceSpeaker(target.id, sentence, given)
      // An accepted answer that doesn't say who the speaker is can't be shown, so it doesn't pass
      // as a success.
      return isAccepted(answer) && !readSpeaker(answer.data) ? unusable : answer
    }

    return core.write(target, 'rename', () => send(speaker), {
      async find() {
        // The sentence gives only a speaker's id, so the names are needed to tell whether it is
        // the wanted one.
        const [{ now }, names] = await Promise.all([read(), fetchSpeakerNameMap(target.id, false)])
        if (!now || !isAccepted(names)) return null
        const found = parseSpeakerNameMap(names.data)[now.speakerid]
        // In the same form as the service's own answer, for `readSpeaker`.
        return found === name ? written({ speaker_id: now.speakerid, name }) : notWritten
      },
      taken(data) {
        const given = readSpeaker(data)
        if (!given || !isHeld()) return
        // Only this sentence changes hands; others of its former speaker stay theirs.
        state.sentences = state.sentences.map((one) =>
          sentenceKey(one) === key ? { ...one, speakerid: given.id } : one,
        )
        // Ends in "" and not null, so that a picture kept for this id doesn't stay beside the new
        // name.
        showSpeaker(given.id, given.name, given.avatar || (candidate?.avatar ?? ''))
      },
    })
  }

  /** What telling the speakers apart takes: the user's consent when translations go with it. */
  function prepareSpeaker(target: TranscriptTarget) {
    // `submitSpeaker` checks only the status, so the hold, the share and the right to write are
    // settled here.
    const isBlocked =
      !core.holds(target) ||
      target.share ||
      !core.mayWrite() ||
      state.speakerTaskStatus === 'processing'
    if (isBlocked) return { kind: 'blocked' as const, submit: async () => false }
    // Taken now, so that a consent given after the user has moved on starts nothing.
    const isHere = core.visit()
    // Translations still being made count as well, since `beginAnew` drops both kinds.
    const hasTranslations = state.translatedCodes.length + state.processingCodes.length > 0
    return {
      kind: hasTranslations ? ('confirm' as const) : ('submit' as const),
      submit: async () => isHere() && submitSpeaker(target),
    }
  }

  async function submitSpeaker(target: TranscriptTarget): Promise<boolean> {
    // Asked again, as the work may have begun while the user was deciding.
    if (state.speakerTaskStatus === 'processing') return false
    const isHeld = core.hold()
    const isStarted = await core.write(target, 'speaker', () => identifySpeakers(target.id), {
      name: `transcript:${target.id}:new:speakers`,
      isNew: true,
      find: findInRecord(target.id, ({ speakerEnabled, taskStatus, transcriptStatus }) => {
        // Either sign will do: speakers already told apart, or a status that says the service is
        // busy.
        return speakerEnabled || [taskStatus, transcriptStatus].some(isInProgressStatus)
      }),
      taken: () => isHeld() && beginAnew(),
    })
    // Called after a failure, too; it sets no timer unless the status is "processing".
    follow()
    return isStarted
  }

  /** The translations were those of the old transcript. */
  function beginAnew() {
    // Earlier polls, translation work and a pending reload belong to the old transcript, so they
    // end before the state is replaced.
    stop()
    stopTranslation()
    core.dropReload()
    core.settle('speakerTask', success)
    Object.assign(state, {
      speakerTaskStatus: 'processing',
      translationTasks: [],
      translatedCodes: [],
      processingCodes: [],
      language: '',
      sentences: state.sentences.map((sentence) => ({
        ...sentence,
        translations: {},
        translation_text: '',
      })),
    })
  }

  /** Asks again soon, while the service listens. */
  function follow() {
    // Clearing first keeps it at one timer, however often this is called.
    clearTimeout(timer)
    if (state.speakerTaskStatus === 'processing' && core.target()) {
      timer = setTimeout(() => void askHowFar(), pollInterval)
    }
  }

  async function askHowFar() {
    const target = core.target()
    // The question already under way calls `follow` itself when it ends.
    if (!target || isAsking) return
    // No request for now, but the round goes on: the next try comes after another interval.
    if (!core.mayRead('speakerTask')) return follow()
    const isHere = core.visit()
    const isLatest = polls.start()
    isAsking = true
    const answer = await fetchRecordDetail(target.id, false)
    // `isAsking` is left alone here: `stop` has its own reset, and a newer question may have set
    // it again.
    if (!isHere() || !isLatest()) return
    isAsking = false
    const statuses = ['task_status', 'transcript_status'].map((key) => jsonString(answer.data, key))
    // Both statuses must be there as text. One that is missing makes the answer unusable, not a
    // failure of the work.
    const isReadable = answer.code === 200 && !statuses.includes(null)
    const hasFailed = statuses.some((status) => status === 'failed' || status === 'error')
    // The status stays "processing", so `follow` asks again after the interval.
    if (!isReadable) core.settle('speakerTask', answer.code === 200 ? unusable : answer)
    else if (hasFailed) {
      // Any status but "processing" ends the polling.
      state.speakerTaskStatus = 'failed'
      core.settle('speakerTask', unusable)
    } else {
      core.settle('speakerTask', answer)
      // One "success" beside a status still in progress isn't enough, and the polling goes on.
      if (statuses.every((status) => status === 'success')) {
        state.speakerTaskStatus = ''
        core.reload()
        host.changed?.()
      }
    }
    follow()
  }

  // Frees `isAsking` as well: the cancelled question won't do so, and no later one could start.
  function stop() {
    clearTimeout(timer)
    isAsking = false
    polls.cancel()
  }

  return {
    prepareSpeakerEdit,
    saveSpeaker,
    prepareSpeaker,
    submitSpeaker,
    askHowFar,
    follow,
    stop,
  }
}

/** As the service answers who has said a sentence. */
function readSpeaker(value: unknown) {
  // Without a whole number and a name that isn't blank there is no speaker. A missing picture is
  // just "".
  const id = jsonField(value, 'speaker_id')
  const name = jsonString(value, 'name')?.trim()
  if (!isWholeNumber(id) || !name) return null
  return { id, name, avatar: jsonString(value, 'avatar')?.trim() ?? '' }
}

/**
 * Expects a trimmed name; blanks alone would pass.
 */
const isName = (name: string) => name !== '' && name.length <= longestSpeakerName

function sourceOf({ sourceType, sourceId, legacyMemberId }: SpeakerCandidate): SpeakerSource {
  const isMember = sourceType === 'team_member'
  return {
    source_type: sourceType,
    source_id: isMember ? positiveIdText(legacyMemberId) : sourceId.trim(),
  }
}

/** Null for somebody whom the service couldn't find. */
function speakerOf(name: string, candidate: SpeakerCandidate | null): SentenceSpeaker | null {
  if (!candidate) return { type: 'new_profile', name }
  const { bound, speakerId, sourceType, sourceId, legacyMemberId } = candidate
  // Somebody who is already a speaker goes by that id, whatever source they came from.
  if (bound) return speakerId === null ? null : { type: 'audio_speaker', speaker_id: speakerId }
  if (sourceType === 'personal_user') return { type: sourceType }
  if (sourceType === 'profile') return { type: sourceType, profile_id: sourceId }
  // An empty id text becomes 0 and fails the test below, which gives null.
  const member = Number(positiveIdText(legacyMemberId))
  return sourceType === 'team_member' && member > 0
    ? { type: sourceType, team_member_id: member }
    : null
}
