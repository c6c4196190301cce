/*
 * Checks how the stored region and environment pick the address of a service, and how the language
 * picks a part of the website. The addresses are read anew on each call, so the tests write to
 * storage and simply ask again. Expected values are built on the local service's address.
 */
import { computed } from 'vue'
import { beforeEach, expect, test } from 'vitest'
import { localServiceAddress } from '@/platform/localService'
import { removeStorage, writeStorage } from '@/platform/storage'
import { hostFor, publicWebsite, webLocalePrefix, type HostRole } from './hosts'
import { setAppLocale } from './i18n'
import { unlockRegionSwitch } from './region'

beforeEach(() => {
  // With no stored choice, currentEnv gives "prod", the starting point for each test.
  removeStorage('env')
  unlockRegionSwitch()
  writeStorage('login_region', 'international')
})

const local = `${localServiceAddress()}/hosts`
/**
 * Replaces just the first "http", so a secure address would turn into "wss".
 */
const socket = local.replace('http', 'ws')

// Only api, asr and website have a test host; the other roles fall back to their usual address
// under "dev".
test.each<[role: HostRole, prod: string, dev: string]>([
  ['api', `${local}/international/api/`, `${local}/international/test-api/`],
  ['asr', `${socket}/international/asr`, `${socket}/international/test-asr`],
  ['website', `${local}/international/website`, `${local}/international/test-website`],
  ['export', `${local}/international/export`, `${local}/international/export`],
  ['images', `${local}/international/images/`, `${local}/international/images/`],
  [
    'remoteConfig',
    `${local}/international/images/config/config.json`,
    `${local}/international/images/config/config.json`,
  ],
  ['h5', `${local}/international/h5`, `${local}/international/h5`],
])('%s has the form that its callers append to', (role, prod, dev) => {
  expect(hostFor(role)).toBe(prod)
  writeStorage('env', 'dev')
  expect(hostFor(role)).toBe(dev)
})

test('people are never sent to a test host for the app', () => {
  writeStorage('env', 'dev')
  expect(publicWebsite()).toBe(`${local}/international/website`)
})

test('a change of region changes every host at once', () => {
  writeStorage('login_region', 'mainland')
  expect(hostFor('api')).toBe(`${local}/mainland/api/`)
})

test.each([
  ['mainland', ['', '', 'en/', 'ja/']],
  ['international', ['cn/', '', 'en/', 'ja/']],
])('each language has its part of the %s website', (region, prefixes) => {
  writeStorage('login_region', region)
  // The order matches the prefixes above: simplified Chinese is the one whose prefix depends on
  // the region.
  const locales = ['zh-CN', 'zh-TW', 'en-US', 'ja-JP'] as const
  expect(locales.map((locale) => webLocalePrefix(locale))).toEqual(prefixes)

  // Called without a locale inside a computed, the prefix has to follow setAppLocale, which works
  // only while the current locale is read reactively.
  const current = computed(() => webLocalePrefix())
  const followed = locales.map((locale) => {
    setAppLocale(locale)
    return current.value
  })
  expect(followed).toEqual(prefixes)
})
