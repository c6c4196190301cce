import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { removeStorage } from '@/platform/storage'
import {
  refreshAccountConfigCache,
  writeAccountConfigCache,
  type AccountConfig,
} from '../accountConfig'
import { audioLanguages } from '../appStore'
import { userInfo } from '../userInfo'
import {
  loadRecordingAccountConfig,
  recordingAccountConfig,
  recordingFontSize,
  saveRecordingAccountConfig,
  setRecordingFontSize,
} from './recordingConfig'
import { setTranslationLanguage, switchRecognitionLanguage } from './recordingControls'
import {
  currentRecording,
  displayMode,
  newRecording,
  recognitionLanguage,
  translationLanguage,
} from './recordingState'

vi.mock('@/common/request', { spy: true })

const url = 'api/user/account-config'
let stored: AccountConfig
let answer: (call: ApiRequestOptions) => Promise<ApiResponse>

beforeEach(() => {
  removeStorage('recording_account_config_cache')
  stored = { default_language: 'ja', of_a_newer_version: 7 }
  answer = async ({ method, data }) => {
    if (method === 'PUT') stored = (data as { data: AccountConfig }).data
    return { code: 200, message: '', data: stored }
  }
  vi.mocked(apiRequest)
    .mockReset()
    .mockImplementation((call) => answer(call))
})

test('changes that follow each other quickly are all saved, and nothing else is lost', async () => {
  writeAccountConfigCache({ default_language: 'en' })
  loadRecordingAccountConfig()
  const saving = saveRecordingAccountConfig({ font_size: 'large' })
  stored = { ...stored, of_another_phone: true }
  expect(await saveRecordingAccountConfig({ font_size: 'medium' })).toMatchObject({ code: 200 })
  expect(await saving).toMatchObject({ code: 200 })
  expect(stored).toEqual({
    default_language: 'ja',
    of_a_newer_version: 7,
    of_another_phone: true,
    font_size: 'medium',
  })
  expect(recordingAccountConfig.value).toEqual(stored)
})

test('settings that can not be read are not replaced', async () => {
  answer = async () => ({ code: -1, message: 'offline', data: null })
  expect(await saveRecordingAccountConfig({ font_size: 'large' })).not.toMatchObject({ code: 200 })
  expect(apiRequest).not.toHaveBeenCalledWith(expect.objectContaining({ url, method: 'PUT' }))
})

test('a change whose answer is lost is saved all the same', async () => {
  const answerAll = answer
  answer = async (call) => {
    const answered = await answerAll(call)
    return call.method === 'PUT' ? { code: -1, message: 'timeout', data: null } : answered
  }
  expect(await saveRecordingAccountConfig({ font_size: 'large' })).toMatchObject({ code: 200 })
  expect(recordingAccountConfig.value).toEqual(stored)
})

test.for([
  { codes: ['en', 'zh'], config: { default_language: 'zh-TW' }, recognised: 'zh' },
  { codes: ['en', 'zh'], config: { default_language: 'ko' }, recognised: 'en' },
  { codes: ['zh', 'ja-JP'], config: {}, recognised: 'ja-JP' },
  { codes: [], config: { default_language: 'ko' }, recognised: 'ko' },
  {
    codes: ['en'],
    config: { auto_translate_enabled: true, translation_language: 'ja', font_size: 'medium' },
    recognised: 'en',
    translated: 'ja',
    size: 'medium',
  },
  { codes: ['en'], config: { auto_translate_enabled: true, font_size: 'huge' }, recognised: 'en' },
])('a recording starts as $config says', ({ codes, config, recognised, translated, size }) => {
  setAppLocale(codes.includes('ja-JP') ? 'ja-JP' : 'en-US')
  audioLanguages.value = codes.map((code) => ({ code, label: code }))
  writeAccountConfigCache(config)
  displayMode.value = 'translated'
  loadRecordingAccountConfig(true)
  expect(recognitionLanguage.value).toBe(recognised)
  expect(translationLanguage.value).toBe(translated ?? '')
  expect(displayMode.value).toBe(translated ? 'translated' : 'bilingual')
  expect(recordingFontSize.value).toBe(size ?? 'default')
})

test('a recording that began before the languages were known gets one, which is saved as no default', async () => {
  setAppLocale('ja-JP')
  const learnLanguages = (codes: string[]) => {
    audioLanguages.value = codes.map((code) => ({ code, label: code }))
    return nextTick()
  }
  await learnLanguages([])
  loadRecordingAccountConfig(true)
  expect(recognitionLanguage.value).toBe('')
  await learnLanguages(['en', 'ja'])
  expect(recognitionLanguage.value).toBe('ja')
  expect(apiRequest).not.toHaveBeenCalled()

  switchRecognitionLanguage('en')
  await learnLanguages(['ja', 'en'])
  expect(recognitionLanguage.value).toBe('en')
})

test('a recording that has ended follows late settings of its account, and none of the next one', async () => {
  setAppLocale('en-US')
  audioLanguages.value = ['en', 'ja'].map((code) => ({ code, label: code }))
  const endedIn = async (endedFor: string, account: string) => {
    removeStorage('recording_account_config_cache')
    currentRecording.value = newRecording()
    loadRecordingAccountConfig(true)
    Object.assign(currentRecording.value, { stage: 'over', endedFor })
    userInfo.user_id = account
    await refreshAccountConfigCache()
    return recognitionLanguage.value
  }
  onTestFinished(() => void (userInfo.user_id = ''))
  expect(await endedIn('lena', 'lena')).toBe('ja')
  expect(await endedIn('', 'lena')).toBe('en')
})

test.for([
  { chosen: 'nothing', recognised: 'ja', translated: 'ko' },
  { chosen: 'a language', recognised: 'en', translated: 'ko' },
  { chosen: 'a translation', recognised: 'ja', translated: 'fr', isShownAlone: true },
])(
  'a recording that began before the first settings of a login follows them but for what its user has chosen: $chosen',
  async ({ chosen, recognised, translated, isShownAlone }) => {
    stored = { ...stored, translation_language: 'ko', auto_translate_enabled: !isShownAlone }
    setAppLocale('en-US')
    audioLanguages.value = ['en', 'ja'].map((code) => ({ code, label: code }))
    currentRecording.value = newRecording()
    loadRecordingAccountConfig(true)
    expect(recognitionLanguage.value).toBe('en')
    setRecordingFontSize('large')
    if (chosen === 'a language') switchRecognitionLanguage('en')
    if (chosen === 'a translation') setTranslationLanguage('fr')
    if (isShownAlone) displayMode.value = 'translated'
    await refreshAccountConfigCache()
    const settings = () => [recognitionLanguage, translationLanguage].map(({ value }) => value)
    expect(settings()).toEqual([recognised, translated])
    expect(displayMode.value).toBe(isShownAlone ? 'translated' : 'bilingual')
    expect(recordingFontSize.value).toBe('large')

    // Later changes are for later recordings, and so are the settings of another login.
    stored = { default_language: 'en' }
    await refreshAccountConfigCache()
    removeStorage('recording_account_config_cache')
    await refreshAccountConfigCache()
    expect(settings()).toEqual([recognised, translated])
  },
)
