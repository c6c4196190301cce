/*
 * Holds the account's recording settings for a screen and saves changes to them. One state object
 * starts from the cache and is replaced by a finished load or an accepted save, and the single
 * settings are computed from it. After each replacement the reminder and the font size are passed
 * on to the recording configuration. Creating the composable already applies the cached values and
 * starts a load.
 */
import { computed, shallowReactive } from 'vue'
import { createContentLoad, freshContent } from '@/common/contentLoad'
import { writeFailure } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { coerceObject, jsonBool, jsonString } from '@/common/json'
import { showAppToast } from '@/common/toast'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import {
  changeAccountConfig,
  fetchAccountConfig,
  readAccountConfigCache,
  writeAccountConfigCache,
  type AccountConfig,
} from '@/store/accountConfig'
import { audioLanguages, fetchAudioLanguages } from '@/store/appStore'
import {
  fallbackRecognitionLanguage,
  isValidFontSize,
  recordingFontSize,
  setRecordingFontSize,
  setReminderEnabled,
  type RecordingFontSize,
} from '@/store/recording/recordingConfig'
import { loginIdentity } from '@/store/spaceIdentity'

/** What new recordings of the account start with. The screen shows what the service has accepted. */
export function useRecordingSettings() {
  const settings = shallowReactive(freshContent(readAccountConfigCache()))
  // A missing field reads as "", or for flags as the given fallback, so generateOverview is on
  // until the settings say otherwise.
  const text = (key: string) => jsonString(settings.value, key) ?? ''
  const flag = (key: string, fallback = false) => jsonBool(settings.value, key) ?? fallback

  const transcriptLanguage = computed(() => recognitionLanguageOf(settings.value))
  const translationLanguage = computed(() => text('translation_language'))
  const autoTranslate = computed(() => flag('auto_translate_enabled'))
  const generateOverview = computed(() => flag('generate_overview_enabled', true))
  const hasReminder = computed(() => flag('recording_reminder_enabled'))
  const fontSize = computed<RecordingFontSize>(() => {
    // The account's size comes first, then the one in the recording configuration. A size that is
    // not valid becomes "default".
    const size = text('font_size') || recordingFontSize.value
    return isValidFontSize(size) ? size : 'default'
  })

  const loads = createContentLoad(settings, {
    identity: loginIdentity,
    fetch: fetchAccountConfig,
    read: coerceObject,
    content: 'accountConfig',
  })

  async function load() {
    // Not awaited: the settings needn't wait for the languages, and transcriptLanguage is computed
    // anew when the list arrives.
    if (!audioLanguages.value.length) void fetchAudioLanguages()
    // After a load that did not succeed, the cache and the recording configuration keep what they
    // had.
    if (!(await loads.load())) return
    writeAccountConfigCache(settings.value)
    apply()
  }

  /** A recording that runs follows. */
  function apply() {
    setReminderEnabled(hasReminder.value)
    setRecordingFontSize(fontSize.value)
  }

  // Number of saves under way. With two at once the count goes from 2 to 1 and the loading sign
  // stays, and only the last one to end hides it.
  let saving = 0

  async function change(changes: AccountConfig) {
    saving++
    showLoading({ title: translate('recordingConfig.saving'), mask: false })
    // The changes are passed as a function of the known settings, since the language to send along
    // depends on what is stored there.
    const answer = await changeAccountConfig((known) => {
      // A language that is no longer recognised goes; without the list, nobody knows.
      const language = recognitionLanguageOf(known)
      // The changes come last, so a language picked just now wins over the one derived here. An
      // empty language adds no field at all.
      return { ...(language && { default_language: language }), ...changes }
    })
    if (!--saving) hideLoading()
    if (!answer) return
    const isSaved = answer.code === 200
    if (isSaved) {
      // What the service returned replaces the state, not the changes that were sent. On a refusal
      // the screen therefore keeps its old values.
      settings.value = coerceObject(answer.data)
      apply()
    }
    const failed = translate('recording.defaultSettingSaveFailed')
    showAppToast({
      title: isSaved ? translate('recordingConfig.saveSuccess') : writeFailure(answer, failed),
    })
  }

  apply()
  void load()

  return {
    settings,
    load,
    transcriptLanguage,
    translationLanguage,
    autoTranslate,
    generateOverview,
    hasReminder,
    fontSize,
    change,
  }
}

/**
 * An empty or missing code goes the same way as an unknown one, to the fallback. So does each code
 * while the list of languages is empty.
 */
function recognitionLanguageOf(settings: AccountConfig): string {
  const code = jsonString(settings, 'default_language') ?? ''
  const isKnown = audioLanguages.value.some((language) => language.code === code)
  return isKnown ? code : fallbackRecognitionLanguage()
}
