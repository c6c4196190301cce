/*
 * Checks how raw records become list entries, and the rules a list applies to them. Records of the
 * service go through `recordToHomeListItem`, which yields the titles, flags and the line of
 * metadata; stored ones go through `toCachedListRecord`. The helpers for group headers, merging
 * and today's items are called directly, with times handed over where a limit must be hit exactly.
 */
import { expect, test } from 'vitest'
import { selectHomeTexts } from '../i18n/homeTexts'
import {
  hasTodayItems,
  mergeById,
  recencyGroupLabel,
  recordToHomeListItem,
  toCachedListRecord,
} from './homeListItem'

const english = selectHomeTexts('en-US')
const day = 24 * 60 * 60 * 1000

// 3725 s is 1 h and 125 s, so 2 whole minutes; the last 5 s are dropped. Minutes of 0 still show
// beside hours, but alone they become the text for less than a minute.
test.each([
  ['en-US', 3725, 'Recording · 1h 2m · 3/5 09:07'],
  ['en-US', 125, 'Recording · 2m · 3/5 09:07'],
  ['en-US', 59, 'Recording · < 1m · 3/5 09:07'],
  ['zh-CN', 3600, '录音 · 1小时0分钟 · 3月5日 09:07'],
  ['ja-JP', 3725, '録音 · 1時間2分 · 3月5日 09:07'],
  ['fr-FR', 3725, '錄音 · 1小時2分鐘 · 3月5日 09:07'],
])('in %s, %i seconds read "%s"', (locale, duration, line) => {
  const record = { public_id: 'aud_1', source: 'recording', created_at: '2026-03-05 09:07:00' }
  const item = recordToHomeListItem({ ...record, duration }, selectHomeTexts(locale), locale)
  expect(item?.metadata).toBe(line)
})

test('a record of the service is shown as its page names it', () => {
  const picture = { file_url: 'https://example.com/1.jpg' }
  // `is_read` is left out on purpose: it counts as 0, hence unread. The same picture twice gives
  // one entry, as pictures are keyed by `file_url`.
  const record = {
    public_id: ' aud_1 ',
    ai_title: ' ',
    file_name: 'memo.m4a',
    file_url: 'https://example.com/1.mp3',
    duration: '90',
    is_collect: 1,
    list_status: 'processing',
    generation_status: { label: 'Listening' },
    folder: { public_id: 'fld_1', name: ' Notes ' },
    outputs: [{ key: 'ai_message_count', total: '3' }],
    attachments: [picture, picture, { file_url: 'javascript:1' }],
  }
  expect(recordToHomeListItem(record, english)).toMatchObject({
    id: 'aud_1',
    kind: 'online',
    title: 'memo.m4a',
    taskPhase: 'Listening',
    folderName: 'Notes',
    favorite: true,
    unread: true,
    canPlay: true,
    durationSeconds: 90,
    aiMessageCount: 3,
    attachmentImages: [picture.file_url],
    attachmentPreviewImages: [picture.file_url],
  })
  expect(recordToHomeListItem({ ...record, public_id: ' ' }, english)).toBeNull()
})

test('an example is opened by its share, and has no menu', () => {
  const example = { public_id: '', share_id: 'example-en', source: 'example', is_read: 0 }
  // The public id is filled in because a record without one gives null. The share id still wins
  // for `detailId`.
  expect(recordToHomeListItem({ ...example, public_id: 'aud_1' }, english)).toMatchObject({
    kind: 'example',
    detailId: 'example-en',
    detailType: 'share',
    canManage: false,
    unread: false,
  })
})

// A time in the future counts as age 0. Each limit belongs to the older group.
test.each([
  [-day, 'Recent'],
  [7 * day - 1, 'Recent'],
  [7 * day, '7 days ago'],
  [30 * day, '30 days ago'],
])('%i ms after it was made, a record stands under "%s"', (age, label) => {
  // Taken once, or a passing millisecond could push `7 * day - 1` over the limit.
  const now = Date.now()
  expect(recencyGroupLabel(now - age, english, now)).toBe(label)
})

test('a page renews what the list holds, and adds the rest', () => {
  const list = [
    { id: 'a', at: 1 },
    { id: 'b', at: 1 },
  ]
  const page = [
    { id: 'c', at: 2 },
    { id: 'a', at: 2 },
  ]
  // Setting a key that a Map holds keeps its place, so "a" stays first with its new value.
  expect(mergeById(list, page)).toEqual([
    { id: 'a', at: 2 },
    { id: 'b', at: 1 },
    { id: 'c', at: 2 },
  ])
})

test('today begins and ends at midnight, and examples are of no day', () => {
  const midnight = new Date(2026, 2, 5).getTime()
  const noon = midnight + day / 2
  const isToday = (createdAt: number, kind: 'online' | 'example' = 'online') =>
    hasTodayItems([{ kind, createdAt }], noon)
  // The start counts as today, the next midnight no longer does.
  expect([midnight, midnight + day - 1].map((time) => isToday(time))).toEqual([true, true])
  expect([midnight - 1, midnight + day].map((time) => isToday(time))).toEqual([false, false])
  expect(isToday(noon, 'example')).toBe(false)
})

test('a stored record comes back without its expired address; anything else is left out', () => {
  const stored = {
    public_id: 'aud_1',
    name: 'Memo',
    file_url: 'https://example.com/old',
    is_read: 0,
  }
  expect(toCachedListRecord(stored)).toMatchObject({ name: 'Memo', is_read: 0 })
  // A null result would pass here too; the line before rules that out.
  expect(toCachedListRecord(stored)?.file_url ?? '').toBe('')
  const others = [null, 'aud_1', { ...stored, public_id: '1' }, { ...stored, name: ' ' }]
  expect(others.map(toCachedListRecord)).toEqual([null, null, null, null])
})
