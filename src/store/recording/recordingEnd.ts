import { watch } from 'vue'
import { translate } from '@/common/i18n'
import { countOrZero } from '@/common/json'
import { showAppToast } from '@/common/toast'
import { until } from '@/common/until'
import { explainStorage } from '@/platform/lastingStorage'
import { logFor } from '@/platform/log'
import { isAppHidden, openPages } from '@/platform/pages/pages'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { readStorage, writeStorage } from '@/platform/storage'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { checkLocalUpload, savingRecordIds, type UploadReason } from '../listStore'
import { failWithoutSound } from '../localRecords/openRecordings'
import { userInfo } from '../userInfo'
import { beginToWait, hurryEnd, waitAtEnd } from './endPatience'
import { releasePauseResumeGuard } from './pauseResumeGuard'
import { uploadRecordingImages } from './recordingAttach'
import { followRecordedSound, resetRecordingClock } from './recordingClock'
import { stopReminderVibration } from './recordingConfig'
import { clearPendingSourceSwitch } from './recordingControls'
import { releaseActiveVocabulary } from './recordingHotWords'
import { stopKeepAlive } from './recordingKeepAlive'
import { clearRecordingDebugLog, logRecordingEvent } from './recordingLog'
import { closeRecordingPage, recordingPage } from './recordingPage'
import { stopNetworkMonitor } from './recordingReconnect'
import { storeRecordedSound, updateRecordingRecord } from './recordingRecord'
import { recordingWorkspace, stopRecordingSession } from './recordingSession'
import {
  bumpRecordingEpoch,
  currentRecording,
  isCurrentEpoch,
  isJsSessionReady,
  isRecordingUnderWay,
  maxRecordingMinutes,
  newRecording,
  overviewSignal,
  recordingCancelling,
  recordingEnding,
  recordingEpoch,
  recordingInterrupted,
  recordingStatus,
  recordTime,
  setRecordingStatus,
  startInProgress,
  type Recording,
} from './recordingState'
import { finishTranscript } from './recordingTranscription'
import { disconnectTranscription } from './recordingWebSocketRuntime'
import { clearTrackedTimeout, clearTrackedTimers, setTrackedTimeout } from './trackedTimers'

const { error } = logFor('store/recording/recordingEnd')

/** In ms. A recorder that hasn't said "stop" by then never will. */
const stopPatience = 5000
/** The last words are still on their way. */
const lastWordsPatience = 2300
/** Pictures that were chosen a moment ago are being made small. */
const picturePatience = 15000

/** The one that ends, or has ended last. */
let lastRecording = currentRecording.value

watch(recordTime, (seconds) => {
  const isTooLong = seconds >= maxRecordingMinutes() * 60
  if (!isTooLong || recordingStatus.value !== 'recording') return
  currentRecording.value.endReason = translate('limit.recordLimit.maxRecordingTime')
  stopRecordingNow()
})

/** The recorder stops, says so, and `endRecording` saves what it has. */
export function stopRecordingNow() {
  const recording = currentRecording.value
  const recorder = recording.recorderManager
  if (!recorder || (recordingStatus.value === 'idle' && !recorder.isRecording())) return
  if (recording.stage === 'running') beginEnd(recording)
  clearPendingSourceSwitch()
  stopReminderVibration()
  resetRecordingClock()
  stopKeepAlive()
  setTimeout(() => void endRecording(recording), stopPatience)
  try {
    recorder.stopRecording()
  } catch (failure) {
    error('停止录音失败:', failure)
    void endRecording(recording)
  }
}

/** From now on, whoever opens the recording page wants another one. */
function beginEnd(recording: Recording) {
  if (recordingEnding.value) return
  recordingEnding.value = true
  lastRecording = recording
  beginToWait()
}

/** Runs once for a recording, however it ended. First the sound, then all that needs the network. */
export async function endRecording(recording = currentRecording.value) {
  if (recording.stage === 'new') hideLoading()
  if (recording.stage !== 'running') return
  const epoch = recordingEpoch.value
  beginEnd(recording)
  recording.stage = 'ending'
  recording.endedFor = userInfo.user_id
  followRecordedSound(recording)
  await storeRecordedSound(recording)
  // The user may throw it away until the end is over.
  if (!isCurrentEpoch(epoch)) return

  setRecordingStatus('stopped', 'end:stopping')
  if (recording === currentRecording.value) {
    showLoading({ title: translate('store.record.saving'), mask: false })
  }
  vibrateSync('medium')
  resetRecordingClock()
  stopKeepAlive()
  void releaseActiveVocabulary()
  void stopRecordingSession('recording_finish', recording)
  recording.sessionId = ''
  countRecording()
  disconnectTimer = setTrackedTimeout(
    () => disconnectTranscription('recording_finish', recording),
    lastWordsPatience,
  )

  try {
    await waitAtEnd(120)
    if (!isCurrentEpoch(epoch)) return
    await finishTranscript(recording)
    if (!isCurrentEpoch(epoch)) return
    await finishPictures(recording)
  } catch (failure) {
    // The upload queue sends what is missing.
    error('录音结束处理失败:', failure)
    logRecordingEvent('RECORDING_ERROR', String(failure))
  }
  if (!isCurrentEpoch(epoch)) return

  cleanupRecordEventListeners(recording)
  recording.stage = 'over'
  setRecordingStatus('idle', 'end:success')
  hideLoading()
  if (!signalOverviewReady(recording.overviewOssKey, 'recording_end_success')) completelyEnd()
  void tellWhyItEnded(recording)
}

/** Nobody may be looking when a long recording ends. Over the next one, it would be taken for that. */
async function tellWhyItEnded(recording: Recording) {
  const { endReason: title } = recording
  if (!title) return
  await until(() => !isAppHidden())
  // In the middle, dialogs have their say: about a full disk, for one.
  if (recording === currentRecording.value) showAppToast({ title, duration: 5000, position: 'top' })
}

let disconnectTimer = 0

async function finishPictures(recording: Recording) {
  await Promise.race([Promise.allSettled(recording.newPictures), waitAtEnd(picturePatience)])
  const { token, server } = recordingWorkspace()
  const attach = await uploadRecordingImages(recording.recordId, token, server, recording)
  await updateRecordingRecord({ attach }, recording)
}

function countRecording() {
  const key = 'recording:complete_count_v1'
  const count = countOrZero(Number(readStorage(key))) + 1
  writeStorage(key, count)
  logRecordingEvent('RECORDING_COMPLETE_COUNT', `${count}`)
}

/**
 * The recording page opens the overview on this, and ends the recording with it. False when no page
 * shows the recording any more.
 */
function signalOverviewReady(key: string, reason: string): boolean {
  const isShown = openPages().some(({ route }) => route === recordingPage)
  if (!key || !isShown || lastRecording !== currentRecording.value) return false
  overviewSignal.value++
  logRecordingEvent('OVERVIEW_READY_SIGNAL', reason)
  return true
}

/**
 * The last step of every recording that was saved. A second call does nothing.
 *
 * @param reason "normal" when the overview has started the upload.
 */
export function completelyEnd(reason?: 'normal') {
  if (!recordingEnding.value) {
    logRecordingEvent('COMPLETELY_END_SKIP')
    return
  }
  recordingEnding.value = false
  logRecordingEvent('COMPLETELY_END_START', reason)
  clearRecordingDebugLog()
  hideLoading()
  if (reason !== 'normal') void uploadRecording('check')
  if (lastRecording === currentRecording.value) void leaveRecording()
}

async function leaveRecording() {
  await closeRecordingPage()
  if (!isRecordingUnderWay()) void explainStorage()
}

/** The upload queue takes the record as soon as it has everything. */
export async function uploadRecording(reason: UploadReason, recording = lastRecording) {
  const { recordId, soundIsWhole, newPictures } = recording
  await Promise.allSettled([soundIsWhole, ...newPictures])
  if (savingRecordIds.delete(recordId)) failWithoutSound(recordId)
  checkLocalUpload(reason)
}

/**
 * For whoever wants to record again: resolves when the last recording is on the phone, with its words.
 * The upload queue does the rest, and nobody waits for an overview.
 */
export async function endLastRecording() {
  hurryEnd()
  if (lastRecording.stage === 'over') completelyEnd()
  await until(() => !recordingEnding.value && !recordingCancelling.value)
}

/** Lets go of the recorder, the session and the connection. */
export function cleanupRecordEventListeners(recording = currentRecording.value) {
  logRecordingEvent('CLEANUP_START')
  stopReminderVibration()
  void stopRecordingSession('cleanup_record_event_listeners', recording)
  recording.sessionId = ''
  void releaseActiveVocabulary()
  if (recording.recorderManager) {
    recording.soundIsWhole = recording.recorderManager.cleanup()
    recording.recorderManager = null
  }
  isJsSessionReady.value = recordingInterrupted.value = false
  resetRecordingClock()
  stopKeepAlive()
  stopNetworkMonitor()
  releasePauseResumeGuard()
  clearPendingSourceSwitch()
  // The next recording may have a connection before that time is over.
  clearTrackedTimeout(disconnectTimer)
  if (recording.wsManager) disconnectTranscription('cleanup_record_event_listeners', recording)
  logRecordingEvent('CLEANUP_SUCCESS')
}

/**
 * Ends the current recording on the spot: the user throws it away or leaves before it has begun, or a
 * crash has left half of it. Another one that is still being saved goes on.
 */
export function cleanupRecording(reason: 'cancel_delete' | 'stale_recovery') {
  logRecordingEvent('CLEANUP_SESSION', reason)
  const recording = currentRecording.value
  currentRecording.value = newRecording()
  if (recording.stage === 'new' && recordingEnding.value) return
  recording.stage = 'over'
  startInProgress.value = recordingEnding.value = false
  cleanupRecordEventListeners(recording)
  clearTrackedTimers()
  bumpRecordingEpoch()
  setRecordingStatus('idle', `cleanup:${reason}`)
}
