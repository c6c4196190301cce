/*
 * Runs one set of languages through different filters and compares the codes that come back, order
 * included.
 */
import { expect, test } from 'vitest'
import { translationRows } from './translationRows'

/**
 * "old" is translated but not offered. Ranks are ja 0, old 1, en and fr both 2.
 */
const languages = {
  options: [
    { code: 'en', label: 'English' },
    { code: 'fr', label: 'Français' },
    { code: 'ja', label: '日本語' },
  ],
  translated: ['ja', 'old'],
  processing: ['fr'],
}

test.for([
  ['all, first those that can be read', '', ['ja', 'old', 'en', 'fr']],
  ['those with a name like it', ' ENG ', ['en']],
  ['those with a name like it in wide letters', 'ＥＮＧ', ['en']],
  ['those with a code like it', 'FR', ['fr']],
  ['none', 'klingon', []],
] as const)('the filter gives %s', ([, filter, codes]) => {
  expect(translationRows(languages, filter).map(({ code }) => code)).toEqual(codes)
})
