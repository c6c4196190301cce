/*
 * Pins down when an answer counts as empty: only with no entries and a total of zero, as number or
 * text. Whatever is contradictory or unreadable must not pass for it.
 */
import { expect, test } from 'vitest'
import { classifyListEmptiness } from './folderApi'

test.each([
  [{ list: [], pagination: { total: '0' } }, 'empty'],
  [{ list: null, total: 0 }, 'empty'],
  [{ list: [{}], pagination: { total: 0 } }, 'nonempty'],
  [{ list: [], pagination: { total: 2 } }, 'nonempty'],
  [{ list: [] }, 'unknown'],
  [{ list: [], pagination: { total: ' ' } }, 'unknown'],
  [{ list: [], total: 0.5 }, 'unknown'],
  [{ list: {}, total: 0 }, 'unknown'],
  [null, 'unknown'],
])('%j tells that a list is %s', (data, expected) => {
  expect(classifyListEmptiness(data)).toBe(expected)
})
