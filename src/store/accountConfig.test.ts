/*
 * Checks how the settings of an account get into the cache and out of it, with real storage and
 * scripted replies of the service. Before each test somebody is signed in and the cache holds
 * "before", which is no JSON, so a cache that was left alone can be told from one that was
 * written.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { readStorage, writeStorage } from '@/platform/storage'
import {
  accountConfigCacheStatus,
  readAccountConfigCache,
  refreshAccountConfigCache,
  saveAccountConfig,
} from './accountConfig'
import { writeLoginToken } from './workspaceSession'

vi.mock('@/common/request', { spy: true })

const key = 'recording_account_config_cache'
const settings = { font_size: 'large', auto_translate_enabled: false, later: [1] }

beforeEach(() => {
  vi.mocked(apiRequest).mockReset()
  writeLoginToken('a login')
  writeStorage(key, 'before')
})

function answer(code: number, data: unknown) {
  vi.mocked(apiRequest).mockResolvedValue({ code, message: '', data })
}

// A broken text is a miss like an empty one, but its length is still told: the six characters of
// the cut-off object give cacheLength=6.
test.each([
  ['', {}, 'cacheHit=false, cacheLength=0', '', null],
  ['{}', {}, 'cacheHit=true, cacheLength=2', '', null],
  ['{"font', {}, 'cacheHit=false, cacheLength=6', '', null],
  [JSON.stringify(settings), settings, 'cacheHit=true, cacheLength=64', 'large', false],
])('the cache %j gives settings and says how it went', (text, config, start, size, translates) => {
  writeStorage(key, text)
  expect(readAccountConfigCache()).toEqual(config)
  expect(accountConfigCacheStatus.value).toBe(
    `${start}, default_language=, auto_translate_enabled=${translates}, translation_language=, ` +
      `recording_reminder_enabled=null, font_size=${size}, generate_overview_enabled=null`,
  )
})

test('a refresh keeps what the service knows, and the old settings when it says nothing', async () => {
  answer(500, settings)
  await refreshAccountConfigCache()
  expect(readStorage(key)).toBe('before')
  answer(200, settings)
  // The second call finds the first one running for the same login and shares its request. With
  // the failed refresh above, that makes two requests, not three.
  await Promise.all([refreshAccountConfigCache(), refreshAccountConfigCache()])
  expect(apiRequest).toHaveBeenCalledTimes(2)
  expect(readAccountConfigCache()).toEqual(settings)
  // A reply of 200 without an object empties the settings instead of keeping the old ones.
  answer(200, null)
  await refreshAccountConfigCache()
  expect(readStorage(key)).toBe('{}')
})

test('settings of one login never become those of the next', async () => {
  let answerLate = () => {}
  const late = new Promise<void>((resolve) => (answerLate = resolve))
  vi.mocked(apiRequest).mockImplementation(async () => {
    await late
    return { code: 200, message: '', data: settings }
  })
  // Both note the login before they wait. When their replies come, the login is another one, so
  // the refresh writes nothing and the save reports 409 without data.
  const [refresh, save] = [refreshAccountConfigCache(), saveAccountConfig(settings)]
  writeLoginToken('another login')
  answer(200, { font_size: 'medium' })
  // This refresh has another token, so it doesn't join the one that still waits but asks for
  // itself.
  await refreshAccountConfigCache()
  answerLate()
  await refresh
  expect(readAccountConfigCache()).toEqual({ font_size: 'medium' })
  expect(await save).toMatchObject({ code: 409, data: null })
})
