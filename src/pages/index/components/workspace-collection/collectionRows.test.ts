/*
 * Checks which rows a collection turns into, by their keys, and what an empty one offers. It is
 * all plain data, with no component drawn. The records, of today, yesterday and eight days ago,
 * are shared by the tests, and each case states only how it differs from a loaded personal
 * collection of someone signed in.
 */
import { expect, test } from 'vitest'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { toHomeListItem } from '@/common/records/homeListItem'
import { readRecordingItem } from '@/common/types/recording'
import { freshStatus } from '../../homeState'
import { collectionRows, rowsOfFiles, type Collection } from './collectionRows'
import { emptyNote } from './emptyNote'

const copy = selectHomeTexts('en-US')
/**
 * Taken once and handed on as the present, so that a record's age and its group are reckoned from
 * the same moment.
 */
const now = Date.now()
const file = (id: string, ageInDays: number) =>
  toHomeListItem(
    readRecordingItem({ public_id: id, name: id, time: String(now - ageInDays * 86_400_000) }),
    copy,
    'en-US',
    now,
  )
const files = [file('a', 0), file('b', 1), file('c', 8)]

const ready = { ...freshStatus(), ready: true, hasMore: false }
const all: Collection = {
  tab: 'all',
  status: ready,
  isLoggedIn: true,
  spaceType: 'personal',
  hasTodayFiles: true,
  folders: [],
}

// `files.slice(2)` leaves just the record that is eight days old, for a list with nothing of
// today.
test.for<[what: string, change: Partial<Collection>, shown: typeof files, keys: string[]]>([
  ['records of today', {}, files, ['file:a', 'file:b', 'file:c']],
  ['none of today', { hasTodayFiles: false }, files.slice(2), ['intro:today-empty', 'file:c']],
  ['nobody signed in', { isLoggedIn: false }, [], ['intro:welcome', 'file:official-guide']],
  ['an error', { status: { ...ready, error: 'failed' } }, files.slice(2), ['file:c']],
  [
    'an empty team',
    { spaceType: 'team', hasTodayFiles: false },
    [],
    ['intro:today-empty', 'team:all-empty'],
  ],
  ['favourites', { tab: 'favorites', hasTodayFiles: false }, files.slice(2), ['file:c']],
])('rows with %s', ([, change, shown, keys]) => {
  const rows = collectionRows({ ...all, ...change }, rowsOfFiles(shown), copy)
  expect(rows.map(({ key }) => key)).toEqual(keys)
})

test('only the first record of a group has its header', () => {
  const groups = rowsOfFiles(files).map(({ data }) => data.kind === 'file' && data.group)
  // The first two records share a group, so the second has an empty header; the third begins a new
  // one.
  expect(groups).toEqual([copy.recent, '', copy.sevenDaysAgo])
})

test('an empty collection says why, and offers the way on', () => {
  const action = (tab: Collection['tab'], change: Partial<typeof ready>) =>
    emptyNote(tab, { ...ready, ...change }, true, copy).action
  expect(action('folders', {})).toBe('createFolder')
  // More pages to load go before the offer of a new folder.
  expect(action('folders', { hasMore: true })).toBe('loadMore')
  expect(action('favorites', { error: 'login' })).toBe('login')
  expect(action('shared', { error: 'offline' })).toBe('refresh')
  expect(action('favorites', {})).toBe('')
})
