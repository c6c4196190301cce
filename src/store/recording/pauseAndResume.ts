/*
 * Carries out the user's pause and resume and checks afterwards whether the recorder obeyed. Each
 * request takes the guard, calls the recorder and sets a timer; the events normally change the
 * status before the timer fires. When they have not, the check repeats the pause, brings the
 * status in line with the recorder, or stores the old recording and starts a new one. The guard is
 * let go at the end of each check.
 */
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { logFor } from '@/platform/log'
import {
  holdPauseResumeGuard,
  isPauseResumeBusy,
  releasePauseResumeGuard,
  releasePauseResumeGuardAfter,
} from './pauseResumeGuard'
import { followRecordedSound, startRecordingClock, stopRecordingClock } from './recordingClock'
import { startReminderVibration, stopReminderVibration } from './recordingConfig'
import { uploadRecording } from './recordingEnd'
import { showInNotification } from './recordingKeepAlive'
import { logRecordingEvent } from './recordingLog'
import { storeRecordedSound } from './recordingRecord'
import { initRecording, prepareRecording } from './recordingStart'
import {
  currentRecording,
  isJsSessionReady,
  recorderManager,
  recordingEnding,
  recordingInterrupted,
  recordingStatus,
  recordTime,
  setRecordingStatus,
} from './recordingState'
import { writeWhatWasSaid } from './recordingTranscription'
import { setTrackedTimeout } from './trackedTimers'

const { error } = logFor('store/recording/pauseAndResume')

// The user's pause and resume. The recorder confirms them by its events; who asks too early or twice
// changes nothing.

const isHeard = () => recorderManager.value?.isRecording() ?? false

/** From the first second on. */
export function canPauseRecording(): boolean {
  // The time is in seconds: at 0 a pause is refused, at 1 it is accepted, provided that the start
  // event has come.
  const isLongEnough = recordTime.value >= 1 && isJsSessionReady.value
  return recordingStatus.value === 'recording' && isLongEnough && isHeard()
}

/** When the recorder and the status disagree, the recorder is right. */
function forceSyncStatus() {
  logRecordingEvent('STATE_SYNC', `status=${recordingStatus.value}, recorder=${isHeard()}`)
  // A running recorder makes the status 'recording' whatever it was. A silent one changes only
  // 'recording' to 'paused', so 'idle' and 'stopped' stay as they are.
  if (isHeard()) {
    setRecordingStatus('recording', 'forceSync')
    startRecordingClock()
  } else if (recordingStatus.value === 'recording') {
    setRecordingStatus('paused', 'forceSync:pause')
    stopRecordingClock()
  }
}

export function pauseLiveRecording() {
  if (isPauseResumeBusy() || !canPauseRecording()) {
    logRecordingEvent('PAUSE_SKIP', `status=${recordingStatus.value}, time=${recordTime.value}`)
    return
  }
  holdPauseResumeGuard()
  logRecordingEvent('PAUSE_START')
  stopReminderVibration()
  recorderManager.value?.pauseRecording()
  showInNotification(translate('recording.notificationPaused'))
  setTrackedTimeout(verifyPause, 100)
}

/**
 * Runs 100 ms after the request. The guard stays for another 300 ms, so the next pause or resume
 * is possible after about 400 ms.
 */
function verifyPause() {
  if (recordingStatus.value === 'recording') {
    logRecordingEvent('PAUSE_VERIFY_FAILED')
    if (isHeard()) recorderManager.value?.pauseRecording()
    else forceSyncStatus()
  }
  releasePauseResumeGuardAfter(300)
}

export function resumeLiveRecording() {
  const recorder = recorderManager.value
  if (!recorder || isPauseResumeBusy() || recordingStatus.value !== 'paused') {
    logRecordingEvent('RESUME_SKIP', `status=${recordingStatus.value}`)
    return
  }
  holdPauseResumeGuard()
  logRecordingEvent('RESUME_START')
  recorder.resumeRecording()
  setTrackedTimeout(() => void verifyResume(), 1000)
}

/**
 * Runs a second after the request. An interrupted or ending recording is left alone, since a
 * silent recorder is expected there. The guard is held until a new record has been started, too.
 */
async function verifyResume() {
  const isPaused = recordingStatus.value === 'paused' && !recordingEnding.value
  const isWaiting = isPaused && !recordingInterrupted.value
  if (isWaiting && isHeard()) forceSyncStatus()
  else if (isWaiting) await goOnInNewRecord()
  if (recordingStatus.value === 'recording') startReminderVibration()
  releasePauseResumeGuard()
}

/**
 * The recorder is lost. What it has recorded stays a record of its own; the next one begins at 0, in the
 * same languages.
 */
async function goOnInNewRecord() {
  logRecordingEvent('RESUME_FAILED_RECOVER')
  // Kept at hand because prepareRecording makes another recording the current one, while the steps
  // below still need the old one.
  const recording = currentRecording.value
  try {
    followRecordedSound()
    await storeRecordedSound(recording)
    await writeWhatWasSaid(recording)
    // The user has ended it by hand meanwhile.
    if (recording !== currentRecording.value || recordingEnding.value) return
    recording.stage = 'over'
    setRecordingStatus('idle', 'resume:recover')
    prepareRecording()
    void uploadRecording('check', recording)
    const { recognitionLanguage, translationLanguage, displayMode } = recording
    const languages = { recognitionLanguage, translationLanguage, displayMode }
    Object.assign(currentRecording.value, languages)
    await initRecording()
  } catch (failure) {
    error('恢复录音失败:', failure)
  }
  // A failed start may throw nothing and just leave no recorder, so the recorder decides whether
  // the user is told.
  if (recorderManager.value) return
  logRecordingEvent('RESUME_RECOVER_ERROR')
  showAppToast({ title: translate('store.record.resumeFailed'), duration: 3000 })
}
