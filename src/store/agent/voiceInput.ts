/*
 * Takes a spoken question from the microphone to the draft and, as a rule, on to submit.
 * startVoice and stopVoice drive the recorder; a watcher on its stage calls transcribe once the
 * recording is saved, and use, endQuietly or fail handles the answer. drop clears up after a run,
 * and calling it twice does no harm to the fields here. The owner is set at the start and compared
 * with the context, so that a question isn't written into another conversation.
 */
import { reactive, watch } from 'vue'
import type { AgentTexts } from '@/common/agent/agentTexts'
import { latestRun } from '@/common/latestRun'
import { fileExists } from '@/platform/files/files'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { isRecordingUnderWay } from '../recording/recordingState'
import { readAgentOwner } from './agentOwner'
import type { AgentSession } from './agentSession'
import { transcribeVoice, type VoiceFailure } from './transcribeVoice'
import { createVoiceRecorder, type VoiceRefusal } from './voiceRecorder'

export interface VoiceInputOptions {
  session: () => AgentSession
  active: () => boolean
  copy: () => AgentTexts
  /** Names the user and the conversation: a question belongs to them. */
  context: () => string
  notify: (text: string) => void
  microphoneDenied: () => void
  submit: (text: string) => void
}

const barCount = 24
/** Nobody has spoken then. */
const loudestSilence = 0.1
/** In ms, between two bars. */
const barPeriod = 60

/** Questions that are spoken: recorded, written down by the service, and sent. */
export function createVoiceInput(options: VoiceInputOptions) {
  const { session, context, copy, notify } = options
  /** How loud it was, the newest last, from 0 to 1. */
  const levels = reactive(Array.from({ length: barCount }, () => 0))
  const runs = latestRun(context)
  /** Whose question it is. */
  let owner = ''
  // The loudest level since the start; fail uses it to tell silence from a real failure.
  let peak = 0
  // True from the start until the question is dropped or stopped as cancelled. It outlasts a
  // failure, so a retry still sends.
  let sendsItself = false
  let upload = new AbortController()
  let levelTimer = 0
  /** What was to be said while nobody looked. */
  let heldNotice: { context: string; text: string } | undefined

  const recorder = createVoiceRecorder({
    valid: () => owner === context(),
    canRecord: () => !isRecordingUnderWay(),
    refused(reason) {
      trackEnd(sendsItself ? 'send' : 'transcribe', reason)
      if (reason === 'permission') options.microphoneDenied()
      else notify(refusalText(reason, copy()))
    },
  })
  const { state } = recorder
  const isRunning = () => state.stage !== 'idle' && state.stage !== 'failed'

  function trackEnd(action: 'send' | 'transcribe' | 'cancel', failure = '') {
    // A cancel has no failure and is therefore tracked as a success.
    const result = failure ? 'failed' : 'success'
    session().track('voiceEnd', { action, result, error_type: failure || undefined })
  }

  async function startVoice() {
    owner = context()
    peak = 0
    sendsItself = true
    session().track('voiceStart')
    await recorder.start()
  }

  function noteLevel() {
    const level = recorder.amplitude()
    peak = Math.max(peak, level)
    // One out, one in: there are always 24 bars, which at 60 ms each show about the last 1.4
    // seconds.
    levels.shift()
    levels.push(level)
  }

  function stopVoice(isCancelled = false) {
    if (isCancelled) {
      // After a failure nothing is running, so this only takes back the sending: a later retry
      // puts the text into the draft and leaves it there.
      sendsItself = false
      if (isRunning()) cancelVoice()
    } else if (state.stage === 'recording') {
      // The timer first fires after 60 ms; this gives even a shorter recording a level.
      noteLevel()
      recorder.stop()
    } else if (state.stage === 'preparing') {
      cancelVoice()
    }
  }

  function cancelVoice() {
    // When the user or the conversation has changed, session() may be another one, so the end
    // isn't tracked there.
    if (isRunning() && owner === context()) trackEnd('cancel')
    drop()
  }

  function drop() {
    // Must come before the abort: the answer of the aborted upload then finds its run over and
    // isn't told as a failure.
    runs.cancel()
    upload.abort()
    heldNotice = undefined
    sendsItself = false
    recorder.cancel()
  }

  /** Also again, after a failure that has left the file. */
  async function transcribe() {
    const path = state.filePath
    if (!path || owner !== context()) return
    const isCurrent = runs.start()
    // An aborted controller stays aborted, so each attempt needs a new one.
    upload = new AbortController()
    recorder.setStage('uploading')
    const answer = isConnected()
      ? await transcribeVoice({
          path,
          owner: readAgentOwner(),
          uploaded: () => isCurrent() && recorder.setStage('transcribing'),
          signal: upload.signal,
        })
      : { failure: 'network' as const }
    if (!isCurrent()) return
    // The service has the whole file by now, so it goes, whether or not text came back. A failure
    // before this point leaves it for a retry.
    if (state.stage === 'transcribing') recorder.discardFile()
    if ('failure' in answer) return fail(answer.failure)
    if (answer.text.trim()) use(answer.text)
    else endQuietly('empty')
  }

  function use(text: string) {
    // Read first, because drop sets it to false.
    const isSent = sendsItself
    const { draft } = session().state
    // "Hello" and "world" become two lines, while a draft that is empty or already ends in a space
    // or line break gets the text right behind it.
    const separator = draft && !/\s$/.test(draft) ? '\n' : ''
    const whole = draft + separator + text
    session().state.draft = whole
    trackEnd(isSent ? 'send' : 'transcribe')
    drop()
    if (isSent) options.submit(whole)
  }

  function endQuietly(failure: string) {
    trackEnd(sendsItself ? 'send' : 'transcribe', failure)
    drop()
  }

  function fail(failure: VoiceFailure) {
    // When the service failed on a recording in which hardly anything was heard, the user isn't
    // told; it is only tracked.
    if (failure === 'upstream' && peak <= loudestSilence) return endQuietly(failure)
    trackEnd(sendsItself ? 'send' : 'transcribe', failure)
    // With the file still there, the stage becomes 'failed' and retryVoice can use it. Otherwise
    // the run is dropped and the notice adds the hint to record again.
    const canRetry = fileExists(state.filePath)
    const text = failureText(failure, copy())
    if (canRetry) recorder.setStage('failed')
    else drop()
    tell(canRetry ? text : `${text} · ${copy().voiceRecordAgain}`)
  }

  function tell(text: string) {
    if (options.active()) notify(text)
    else heldNotice = { context: context(), text }
  }

  function tellHeld() {
    // A notice for another user or conversation is thrown away unseen.
    if (heldNotice?.context === context()) notify(heldNotice.text)
    heldNotice = undefined
  }

  watch(
    () => state.stage,
    (stage) => {
      // Cleared at each change of stage, so two timers never fill the bars at once.
      clearInterval(levelTimer)
      if (stage === 'recording') levelTimer = setInterval(noteLevel, barPeriod)
      else levels.fill(0)
      if (stage === 'saved') void transcribe()
    },
    { flush: 'sync' },
  )
  // The microphone is wanted for more.
  watch(isRecordingUnderWay, (isUnderWay) => {
    if (isUnderWay && (state.stage === 'preparing' || state.stage === 'recording')) cancelVoice()
  })

  return {
    voice: state,
    levels,
    startVoice,
    stopVoice,
    retryVoice: () => void (state.stage === 'failed' && transcribe()),
    cancelVoice,
    tellHeld,
  }
}

function refusalText(reason: Exclude<VoiceRefusal, 'permission'>, copy: AgentTexts): string {
  if (reason === 'unavailable') return copy.voiceUnavailable
  return reason === 'recording' ? copy.recordingFailed : copy.recordingConflict
}

function failureText(failure: VoiceFailure, copy: AgentTexts): string {
  const texts: Partial<Record<VoiceFailure, string>> = {
    unauthorized: copy.login,
    forbidden: copy.forbidden,
    tooLarge: copy.voiceTooLarge,
    invalidAudio: copy.voiceInvalidAudio,
    unavailable: copy.voiceUnavailable,
    timeout: copy.voiceTimeout,
    network: isConnected() ? copy.voiceFailed : copy.offline,
  }
  // Kinds without a text of their own, such as 'upstream', get the general one.
  return texts[failure] ?? copy.voiceFailed
}
