/*
 * Starts a recording in two steps. prepareRecording puts a new Recording object with its settings
 * on the screens, and initRecording later takes that object, awaits the end of the last one and
 * begins the sound. Both steps share the module's `prepared`, which holds the object until one
 * start has claimed it. After each longer wait the start checks that it is still the latest, by
 * object identity at first and by epoch once it has bumped that. The recorder is created and its
 * listeners are set up before the native start.
 */
import { openLogin } from '@/common/account/loginHost'
import { translate } from '@/common/i18n'
import { AudioPermission } from '@/common/permissions/permissions'
import { showAppToast } from '@/common/toast'
import { logFor } from '@/platform/log'
import { RecordManager } from '@/platform/plugins/ts-record'
import { systemInfo } from '@/platform/system'
import { accountConfigCacheStatus } from '../accountConfig'
import { hasLoginEnded } from '../userStore'
import { handleStartFailure, startNativeRecorder } from './nativeRecorder'
import { setupRecordEventListeners } from './recorderCallbacks'
import { startRecordingClock } from './recordingClock'
import { applyAccountConfigToRecording, loadRecordingAccountConfig } from './recordingConfig'
import { cleanupRecordEventListeners, endLastRecording } from './recordingEnd'
import { prepareDefaultHotWord, trackRecordingPrepareDuration } from './recordingHotWords'
import { startKeepAlive } from './recordingKeepAlive'
import { clearRecordingDebugLog, logRecordingEvent } from './recordingLog'
import { leaveAfterRefusal } from './recordingPage'
import { resetReconnects } from './recordingReconnect'
import { acquireRecordingSession, resetRecordingSession } from './recordingSession'
import {
  bumpRecordingEpoch,
  currentRecording,
  displayMode,
  isCurrentEpoch,
  isJsSessionReady,
  newRecording,
  recognitionLanguage,
  recorderManager,
  recordingEnding,
  recordingSource,
  recordingStatus,
  refreshInternalSourceAvailability,
  setRecordingStatus,
  startInProgress,
  syncRecordingSource,
  translationLanguage,
  type Recording,
} from './recordingState'
import { resetTranscriptionRuntime } from './recordingWebSocketRuntime'
import { setTrackedTimeout } from './trackedTimers'

const { error } = logFor('store/recording/recordingStart')

/** In ms. A start that takes longer doesn't keep the user from trying again. */
const longestStart = 10000

/** Nobody has begun it yet. */
let prepared: Recording | undefined

/** Makes room for a recording: what the user does from now on no longer concerns the last one. */
export function prepareRecording() {
  if (!recordingEnding.value) cleanupRecordEventListeners()
  prepared = currentRecording.value = newRecording()
  recordingSource.value = 'mic'
  // Has to come after the new object is current: the language refs that are read there lead into
  // currentRecording.
  takeSettings()
}

/**
 * Begins a recording, unless one runs. Needs the permission for the microphone. Never rejects: the
 * user is told what went wrong.
 */
export async function initRecording() {
  // The order counts: takeUpRunning may change the status and start the clock, which must not
  // happen while another start is under way.
  if (startInProgress.value || takeUpRunning()) {
    logRecordingEvent('INIT_SKIP', `status=${recordingStatus.value}`)
    return
  }
  // A recording prepared beforehand is used as it is. Once a start has claimed it, `prepared` is
  // undefined, so the next start makes a new one here.
  if (prepared !== currentRecording.value) prepareRecording()
  const recording = currentRecording.value
  await endLastRecording()
  // Two calls may wait above at the same time, as startInProgress is not set yet. The first to go
  // on clears `prepared`, and the second then finds undefined and stops. A new prepareRecording in
  // the meantime stops both.
  if (recording !== currentRecording.value || prepared !== recording) {
    logRecordingEvent('INIT_SKIP', '已取消')
    return
  }
  prepared = undefined
  const startedAt = Date.now()
  const epoch = bumpRecordingEpoch()
  startInProgress.value = true
  // A start that succeeds doesn't lower the flag in this function; the timer does so after 10 s at
  // the latest, if no newer start has come.
  const lock = setTimeout(release, longestStart)
  function release() {
    // The timer of an old start must not unlock a newer one: when the timer of epoch 4 fires
    // during epoch 5, nothing happens.
    if (isCurrentEpoch(epoch)) startInProgress.value = false
  }

  if (new AudioPermission().checkPermission() !== 'granted') {
    showAppToast({ title: translate('store.record.permissionDenied') })
    clearTimeout(lock)
    release()
    return
  }
  try {
    resetEngine()
    if (!(await acquireRecordingSession(true))) {
      // A start that is out of date leaves without a word: the lock and the messages to the user
      // belong to the newer one.
      if (!isCurrentEpoch(epoch)) return
      logRecordingEvent('INIT_ABORT', '录音会话不可用')
      release()
      void explainRefusal()
      return
    }
    if (!isCurrentEpoch(epoch)) return
    prepareDefaultHotWord()
    // Sets up the listeners too, so they are in place before the native recorder starts.
    createRecorder()
    startNativeRecorder('init')
    void startKeepAlive()
    void trackRecordingPrepareDuration(startedAt)
    setTrackedTimeout(verifyStart, 500)
  } catch (failure) {
    error('录音初始化失败:', failure)
    logRecordingEvent('INIT_FAILED', String(failure))
    // The failure of an outdated start is logged, but must not disturb the recording that has
    // taken its place.
    if (isCurrentEpoch(epoch)) void handleStartFailure('store.record.recordStartFailed')
  }
}

/** Who was signed out elsewhere would be refused again and again. */
async function explainRefusal() {
  await leaveAfterRefusal()
  if (await hasLoginEnded()) openLogin('/pages/index/index')
}

/** True when there is a recording already: it goes on, whatever the status says. */
function takeUpRunning(): boolean {
  // A recording that is being saved can't be taken up again, even if the recorder once said
  // "start".
  if (!isJsSessionReady.value || recordingEnding.value) return false
  if (recordingStatus.value !== 'idle') return true
  // The status says idle although the session is ready, so the recorder itself decides.
  if (!recorderManager.value?.isRecording()) return false
  setRecordingStatus('recording', 'init:nativeStillRecording')
  startRecordingClock()
  return true
}

/** What all recordings share begins anew. */
function resetEngine() {
  resetRecordingSession()
  resetTranscriptionRuntime()
  resetReconnects()
  clearRecordingDebugLog()
  // Each other status may go to idle, so this gives no warning; when it is idle already, the
  // history gets no entry.
  setRecordingStatus('idle', 'init:reset')
}

function takeSettings() {
  loadRecordingAccountConfig()
  logRecordingEvent('RECORDING_CONFIG_CACHE_READ', accountConfigCacheStatus.value)
  applyAccountConfigToRecording()
  const languages = [recognitionLanguage, translationLanguage, displayMode].map(
    ({ value }) => value,
  )
  // In the order recognition, translation, display: "en, , bilingual" means that nothing is
  // translated.
  logRecordingEvent('RECORDING_CONFIG_APPLIED', languages.join(', '))
}

function createRecorder() {
  const isAndroid = systemInfo().platform === 'android'
  const recorder = new RecordManager(isAndroid ? 'standard' : 'medium')
  // Must be set before the helpers below, which read recorderManager: without it the internal
  // source would count as unavailable, and no source would be read back.
  recorderManager.value = recorder
  refreshInternalSourceAvailability()
  recorder.setRecordingSource(recordingSource.value)
  // Reads the source back, so that the screens show what the recorder reports and not what was
  // asked for.
  syncRecordingSource()
  setupRecordEventListeners()
}

/** For the developers' log: a recorder that fails says so by itself. */
function verifyStart() {
  // Without a recorder, the check counts as failed.
  const isRecording = recorderManager.value?.isRecording() ?? false
  logRecordingEvent(isRecording ? 'RECORDING_VERIFY' : 'RECORDING_VERIFY_FAILED')
}
