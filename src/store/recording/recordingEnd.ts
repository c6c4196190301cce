import { watch } from 'vue'
import { translate } from '@/common/i18n'
import { countOrZero } from '@/common/json'
import { showAppToast } from '@/common/toast'
import { logFor } from '@/platform/log'
import { closePages, openPages } from '@/platform/pages/pages'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { sleep } from '@/platform/sleep'
import { readStorage, writeStorage } from '@/platform/storage'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { checkLocalUpload } from '../listStore'
import { resetRecordingImages, uploadRecordingImages } from './recordingAttach'
import { followRecordedSound, resetRecordingClock } from './recordingClock'
import { stopReminderVibration } from './recordingConfig'
import { clearPendingSourceSwitch } from './recordingControls'
import { releaseActiveVocabulary } from './recordingHotWords'
import { stopKeepAlive } from './recordingKeepAlive'
import { recordingPage } from './recordingNative'
import { stopNetworkMonitor } from './recordingReconnect'
import { storeRecordedSound, updateRecordingRecord } from './recordingRecord'
import { recordingWorkspace, stopRecordingSession } from './recordingSession'
import {
  bumpRecordingEpoch,
  clearRecordingDebugLog,
  clearTrackedTimeout,
  clearTrackedTimers,
  isCurrentEpoch,
  isJsSessionReady,
  liveSentences,
  logRecordingEvent,
  maxRecordingMinutes,
  overviewOssKey,
  overviewSignal,
  recorderManager,
  recordId,
  recordingCancelling,
  recordingEnding,
  recordingEpoch,
  recordingInterrupted,
  recordingStatus,
  recordName,
  recordTime,
  releasePauseResumeGuard,
  sessionId,
  setRecordingStatus,
  setRecordTime,
  setTrackedTimeout,
  startInProgress,
  transcriptFilePath,
  wsManager,
} from './recordingState'
import { finishTranscript, resetTranscriptFileState } from './recordingTranscription'
import { resetLiveTranscript } from './recordingWebSocketMessage'
import { disconnectTranscription } from './recordingWebSocketRuntime'

const { error } = logFor('store/recording/recordingEnd')

/** In ms. A recorder that hasn't said "stop" by then never will. */
const stopPatience = 5000
/** The last words are still on their way. */
const lastWordsPatience = 2300

watch(recordTime, (seconds) => {
  const isTooLong = seconds >= maxRecordingMinutes() * 60
  if (!isTooLong || recordingStatus.value !== 'recording') return
  showAppToast({ title: translate('limit.recordLimit.maxRecordingTime') })
  stopRecordingNow()
})

/** The recorder stops, says so, and `endRecording` saves what it has. */
export function stopRecordingNow() {
  const recorder = recorderManager.value
  if (recordingStatus.value === 'idle' && !recorder?.isRecording()) return
  clearPendingSourceSwitch()
  stopReminderVibration()
  resetRecordingClock()
  stopKeepAlive()
  const epoch = recordingEpoch.value
  setTimeout(() => {
    if (isCurrentEpoch(epoch) && isJsSessionReady.value) void endRecording()
  }, stopPatience)
  try {
    recorder?.stopRecording()
  } catch (failure) {
    error('停止录音失败:', failure)
    void endRecording()
  }
}

/** Runs once for a recording, however it ended. First the sound, then all that needs the network. */
export async function endRecording() {
  if (!isJsSessionReady.value) hideLoading()
  if (!isJsSessionReady.value || recordingEnding.value) return
  if (recordingCancelling.value) {
    cancelRecording()
    return
  }
  const epoch = recordingEpoch.value
  recordingEnding.value = true
  endingPageId = findRecordingPage()?.id
  followRecordedSound()
  await storeRecordedSound()
  if (abortStaleEnd(epoch)) return

  setRecordingStatus('stopped', 'end:stopping')
  showLoading({ title: translate('store.record.saving'), mask: false })
  vibrateSync('medium')
  resetRecordingClock()
  stopKeepAlive()
  void releaseActiveVocabulary()
  void stopRecordingSession('recording_finish')
  sessionId.value = ''
  countRecording()
  disconnectLater('recording_finish', lastWordsPatience)

  try {
    await sleep(120)
    if (abortStaleEnd(epoch)) return
    await finishTranscript()
    if (abortStaleEnd(epoch)) return
    await finishPictures()
  } catch (failure) {
    // The upload queue sends what is missing.
    error('录音结束处理失败:', failure)
    logRecordingEvent('RECORDING_ERROR', String(failure))
  }
  if (abortStaleEnd(epoch)) return

  cleanupRecordEventListeners()
  setRecordingStatus('idle', 'end:success')
  hideLoading()
  if (!signalOverviewReady(overviewOssKey.value, 'recording_end_success')) void completelyEnd()
}

/** The user throws the recording away: nothing of it is saved. */
function cancelRecording() {
  vibrateSync('medium')
  void releaseActiveVocabulary()
  void stopRecordingSession('recording_cancel')
  sessionId.value = ''
  setRecordingStatus('idle', 'end:cancel')
  disconnectLater('recording_cancel', 100)
}

let disconnectTimer = 0

function disconnectLater(reason: string, delay: number) {
  disconnectTimer = setTrackedTimeout(() => disconnectTranscription(reason), delay)
}

async function finishPictures() {
  const { token, server } = recordingWorkspace()
  await updateRecordingRecord({
    attach: await uploadRecordingImages(recordId.value, token, server),
  })
}

function countRecording() {
  const key = 'recording:complete_count_v1'
  const count = countOrZero(Number(readStorage(key))) + 1
  writeStorage(key, count)
  logRecordingEvent('RECORDING_COMPLETE_COUNT', `${count}`)
}

/** True when another recording, a cancel or a recovery has come in between. */
export function abortStaleEnd(epoch: number): boolean {
  if (isCurrentEpoch(epoch)) return false
  hideLoading()
  const isPending = recordingEnding.value
  if (isPending && !signalOverviewReady(overviewOssKey.value, 'stale_end_handler')) {
    void completelyEnd()
  }
  return true
}

/** The recording page opens the overview on this, and ends the recording with it. */
export function signalOverviewReady(key: string, reason: string): boolean {
  if (!key || !findRecordingPage()) return false
  overviewOssKey.value = key
  overviewSignal.value++
  logRecordingEvent('OVERVIEW_READY_SIGNAL', reason)
  return true
}

/** The page that goes with its recording. One that was opened since then waits to begin the next. */
let endingPageId: number | undefined

function findRecordingPage() {
  return openPages().findLast(({ route }) => route === recordingPage)
}

/** Resolves when the recorder has written its file to the end: a busy disk may take its time. */
let soundIsWhole = Promise.resolve()

let completelyEndBusy = false

/**
 * The last step of every recording that was saved. A second call does nothing.
 *
 * @param reason "normal" when the overview has started the upload.
 */
export async function completelyEnd(reason?: 'normal') {
  if (!recordingEnding.value || completelyEndBusy) {
    logRecordingEvent('COMPLETELY_END_SKIP')
    return
  }
  completelyEndBusy = true
  logRecordingEvent('COMPLETELY_END_START', reason)
  clearRecordingDebugLog()
  hideLoading()
  if (reason !== 'normal') void soundIsWhole.then(() => checkLocalUpload('check'))
  // The overview shows on whatever recording page there is by then.
  if (overviewOssKey.value) endingPageId = findRecordingPage()?.id
  overviewOssKey.value = ''
  // A page that shows while nothing is recorded begins a recording: it has to go first.
  await leaveRecordingPage()
  completelyEndBusy = recordingEnding.value = false
}

/** What the user has opened above it stays: the page goes as soon as it is on top. */
function leaveRecordingPage() {
  return new Promise<void>((resolve) => {
    const stop = watch(openPages, () => void leave())
    async function leave() {
      const isOpen = openPages().some(({ id }) => id === endingPageId)
      if (isOpen && openPages().at(-1)?.id !== endingPageId) return
      stop()
      if (isOpen) await closePages()
      resolve()
    }
    void leave()
  })
}

/** Lets go of the recorder, the session and the connection. The record keeps what it has. */
export function cleanupRecordEventListeners() {
  logRecordingEvent('CLEANUP_START')
  stopReminderVibration()
  void stopRecordingSession('cleanup_record_event_listeners')
  sessionId.value = ''
  void releaseActiveVocabulary()
  if (recorderManager.value) soundIsWhole = recorderManager.value.cleanup()
  recorderManager.value = null
  isJsSessionReady.value = recordingInterrupted.value = false
  resetRecordingClock()
  stopKeepAlive()
  stopNetworkMonitor()
  releasePauseResumeGuard()
  clearPendingSourceSwitch()
  // The next recording may have a connection before that time is over.
  clearTrackedTimeout(disconnectTimer)
  if (wsManager.value) disconnectTranscription('cleanup_record_event_listeners')
  transcriptFilePath.value = ''
  resetTranscriptFileState()
  resetLiveTranscript()
  liveSentences.value = []
  resetRecordingImages()
  logRecordingEvent('CLEANUP_SUCCESS')
}

/** Ends a recording on the spot: the user throws it away, or a crash has left half of it. */
export function cleanupRecording(reason: 'cancel_delete' | 'stale_recovery') {
  logRecordingEvent('CLEANUP_SESSION', reason)
  startInProgress.value = false
  cleanupRecordEventListeners()
  clearTrackedTimers()
  bumpRecordingEpoch()
  setRecordingStatus('idle', `cleanup:${reason}`)
  setRecordTime(0)
  if (reason !== 'cancel_delete') return
  recordId.value = 0
  recordName.value = ''
  recordingEnding.value = false
}
