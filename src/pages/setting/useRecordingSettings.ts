import { computed, ref, shallowRef } from 'vue'
import { failureText } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { isJsonObject, jsonBool, jsonString } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import {
  fetchAccountConfig,
  readAccountConfigCache,
  saveAccountConfig,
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

/** What new recordings of the account start with. The screen shows what the service has accepted. */
export function useRecordingSettings() {
  const settings = shallowRef<AccountConfig>({})
  const text = (key: string) => jsonString(settings.value, key) ?? ''
  const flag = (key: string, fallback = false) => jsonBool(settings.value, key) ?? fallback

  const transcriptLanguage = computed(() => {
    const code = text('default_language')
    const isKnown = audioLanguages.value.some((language) => language.code === code)
    return isKnown ? code : fallbackRecognitionLanguage()
  })
  const translationLanguage = computed(() => text('translation_language'))
  const autoTranslate = computed(() => flag('auto_translate_enabled'))
  const generateOverview = computed(() => flag('generate_overview_enabled', true))
  const hasReminder = computed(() => flag('recording_reminder_enabled'))
  const fontSize = computed<RecordingFontSize>(() => {
    const size = text('font_size') || recordingFontSize.value
    return isValidFontSize(size) ? size : 'default'
  })

  /** A recording that runs follows. */
  function take(known: AccountConfig) {
    settings.value = known
    setReminderEnabled(hasReminder.value)
    setRecordingFontSize(fontSize.value)
  }

  let reading = read()

  async function read(): Promise<ApiResponse> {
    take(readAccountConfigCache())
    const [answer] = await Promise.all([
      fetchAccountConfig(),
      audioLanguages.value.length || fetchAudioLanguages(),
    ])
    if (answer.code === 200) keep(answer.data)
    return answer
  }

  function keep(data: unknown, fallback: AccountConfig = {}) {
    const known = isJsonObject(data) ? data : fallback
    writeAccountConfigCache(known)
    take(known)
  }

  const isSaving = ref(false)

  /**
   * One change at a time. The service replaces all settings at once, so a change waits until they are
   * read, and none is made to settings that could not be.
   */
  async function change(changes: AccountConfig) {
    if (isSaving.value) return
    isSaving.value = true
    showLoading({ title: translate('recordingConfig.saving') })
    const answer = await save(changes)
    hideLoading()
    isSaving.value = false
    const isSaved = answer.code === 200
    showAppToast({
      title: isSaved ? translate('recordingConfig.saveSuccess') : failureText(answer),
    })
  }

  async function save(changes: AccountConfig): Promise<ApiResponse> {
    if ((await reading).code !== 200) reading = read()
    const known = await reading
    if (known.code !== 200) return known
    const next = {
      ...settings.value,
      // A language that is no longer recognised goes; without the list, nobody knows.
      ...(transcriptLanguage.value && { default_language: transcriptLanguage.value }),
      ...changes,
    }
    const answer = await saveAccountConfig(next)
    if (answer.code === 200) keep(answer.data, next)
    return answer
  }

  return {
    transcriptLanguage,
    translationLanguage,
    autoTranslate,
    generateOverview,
    hasReminder,
    fontSize,
    change,
  }
}
