import { watch } from 'vue'
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import type { RecordingSource } from '@/platform/plugins/ts-record'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { firstSettings } from '../accountConfig'
import { audioLanguages } from '../appStore'
import { userInfo } from '../userInfo'
import {
  defaultRecognitionLanguage,
  keepForLaterRecordings,
  loadRecordingAccountConfig,
  recordingAccountConfig,
  recordingFontSize,
  setRecordingFontSize,
  usualRecognitionLanguage,
} from './recordingConfig'
import { logRecordingEvent } from './recordingLog'
import { updateRecordingRecord } from './recordingRecord'
import {
  currentRecording,
  displayMode,
  recognitionLanguage,
  recorderManager,
  recordingEnding,
  recordingSource,
  recordingStatus,
  refreshInternalSourceAvailability,
  resendDurationOnConnect,
  syncRecordingSource,
  internalSourceAvailable,
  translationLanguage,
  wsManager,
} from './recordingState'
import { clearEarlyTranslations } from './recordingWebSocketMessage'
import { disconnectForReconnect, startLiveTranscription } from './recordingWebSocketRuntime'
import { clearTrackedTimeout, setTrackedTimeout } from './trackedTimers'

// What the user changes while the recording runs.

/** "" turns the translation off. */
export function setTranslationLanguage(code: string) {
  currentRecording.value.isTranslationChosen = true
  if (code !== translationLanguage.value) clearEarlyTranslations()
  translationLanguage.value = code
  if (!code) displayMode.value = 'bilingual'
  void updateRecordingRecord({ trans_lang: code })
  reconnectInLanguage('translation_language_switch', 'Trans_Language_Switch')
}

/** A default that the user has set follows. */
export function switchRecognitionLanguage(code: string) {
  const hasDefault = defaultRecognitionLanguage.value !== ''
  vibrateSync('light')
  currentRecording.value.isLanguageChosen = true
  recogniseIn(code)
  if (hasDefault) keepForLaterRecordings({ default_language: code })
  trackClick('切换识别语言', { page_model: 1316, language: code })
}

function recogniseIn(code: string) {
  recognitionLanguage.value = code
  void updateRecordingRecord({ lang: code })
  reconnectInLanguage('recognition_language_switch', 'Language_Switch')
}

// No recording waits until the phone knows the languages, and the one that the account has chosen.

watch(audioLanguages, () => {
  if (!recognitionLanguage.value) recogniseIn(usualRecognitionLanguage())
})

watch(firstSettings, () => {
  const { isLanguageChosen, isTranslationChosen, endedFor, ...before } = currentRecording.value
  // A recording that began with settings keeps them, whoever has signed in since. One that has ended
  // follows those of its own account alone.
  const beganWithout = Object.keys(recordingAccountConfig.value).length === 0
  const isFollowing = beganWithout && (endedFor ?? userInfo.user_id) === userInfo.user_id
  const fontSize = recordingFontSize.value
  loadRecordingAccountConfig(isFollowing)
  if (!isFollowing) return
  if (isLanguageChosen) recognitionLanguage.value = before.recognitionLanguage
  if (isTranslationChosen) {
    translationLanguage.value = before.translationLanguage
    displayMode.value = before.displayMode
  }
  if (fontSize !== 'default') setRecordingFontSize(fontSize)
  const [lang, trans_lang] = [recognitionLanguage.value, translationLanguage.value]
  if (lang === before.recognitionLanguage && trans_lang === before.translationLanguage) return
  void updateRecordingRecord({ lang, trans_lang })
  reconnectInLanguage('account_settings', 'Account_Settings')
})

function reconnectInLanguage(reason: string, event: string) {
  // Without a connection, the next one begins in that language. At the end, none follows.
  if (!wsManager.value || recordingEnding.value) return
  resendDurationOnConnect.value = true
  disconnectForReconnect(reason)
  startLiveTranscription()
  logRecordingEvent(event)
}

export function setDisplayMode(mode: typeof displayMode.value) {
  displayMode.value = mode
}

// The recorder tells later whether it could change its source.

const sourceSwitchPatience = 15000
let pendingSourceSwitch: RecordingSource | undefined
let sourceSwitchTimer = 0

/** Whether there was one. */
export function clearPendingSourceSwitch(): boolean {
  const wasPending = pendingSourceSwitch !== undefined
  pendingSourceSwitch = undefined
  clearTrackedTimeout(sourceSwitchTimer)
  return wasPending
}

/** Between the microphone and the sound of other apps. */
export function toggleRecordingSource() {
  const recorder = recorderManager.value
  if (!recorder) return
  refreshInternalSourceAvailability()
  const source = recordingSource.value === 'internal' ? 'mic' : 'internal'
  if (source === 'internal' && !internalSourceAvailable.value) {
    showAppToast({ title: translate('recording.source.unsupported') })
    return
  }
  const { value } = recordingStatus
  if (value !== 'recording' && value !== 'paused') {
    recorder.setRecordingSource(source)
    recordingSource.value = source
    return
  }
  logRecordingEvent('SOURCE_SWITCH_REQUEST', source)
  clearPendingSourceSwitch()
  pendingSourceSwitch = source
  sourceSwitchTimer = setTrackedTimeout(() => {
    clearPendingSourceSwitch()
    syncRecordingSource()
  }, sourceSwitchPatience)
  if (!recorder.switchRecordingSource(source)) {
    logRecordingEvent('SOURCE_SWITCH_REJECTED', source)
    giveUpSourceSwitch()
  }
}

/** False when no switch was under way. */
export function giveUpSourceSwitch(): boolean {
  if (!clearPendingSourceSwitch()) return false
  syncRecordingSource()
  showAppToast({ title: translate('recording.source.unavailable') })
  return true
}
