import { watch } from 'vue'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { logRecordingEvent } from './recordingLog'
import { updateRecordingRecord } from './recordingRecord'
import {
  acquireRecordingSession,
  isTeamRecording,
  startLeaseHeartbeat,
  stopRecordingSession,
} from './recordingSession'
import {
  currentRecording,
  isSocketUp,
  recordingEnding,
  recordingStatus,
  recordTime,
  sessionId,
  wsManager,
} from './recordingState'
import {
  disconnectForReconnect,
  resumeAudioStream,
  startLiveTranscription,
} from './recordingWebSocketRuntime'
import { clearTrackedInterval, setTrackedInterval, setTrackedTimeout } from './trackedTimers'

// The words of a recording come back after whatever took the connection away. The sound never waits
// for them.

function isUnderWay() {
  const { value } = recordingStatus
  return !recordingEnding.value && (value === 'recording' || value === 'paused')
}

let sessionRecoveryBusy = false

/** A recording that began without the network gets its session first. */
export async function recoverSessionAndConnect(reason: string) {
  if (sessionId.value) {
    startLiveTranscription()
    return
  }
  if (sessionRecoveryBusy || !isUnderWay()) {
    logRecordingEvent('RECORDING_SESSION_RECOVERY_SKIP', reason)
    return
  }
  sessionRecoveryBusy = true
  logRecordingEvent('RECORDING_SESSION_RECOVERY_CREATE', reason)
  const recording = currentRecording.value
  const isAllowed = await acquireRecordingSession()
  sessionRecoveryBusy = false

  if (!isAllowed || !recording.sessionId) {
    logRecordingEvent('RECORDING_SESSION_RECOVERY_FAIL', reason)
  } else if (!isUnderWay() || recording !== currentRecording.value) {
    logRecordingEvent('RECORDING_SESSION_RECOVERY_STALE', reason)
    void stopRecordingSession('live_recovery_stale', recording)
    recording.sessionId = ''
  } else {
    void updateRecordingRecord({ recording_session_id: recording.sessionId })
    startLeaseHeartbeat()
    recording.resendDurationOnConnect = true
    logRecordingEvent('RECORDING_SESSION_RECOVERY_OK', reason)
    startLiveTranscription()
  }
}

// The network

const networkCheckPeriod = 3000
let networkMonitorTimer = 0

export function startNetworkMonitor() {
  if (networkMonitorTimer) return
  let wasConnected = isConnected()
  logRecordingEvent('NETWORK_MONITOR_START', `connected=${wasConnected}`)
  networkMonitorTimer = setTrackedInterval(() => {
    const isNowConnected = isConnected()
    if (isNowConnected === wasConnected) return
    wasConnected = isNowConnected
    logRecordingEvent(isNowConnected ? 'NETWORK_RECOVERED' : 'NETWORK_DISCONNECTED')
    if (!isNowConnected || recordingStatus.value !== 'recording' || isSocketUp()) return
    logRecordingEvent('WEBSOCKET_AUTO_RECONNECT')
    setTrackedTimeout(() => void recoverSessionAndConnect('network_recovered'), 1000)
  }, networkCheckPeriod)
}

export function stopNetworkMonitor() {
  clearTrackedInterval(networkMonitorTimer)
  networkMonitorTimer = 0
}

// Interruptions: a connection that has slept with the phone may only seem to be open.

const refreshWindow = 30000
const maxRefreshes = 5
const refreshPause = 3000
let windowStart = 0
let resumptions = 0
let lastRefresh = -Infinity

/** A headset with a loose contact doesn't make an open connection flap along. */
export function refreshAfterInterruption() {
  const now = performance.now()
  if (now - windowStart > refreshWindow) {
    windowStart = now
    resumptions = 0
  }
  resumptions++
  if (resumptions > maxRefreshes) {
    logRecordingEvent('ROUTE_CHANGE_OSCILLATION', `${resumptions}`)
  } else if (now - lastRefresh < refreshPause) {
    logRecordingEvent('ROUTE_CHANGE_DEBOUNCE')
  } else {
    lastRefresh = now
    logRecordingEvent('WEBSOCKET_REFRESH_AFTER_INTERRUPTION')
    if (wsManager.value) disconnectForReconnect('interruption_recovery_refresh')
  }
  // Also one that was lost meanwhile.
  void recoverSessionAndConnect('interruption_recovery')
}

// The watchdog: a personal recording asks again as long as it runs. A team decides by itself who
// records where.

const reconnectPause = 8000
let lastManualReconnect = -Infinity

watch(recordTime, () => {
  if (!isTeamRecording()) manualReconnect()
})

/** Does nothing while the connection is open or was opened a moment ago. */
export function manualReconnect() {
  const isDown = recordingStatus.value === 'recording' && recordTime.value > 1 && !isSocketUp()
  if (!isDown || performance.now() - lastManualReconnect < reconnectPause) return
  lastManualReconnect = performance.now()
  if (!sessionId.value) {
    logRecordingEvent('WEBSOCKET_RECONNECT_PREPARE_SESSION')
    void recoverSessionAndConnect('manual_reconnect_empty_session')
    return
  }
  resumeAudioStream()
  logRecordingEvent('WEBSOCKET_RECONNECT')
  if (wsManager.value) disconnectForReconnect('manual_reconnect_teardown')
  startLiveTranscription()
}

/** For a recording that begins. */
export function resetReconnects() {
  lastManualReconnect = -Infinity
}
