/*
 * Checks how a phone's language and time zone, the user's stored choice and a login together
 * decide between the two regions. Each case poses as a phone through mocked system calls, fills
 * the storage as needed and asks for the region. Storage is emptied before every test, but the
 * pretended phone isn't, so a test has to set its own first.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { systemInfo, timezoneOffset } from '@/platform/system'
import { getUserInfo } from '@/store/userStore'
import { removeLoginToken, writeLoginToken } from '@/store/workspaceSession'
import { fetchUserInfo } from './account/accountApi'
import { currentRegion, detectRegion, resolveLoginRegion, unlockRegionSwitch } from './region'

// Spying keeps the real functions working until a test replaces a result.
vi.mock('@/platform/system', { spy: true })
vi.mock('./account/accountApi', { spy: true })

/**
 * UTC minus local time in minutes: 8 hours ahead gives -8 * 60 = -480.
 */
const china = -480

function usePhone(language: string, offset: number) {
  vi.mocked(systemInfo).mockReturnValue({ ...phone, osLanguage: language, language: '' })
  vi.mocked(timezoneOffset).mockReturnValue(offset)
}

/**
 * Taken while the module loads, before any test replaces what systemInfo returns.
 */
const phone = systemInfo()

beforeEach(() => storageKeys().forEach(removeStorage))

// The score adds time zone, region and language: zh-CN in China has 20 + 35 + 20 = 75. en-CN
// reaches only 55, below the 70 for a clear result, but CN together with UTC+8 is clear by itself.
// zh-Hans gets 20 + 12 = 32, under 40, so it stays international though uncertain.
test.each([
  ['zh-CN', china, 'mainland', 'clear-mainland', 75],
  ['zh_CN', china, 'mainland', 'clear-mainland', 75],
  ['zh_Hans_CN', china, 'mainland', 'clear-mainland', 75],
  ['en-CN', china, 'mainland', 'clear-mainland', 55],
  ['zh-CN', 0, 'mainland', 'uncertain', 55],
  ['en-CN', 0, 'mainland', 'uncertain', 35],
  ['zh-Hant-TW', china, 'international', 'uncertain', 28],
  ['zh-HK', -60, 'international', 'non-mainland-chinese-region', 8],
  ['en-US', china, 'international', 'uncertain', 20],
  ['zh', china, 'international', 'uncertain', 28],
  ['zh-Hans', china, 'international', 'uncertain', 32],
  ['en-US', 0, 'international', 'clear-international', 0],
  ['', 0, 'international', 'clear-international', 0],
])('%s at %i is %s by the rule %s', (language, offset, region, matchedRule, score) => {
  usePhone(language, offset)
  const isUncertain = matchedRule === 'uncertain'
  expect(detectRegion()).toMatchObject({
    region,
    matchedRule,
    score,
    confidence: isUncertain ? 'uncertain' : 'clear',
    showSwitch: isUncertain,
  })
})

test('the language of the app speaks for a phone that names none', () => {
  usePhone('', china)
  writeStorage('uVueI18nLocale', 'zh-CN')
  expect(detectRegion()).toMatchObject({ region: 'mainland', primaryLocale: 'zh-CN' })
})

test('the user chooses where the phone leaves a doubt', () => {
  writeStorage('login_region', 'international')
  usePhone('zh-CN', 0)
  expect(resolveLoginRegion()).toMatchObject({ region: 'international', source: 'manual' })
  // Now the phone is clear and the switch locked, so the stored choice is passed over.
  usePhone('zh-CN', china)
  expect(resolveLoginRegion()).toMatchObject({ region: 'mainland', source: 'auto' })
})

test('a login stays at its server when the user travels', () => {
  usePhone('en-US', china)
  writeStorage('login_region', 'mainland')
  writeLoginToken('a login')
  // en-US at UTC+9 scores 0, which is clearly international. Only the kept login can still give
  // mainland.
  usePhone('en-US', -540)
  expect(currentRegion()).toBe('mainland')
  removeLoginToken()
  expect(currentRegion()).toBe('international')
})

test('so does one that an older version of the app has left, once the server has accepted it', async () => {
  usePhone('zh-CN', china)
  writeStorage('token', 'from before the update')
  // Changing the phone during the request shows that the region has to be the one from before the
  // answer.
  vi.mocked(fetchUserInfo).mockImplementation(async () => {
    // The phone arrives while the service answers.
    usePhone('en-US', 0)
    return { code: 200, message: '', data: { user_id: 'u1' } }
  })
  await getUserInfo()
  expect(currentRegion()).toBe('mainland')
})

test('an unlocked switch keeps the region, then obeys every choice', () => {
  usePhone('zh-CN', china)
  unlockRegionSwitch()
  usePhone('en-US', 0)
  expect(resolveLoginRegion()).toMatchObject({ region: 'mainland', showSwitch: true })

  writeStorage('login_region', 'international')
  // The second call returns early and leaves the new choice alone.
  unlockRegionSwitch()
  expect(currentRegion()).toBe('international')
})
