import { beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { removeStorage } from '@/platform/storage'
import { writeAccountConfigCache, type AccountConfig } from '../accountConfig'
import { audioLanguages } from '../appStore'
import {
  loadRecordingAccountConfig,
  recordingAccountConfig,
  recordingFontSize,
  saveRecordingAccountConfig,
} from './recordingConfig'
import { displayMode, recognitionLanguage, translationLanguage } from './recordingState'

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

test('a change keeps all other settings, also those that another phone has changed since', async () => {
  writeAccountConfigCache({ default_language: 'en' })
  loadRecordingAccountConfig()
  const saving = saveRecordingAccountConfig({ font_size: 'large' })
  expect(await saveRecordingAccountConfig({ font_size: 'medium' })).toBe(false)
  expect(await saving).toBe(true)
  expect(stored).toEqual({ default_language: 'ja', of_a_newer_version: 7, font_size: 'large' })
  expect(recordingAccountConfig.value).toEqual(stored)
})

test('settings that can not be read are not replaced', async () => {
  answer = async () => ({ code: -1, message: 'offline', data: null })
  expect(await saveRecordingAccountConfig({ font_size: 'large' })).toBe(false)
  expect(apiRequest).not.toHaveBeenCalledWith(expect.objectContaining({ url, method: 'PUT' }))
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
