import { hostFor } from '@/common/hosts'
import { WebSocketManager } from '@/common/socket/webSocketManager'
import { storedText } from '@/common/storedText'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { systemInfo } from '@/platform/system'
import { storedLocale } from '@/platform/systemTexts'
import { logRecordingEvent } from './recordingLog'
import { isTeamRecording, recordingToken, sendLeaseHeartbeat } from './recordingSession'
import {
  currentRecording,
  hotWordsText,
  isSocketUp,
  recognitionLanguage,
  recorderManager,
  recordingStatus,
  sessionId,
  translationLanguage,
  vocabularyId,
} from './recordingState'
import {
  endSentenceInProgress,
  handleTranscriptionMessage,
  parseTranscriptionMessage,
  soundPosition,
} from './recordingWebSocketMessage'
import { clearTrackedTimeout, setTrackedTimeout } from './trackedTimers'

// The connection of a running recording to the speech recognition: when it opens, and when it opens
// again. Only the sound of a running recording is worth a connection; the recorder sends it by itself.

const maxOfflineRetries = 3
const offlineRetryDelay = 2000
const firstRetryDelay = 2000
const longestRetryDelay = 15000
const sendCooldown = 5000

/** The one attempt that is still to come. */
let retryTimer = 0
/** Since the last connection that opened. */
let retries = 0
let offlineRetries = 0
/** Until then the sound waits: a connection has just failed. By a clock that never jumps. */
let cooldownEnd = 0

/** For a recording that begins. */
export function resetTranscriptionRuntime() {
  cancelRetry()
  retries = 0
  offlineRetries = 0
  cooldownEnd = 0
}

export function buildTranscriptionUrl(duration: number): string {
  const hotWords = vocabularyId.value && {
    vocabulary_id: vocabularyId.value,
    byteplus_hotwords: hotWordsText.value,
  }
  const query = {
    session_id: sessionId.value,
    duration: `${duration}`,
    language: storedLocale() ?? 'zh-TW',
    recognition_language: recognitionLanguage.value,
    version: systemInfo().appVersion,
    audio_save_enabled: `${storedText('audioSaveEnabled') === '1'}`,
    provider: storedText('provider'),
    ...(translationLanguage.value && { target_lang: translationLanguage.value }),
    ...hotWords,
  }
  const fields = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
  return `${hostFor('asr')}/ws/asr/recording?${fields.join('&')}`
}

/** Opens the connection, unless it is open already or the recording has no right to it. */
export function startLiveTranscription() {
  if (!mayConnect() || isSocketUp()) return
  if (!isConnected()) {
    logRecordingEvent('WEBSOCKET_INIT_SKIP', '无网络')
    retryOffline()
    return
  }
  offlineRetries = 0
  if (!sessionId.value) {
    logRecordingEvent('WEBSOCKET_INIT_SKIP', '无会话')
    return
  }
  const recording = currentRecording.value
  disconnectForReconnect('initWebSocket_replace_existing')
  const url = buildTranscriptionUrl(soundPosition())
  logRecordingEvent('WEBSOCKET_INIT', url)
  const manager = new WebSocketManager(
    {
      url,
      authorize: recordingToken,
      heartbeatInterval: 10000,
      pongTimeoutMs: 12000,
      enableHeartbeat: true,
    },
    {
      onOpen() {
        logRecordingEvent('WEBSOCKET_OPEN')
        retries = 0
        cooldownEnd = 0
        recording.recorderManager?.useNativeSocketAudioStream()
        applyAudioStreamGate()
      },
      onMessage(text) {
        const message = parseTranscriptionMessage(text)
        if (message) handleTranscriptionMessage(message, reply, recording)
        else logRecordingEvent('WEBSOCKET_PARSE_ERROR', text)
      },
      onError(failure) {
        const text = JSON.stringify(failure)
        logRecordingEvent('WEBSOCKET_ERROR', text)
        if (/queue memory|16 MiB/.test(text)) startSendCooldown('WEBSOCKET_QUEUE_OVERFLOW')
        // The team's token may have ended, or its user may have left: the answer renews it, or tells.
        if (isTeamRecording()) void sendLeaseHeartbeat()
        retryLater()
      },
      onClose({ code, reason }) {
        logRecordingEvent('WEBSOCKET_CLOSE', `code=${code}, reason=${reason}`)
        startSendCooldown('WEBSOCKET_CLOSE')
        retryLater()
      },
      onPongTimeout() {
        logRecordingEvent('WEBSOCKET_PONG_TIMEOUT')
        retryLater()
      },
    },
  )
  const reply = (text: string) => sendTranscriptionMessage(text, recording)
  recording.wsManager = manager
  manager.connect()
}

/** False once a team gave the recording's place to another device, or the user went elsewhere. */
function mayConnect() {
  try {
    recordingToken()
    return true
  } catch {
    pauseAudioStream()
    return false
  }
}

function retryOffline() {
  if (recordingStatus.value !== 'recording') return
  if (offlineRetries >= maxOfflineRetries) {
    logRecordingEvent('WEBSOCKET_INIT_RETRY_SKIP', '等待网络恢复')
    return
  }
  offlineRetries++
  retryAfter(offlineRetryDelay)
}

/** Waits longer each time. */
function retryLater() {
  if (recordingStatus.value !== 'recording') return
  retryAfter(Math.min(firstRetryDelay * 2 ** retries, longestRetryDelay), () => retries++)
}

function retryAfter(delay: number, count = () => {}) {
  cancelRetry()
  retryTimer = setTrackedTimeout(() => {
    if (recordingStatus.value !== 'recording' || isSocketUp()) return
    logRecordingEvent('WEBSOCKET_RETRY', `${delay} ms`)
    count()
    startLiveTranscription()
  }, delay)
}

function cancelRetry() {
  clearTrackedTimeout(retryTimer)
  retryTimer = 0
}

/** What is said before or after the recording, or without a connection, reaches nobody. */
export function sendTranscriptionMessage(text: string, recording = currentRecording.value) {
  const manager = recording.wsManager
  if (recordingStatus.value !== 'idle' && text && manager?.isConnected()) manager.sendMessage(text)
}

/** Closes the connection because another one follows, which knows nothing of the words before. */
export function disconnectForReconnect(reason: string) {
  endSentenceInProgress()
  if (currentRecording.value.wsManager) disconnectTranscription(reason)
}

export function disconnectTranscription(reason: string, recording = currentRecording.value) {
  const manager = recording.wsManager
  logRecordingEvent('WEBSOCKET_DISCONNECT_REQUEST', manager ? reason : `${reason}: 无连接`)
  cancelRetry()
  if (!manager) return
  if (manager.isConnected()) manager.sendJSON({ type: 'disconnect' })
  recording.wsManager = null
  manager.disconnect()
}

// The sound: what the recorder may not send yet, it keeps for later.

export function applyAudioStreamGate() {
  if (maySendSound()) resumeAudioStream()
  else pauseAudioStream()
}

export function resumeAudioStream() {
  if (maySendSound()) recorderManager.value?.resumeNativeSocketAudioStream()
}

function maySendSound() {
  return recordingStatus.value === 'recording' && performance.now() >= cooldownEnd
}

function pauseAudioStream() {
  recorderManager.value?.pauseNativeSocketAudioStream(true)
}

function startSendCooldown(reason: string) {
  logRecordingEvent('AUDIO_SEND_PAUSE', reason)
  cooldownEnd = performance.now() + sendCooldown
  pauseAudioStream()
  setTrackedTimeout(resumeAudioStream, sendCooldown)
}
