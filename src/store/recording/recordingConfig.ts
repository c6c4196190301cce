import { ref, shallowRef } from 'vue'
import { runtimeEnv } from '@/common/hosts'
import { jsonBool, jsonString } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import { storedText } from '@/common/storedText'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { readStorage, writeStorage } from '@/platform/storage'
import { storedLocale } from '@/platform/systemTexts'
import { changeAccountConfig, readAccountConfigCache, type AccountConfig } from '../accountConfig'
import { audioLanguages } from '../appStore'
import {
  displayMode,
  recognitionLanguage,
  recordingStatus,
  translationLanguage,
} from './recordingState'
import { clearTrackedInterval, setTrackedInterval } from './trackedTimers'

export const fontSizes = ['default', 'medium', 'large'] as const
export type RecordingFontSize = (typeof fontSizes)[number]

const fontSizeKey = 'recording:font_size'
const reminderKey = 'recordingReminderEnabled'

/** How the account records, whole as the service sent it. */
export const recordingAccountConfig = shallowRef<AccountConfig>({})

/** "" when a recording begins in the language of the app. */
export const defaultRecognitionLanguage = ref('')
export const autoTranslateEnabled = ref(false)
export const defaultTranslationLanguage = ref('')
/** The phone vibrates now and then while it records. */
export const reminderEnabled = ref(false)
/** A first overview follows the recording. */
export const overviewEnabled = ref(true)
export const recordingFontSize = ref(validFontSize(storedText(fontSizeKey)))

/** Reads what the phone knows of the settings: no recording waits for the network. */
export function loadRecordingAccountConfig(isApplied = false) {
  recordingAccountConfig.value = readAccountConfigCache()
  readAccountConfigSettings()
  if (isApplied) applyAccountConfigToRecording()
}

function readAccountConfigSettings() {
  defaultRecognitionLanguage.value = normaliseRecognitionLanguage(configString('default_language'))
  autoTranslateEnabled.value = configBool('auto_translate_enabled')
  defaultTranslationLanguage.value = configString('translation_language')
  reminderEnabled.value = configBool('recording_reminder_enabled')
  overviewEnabled.value = configBool('generate_overview_enabled', true)
}

/** What the next recording starts with. */
export function applyAccountConfigToRecording() {
  readAccountConfigSettings()
  recognitionLanguage.value = usualRecognitionLanguage()
  translationLanguage.value = autoTranslateEnabled.value ? defaultTranslationLanguage.value : ''
  if (!translationLanguage.value) displayMode.value = 'bilingual'
  setReminderEnabled(reminderEnabled.value)
  setRecordingFontSize(validFontSize(configString('font_size')))
}

/** A text of the settings; an empty one counts as missing. */
export function configString(key: string, fallback = ''): string {
  return jsonString(recordingAccountConfig.value, key) || fallback
}

function configBool(key: string, fallback = false): boolean {
  return jsonBool(recordingAccountConfig.value, key) ?? fallback
}

/** Changes some of the settings; the others stay as the service has them. */
export async function saveRecordingAccountConfig(
  changes: AccountConfig,
): Promise<ApiResponse | null> {
  const answer = await changeAccountConfig(() => changes)
  if (answer?.code === 200) loadRecordingAccountConfig()
  return answer
}

/** For what was chosen in a recording: it holds there already, and nobody waits for this. */
export function keepForLaterRecordings(changes: AccountConfig) {
  if (isConnected()) void saveRecordingAccountConfig(changes)
}

/** "" begins recordings in the language of the app again. */
export function saveDefaultRecognitionLanguage(code: string): Promise<ApiResponse | null> {
  return saveRecordingAccountConfig({ default_language: code })
}

/** What is recognised where nobody has chosen a language; "" while the phone knows none. */
export function usualRecognitionLanguage(): string {
  const chosen = jsonString(readAccountConfigCache(), 'default_language') ?? ''
  return normaliseRecognitionLanguage(chosen) || fallbackRecognitionLanguage()
}

/** The language itself or, of "zh-TW", the "zh" that is recognised; "" for neither. */
function normaliseRecognitionLanguage(code: string): string {
  const candidates = [code, code.replace(/(?<=.)-.*/, '')]
  return candidates.find(isRecognised) ?? ''
}

/** A phone that was started offline doesn't know the languages, but its user does. */
function isRecognised(code: string) {
  const known = audioLanguages.value
  return !known.length || known.some((language) => language.code === code)
}

/** What most users of the app's language speak. */
export function fallbackRecognitionLanguage(): string {
  const [first] = audioLanguages.value
  const isJapanese = storedLocale() === 'ja-JP'
  const japanese = audioLanguages.value.find(({ code }) => code === 'ja' || code === 'ja-JP')
  return ((isJapanese && japanese) || first)?.code ?? ''
}

export function isValidFontSize(size: string): size is RecordingFontSize {
  return fontSizes.some((known) => known === size)
}

function validFontSize(size: string): RecordingFontSize {
  return isValidFontSize(size) ? size : 'default'
}

export function setRecordingFontSize(size: RecordingFontSize) {
  recordingFontSize.value = size
  writeStorage(fontSizeKey, size)
}

// The reminder: the phone lies on the table, and its owner wonders whether it still records.

let reminderTimer = 0

function recordingReminderIntervalMs(): number {
  return runtimeEnv() === 'dev' ? 120000 : 1800000
}

export function setReminderEnabled(isEnabled: boolean) {
  writeStorage(reminderKey, isEnabled ? '1' : '0')
  if (!isEnabled) stopReminderVibration()
  else if (recordingStatus.value === 'recording') startReminderVibration()
}

export function startReminderVibration() {
  if (reminderTimer || readStorage(reminderKey) !== '1') return
  reminderTimer = setTrackedInterval(() => {
    if (recordingStatus.value === 'recording') vibrateSync('reminder')
  }, recordingReminderIntervalMs())
}

export function stopReminderVibration() {
  clearTrackedInterval(reminderTimer)
  reminderTimer = 0
}
