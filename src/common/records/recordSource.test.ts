/*
 * Checks the labels of known, empty and unknown sources in two languages.
 */
import { expect, test } from 'vitest'
import { setAppLocale } from '../i18n'
import { recordItemSourceLabel } from './recordSource'

test('a record names its source in the current language, and an unknown one stays "other"', () => {
  // `constructor` is inherited by plain objects, so a careless lookup would find it among the
  // labels.
  const labels = () =>
    ['share_upload', 'example', '', 'wechat', 'constructor'].map(recordItemSourceLabel)
  setAppLocale('en-US')
  expect(labels()).toEqual(['Third-party', 'Example', '', 'other', 'other'])
  setAppLocale('ja-JP')
  expect(labels()).toEqual(['外部アプリ', 'サンプル', '', 'other', 'other'])
})
