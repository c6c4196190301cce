/*
 * Turns what the recorder reports into the state of the recording. State changes set the status,
 * the clocks and the audio gate; events go through a table of handlers that start the session's
 * work, mark interruptions, or end the recording. Both can report the same change, in either
 * order, so the flags for a ready session and for an interruption decide which reports count. The
 * listeners are bound once per recorder, after it has been created.
 */
import { translate } from '@/common/i18n'
import type { NativeRecordingEvent, NativeRecordingState } from '@/platform/plugins/ts-record'
import { handleStartFailure } from './nativeRecorder'
import { resetRecordingClock, startRecordingClock, stopRecordingClock } from './recordingClock'
import { startReminderVibration, stopReminderVibration } from './recordingConfig'
import { clearPendingSourceSwitch, giveUpSourceSwitch } from './recordingControls'
import { endRecording } from './recordingEnd'
import { connectAfterDefaultHotWord } from './recordingHotWords'
import { logRecordingEvent } from './recordingLog'
import { refreshAfterInterruption, startNetworkMonitor } from './recordingReconnect'
import { createRecordingRecord } from './recordingRecord'
import { startLeaseHeartbeat } from './recordingSession'
import {
  currentRecording,
  interruptionCause,
  isJsSessionReady,
  isSocketUp,
  recorderManager,
  recordingEnding,
  recordingInterrupted,
  recordingStatus,
  setRecordingStatus,
  startInProgress,
  syncRecordingSource,
  type Recording,
} from './recordingState'
import {
  applyAudioStreamGate,
  sendTranscriptionMessage,
  startLiveTranscription,
} from './recordingWebSocketRuntime'

/** From here on the recording follows what happens to the recorder. */
export function setupRecordEventListeners() {
  // Taken once, so that the event handlers get the recording this recorder belongs to, even when
  // another one has become current.
  const recording = currentRecording.value
  const recorder = recording.recorderManager
  if (!recorder) return
  recorder.useNativeSocketAudioStream()
  applyAudioStreamGate()
  recorder.onRecordingStateChange(followState)
  recorder.onRecordingEvent((event) => {
    logRecordingEvent('RECORDING_EVENT', event)
    handlers[event](recording)
  })
}

function followState(state: NativeRecordingState) {
  const isEnd = state === 'stopped' || state === 'error'
  // Before the start event there is nothing to stop. The status stays as it is, and the error
  // event takes care of a failed start.
  if (isEnd && !isJsSessionReady.value) {
    logRecordingEvent('STATE_IGNORE', state)
    return
  }
  // While the microphone is away, only its return counts.
  if (recordingInterrupted.value && (state === 'recording' || state === 'error')) {
    logRecordingEvent('STATE_IGNORE_INTERRUPTED', state)
    return
  }
  setRecordingStatus(state, `native:${state}`)
  logRecordingEvent('RECORDING_STATE', state)
  applyAudioStreamGate()
  if (state === 'recording') {
    runClocks()
    // The first connection is opened by the start of the recording.
    if (isJsSessionReady.value && !isSocketUp()) startLiveTranscription()
  } else {
    holdClocks()
    // A pause or an error only holds the clock, so that the time can go on from there.
    if (state === 'stopped') resetRecordingClock()
  }
}

/** A recording that stops may no longer be the current one. */
const handlers: Record<NativeRecordingEvent, (recording: Recording) => void> = {
  start(recording) {
    clearPendingSourceSwitch()
    recording.stage = 'running'
    // From here on a stop or an error changes the status, and the user can pause.
    isJsSessionReady.value = true
    startInProgress.value = false
    setRecordingStatus('recording', 'event:start')
    syncRecordingSource()
    void createRecordingRecord(recording)
    startLeaseHeartbeat()
    // A 'recording' state that came before this event opened no connection, because the session
    // was not ready yet.
    if (!isSocketUp()) void connectAfterDefaultHotWord()
    startNetworkMonitor()
  },
  pause() {
    sendTranscriptionMessage(JSON.stringify({ type: 'pause' }))
    setRecordingStatus('paused', 'event:pause')
    stopReminderVibration()
  },
  resume() {
    sendTranscriptionMessage(JSON.stringify({ type: 'resume' }))
    setRecordingStatus('recording', 'event:resume')
    startReminderVibration()
  },
  stop(recording) {
    // Cleared first, so that a recording which ends while the microphone is away no longer counts
    // as interrupted.
    recordingInterrupted.value = false
    void endRecording(recording)
  },

  interruption_began: () => interrupt('microphone taken', 'event:interruption_began'),
  route_change_pause: () => interrupt('microphone lost', 'event:route_change_pause'),
  resume_failed: () => interrupt('microphone taken', 'event:recovery_retry_pending'),
  resume_failed_no_input: () => interrupt('microphone lost', 'event:recovery_retry_pending'),
  route_change_engine_start_failed: () =>
    interrupt('microphone lost', 'event:recovery_retry_pending'),
  reinitialize_failed: () => interrupt('microphone taken', 'event:recovery_retry_pending'),
  interruption_resume: goOn,
  route_change_resume: goOn,

  source_changed() {
    logRecordingEvent('SOURCE_SWITCH_CONFIRMED', recorderManager.value?.getRecordingSource())
    syncRecordingSource()
    clearPendingSourceSwitch()
  },
  device_unavailable: (recording) =>
    fail(recording, 'store.record.recordStartFailed', translate('store.record.permissionDenied')),
  error: (recording) => fail(recording, 'store.record.recordStartFailed'),
  call_in_progress: (recording) => fail(recording, 'store.record.callInProgress'),
}

/** The recording goes on by itself as soon as it can. */
function interrupt(cause: typeof interruptionCause.value, reason: string) {
  interruptionCause.value = cause
  recordingInterrupted.value = true
  const { value } = recordingStatus
  // A late report must not turn a recording that is over into a paused one.
  if (value !== 'idle' && value !== 'stopped') setRecordingStatus('paused', reason)
  holdClocks()
}

/**
 * The flag goes first: while it is set, followState ignores the state 'recording'.
 */
function goOn() {
  recordingInterrupted.value = false
  setRecordingStatus('recording', 'event:interruption_recover')
  runClocks()
  refreshAfterInterruption()
}

/** Whatever was recorded is saved; only a recording without any sound has failed. */
function fail(
  recording: Recording,
  reason: Parameters<typeof handleStartFailure>[0],
  /** Why it ends in the middle, where nobody else tells that. */
  cause = '',
) {
  // When the failure belonged to a switch of the source, nothing below runs and the recording is
  // not ended.
  if (giveUpSourceSwitch()) return
  recordingInterrupted.value = false
  // The start event moves the stage on to 'running', so 'new' means that there is no record to
  // save.
  if (recording.stage === 'new') {
    void handleStartFailure(reason)
    return
  }
  if (!recordingEnding.value) {
    // A second line appears only with a cause: 'Recording stopped. Saved' alone, or followed by
    // 'Microphone access required'. Without one, trim removes the line break. An end already under
    // way keeps its own reason.
    recording.endReason = `${translate('store.record.unexpectedExit')}\n${cause}`.trim()
  }
  void endRecording(recording)
}

function runClocks() {
  startRecordingClock()
  startReminderVibration()
}

function holdClocks() {
  stopRecordingClock()
  stopReminderVibration()
}
