import { logFor } from '@/platform/log'
import { isTopPage } from '@/platform/pages/pages'
import { KeepAlive } from '@/platform/plugins/ts-keepAlive'
import { RecordManager } from '@/platform/plugins/ts-record'
import { readStorage, removeStorage } from '@/platform/storage'
import { closeOpenRecordings } from '../localRecords/openRecordings'
import { cleanupRecording } from './recordingEnd'
import { logRecordingEvent } from './recordingLog'
import { recordingPage } from './recordingPage'
import {
  isJsSessionReady,
  recordId,
  recordingEnding,
  recordingStatus,
  recordTime,
  startInProgress,
} from './recordingState'

const { log } = logFor('store/recording/recordingRecovery')

// Written by the app's error handler.
const crashTimeKey = 'app:last_crash_ts'
const abnormalExitKey = 'app:recording_abnormal_exit'

/** In ms. */
const recent = 60_000

/** Sees and stops the one service of the phone, also when the engine has forgotten its own. */
const recoveryKeepAlive = new KeepAlive()

interface StaleRecoveryDecision {
  shouldRecover: boolean
  reason: string
}

/**
 * Ends a recording that is only half alive, after a crash or a kill, and saves what it has. Leaves
 * one alone that runs, starts or is being saved.
 *
 * @param source only for the log.
 */
export function recoverStaleRecording(source: string) {
  const { shouldRecover, reason } = decideStaleRecovery(source)
  const killedPath = RecordManager.getKilledRecordingPath()
  if (shouldRecover) {
    log('STALE_RECOVERY', source, reason)
    logRecordingEvent('STALE_RECOVERY_FORCE_STOP', `source=${source}, reason=${reason}`)
    forgetRecording()
  }
  // Nothing can record yet when the app starts, whatever the marks of the last start say.
  if (shouldRecover || source === 'app_onLaunch') void closeOpenRecordings(killedPath)
  const isSettled = ['healthy_session_skip', 'abnormal_mark_only_clear'].includes(reason)
  if (shouldRecover || isSettled) clearCrashMarkers()
}

function forgetRecording() {
  RecordManager.forceStopNativeRecordingSession()
  recoveryKeepAlive.stop()
  cleanupRecording('stale_recovery')
}

export function decideStaleRecovery(source: string): StaleRecoveryDecision {
  const status = recordingStatus.value
  const isReady = isJsSessionReady.value
  const isShown = status !== 'idle'
  const isNative = RecordManager.isNativeRecordingActive()
  const isPersisted = RecordManager.isPersistedRecordingSessionActive()
  const isKeptAlive = recoveryKeepAlive.isActive()
  const hasCrashed = Date.now() - Number(readStorage(crashTimeKey)) < recent
  const mark = String(readStorage(abnormalExitKey))
  const isEnding = recordingEnding.value

  const signals = { isShown, isNative, isPersisted, isKeptAlive, hasCrashed, mark, isEnding }
  if (Object.values(signals).some(Boolean)) {
    const facts = {
      source,
      isReady,
      ...signals,
      status,
      time: recordTime.value,
      id: recordId.value,
    }
    logRecordingEvent('STALE_RECOVERY_CHECK', JSON.stringify(facts))
  }

  const recover = (reason: string) => ({ shouldRecover: true, reason })
  const skip = (reason: string) => ({ shouldRecover: false, reason })

  if (isEnding || status === 'stopped') return skip('session_ending_skip')
  if (startInProgress.value) return skip('session_starting_skip')
  if (isReady && isNative && isShown) return skip('healthy_session_skip')
  if (isReady && !isNative && !isShown) return recover('stale_js_session_after_silent_stop')
  if (mark) {
    const isAnyLeft = isNative || isShown || isReady || isPersisted || isKeptAlive
    return isAnyLeft ? recover(`abnormal_js:${mark}`) : skip('abnormal_mark_only_clear')
  }
  if (isShown && !isNative) return recover('frontend_active_native_stopped')
  if (isNative && !isReady) {
    // The page itself begins anew.
    if (isTopPage(recordingPage)) return skip('recording_page_native_bootstrap_skip')
    return recover('native_active_js_not_ready')
  }
  if (isPersisted && !isReady) return recover('persisted_active_js_not_ready')
  if (isKeptAlive && !isReady) return recover('keepalive_active_js_not_ready')
  const isAnyActive = isNative || isPersisted || isKeptAlive || isShown
  return hasCrashed && isAnyActive
    ? recover('recent_crash_with_stale_state')
    : skip('no_stale_signal')
}

function clearCrashMarkers() {
  removeStorage(crashTimeKey)
  removeStorage(abnormalExitKey)
  RecordManager.clearRecordingAbnormalExit()
}
