/*
 * Checks the lookup of texts and the choice of the first language against the real catalogues and
 * storage. The cases share one module-wide locale and one stored entry, which is why both are
 * reset before each test.
 */
import { computed } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { declareLanguage, storedLocale, systemLocale } from '@/platform/systemTexts'
import { chooseFirstLocale, currentLocale, setAppLocale, translate } from '.'
import type { MessageKey } from './messages'

beforeEach(() => {
  // The order matters: setting the locale also stores it, so the entry is removed afterwards. Each
  // test then starts in `zh-TW` with no stored choice.
  setAppLocale('zh-TW')
  removeStorage('uVueI18nLocale')
})

test('a text follows the locale, another locale can be asked for, and what is no text is empty', () => {
  const confirm = computed(() => translate('app.confirmText'))
  expect(confirm.value).toBe('確認')
  setAppLocale('en-US')
  expect(confirm.value).toBe('Confirm')
  expect(translate('app.name', {}, 'zh-CN')).toBe('闻笺')

  // In turn: a group, a missing name, a step into a string, an inherited property and an empty
  // path.
  for (const path of ['app', 'app.none', 'app.name.length', 'constructor', '']) {
    expect(translate(path as MessageKey)).toBe('')
  }
})

test.each([
  ['ja-JP', 'ja-JP'],
  ['zh-Hans-CN', 'zh-CN'],
  ['zh-Hant-HK', 'zh-TW'],
  ['zh-MO', 'zh-TW'],
  ['zh', 'en-US'],
  ['zh-SG', 'en-US'],
  ['fr-FR', 'en-US'],
])('a phone in %s speaks %s before the first start and after it', (system, locale) => {
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(system)
  declareLanguage()
  // Read before the first start is handled, since that call stores a locale.
  const spokenBefore = [systemLocale(), document.documentElement.lang]
  chooseFirstLocale(system)
  expect(spokenBefore).toEqual([locale, locale])
  expect(currentLocale()).toBe(locale)
  expect(readStorage('uVueI18nLocale')).toBe(locale)
})

test('a chosen locale stays; a stored text that names no catalogue counts as none', () => {
  setAppLocale('ja-JP')
  chooseFirstLocale('en-US')
  expect(storedLocale()).toBe('ja-JP')

  writeStorage('uVueI18nLocale', 'xx-XX')
  expect(storedLocale()).toBeUndefined()
  chooseFirstLocale('en-US')
  expect(translate('app.cancelText')).toBe('Cancel')
})
