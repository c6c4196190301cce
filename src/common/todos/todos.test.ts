/*
 * Checks how to-dos are read from answers and how their periods, recordings and due dates are put
 * into words. The functions under test are called directly with small literals, without any
 * request. Odd input matters as much as good input: an answer that is incomplete or contradicts
 * itself must be refused rather than shown in part.
 */
import { expect, test } from 'vitest'
import { selectHomeTexts } from '../i18n/homeTexts'
import { parseTodoEntry, readTodoGroupPage, readTodoSummary } from './todoAnswers'
import { deadlineText, todoGroupMetadata, todoPeriodLabel } from './todoLabels'
import { todoPeriodRange, type TodoPeriod } from './todoPeriods'
import { selectTodoTexts } from './todoTexts'

// The edges are Sundays, turns of the year and a leap day. For Sunday 2025-01-05, (0 + 6) % 7 puts
// Monday six days back, on day -1 of January, which `Date` turns into 2024-12-30. The end of a
// month is day 0 of the next one, hence 2028-02-29.
test.for<[string, TodoPeriod, string, string, string, string]>([
  ['2026-03-04', 'all', '', '', '', ''],
  ['2026-03-04', 'day', '2026-03-04', '2026-03-04', '3/4', '3月4日'],
  ['2026-03-04', 'week', '2026-03-02', '2026-03-08', '3/2–3/8', '3/2–3/8'],
  ['2026-03-08', 'week', '2026-03-02', '2026-03-08', '3/2–3/8', '3/2–3/8'],
  ['2025-01-05', 'week', '2024-12-30', '2025-01-05', '12/30–1/5', '12/30–1/5'],
  ['2028-02-10', 'month', '2028-02-01', '2028-02-29', '2028/2', '2028年2月'],
  ['2026-12-31', 'month', '2026-12-01', '2026-12-31', '2026/12', '2026年12月'],
])('%s in its %s', ([dateKey, period, first, last, english, japanese]) => {
  expect(todoPeriodRange(dateKey, period)).toEqual([first, last])
  expect(todoPeriodLabel(dateKey, period, 'en-US')).toBe(english)
  expect(todoPeriodLabel(dateKey, period, 'ja-JP')).toBe(japanese)
})

// 59 s is too short for a minute, and `null` is an unknown length, which leaves the day alone.
test.for([
  ['zh-CN', 3725, '1小时2分钟 · 3月5日 周四'],
  ['zh-CN', 59, '小于1分钟 · 3月5日 周四'],
  ['en-US', 7200, '2h · 3/5 Thu'],
  ['ja-JP', null, '3月5日 木'],
] as const)('in %s, a recording of %s s is "%s"', ([locale, durationSeconds, text]) => {
  const group = { durationSeconds, createdAt: '2026-03-05 09:00:00' }
  const copy = selectTodoTexts(locale)
  expect(todoGroupMetadata(group, selectHomeTexts(locale), copy, locale)).toBe(text)
})

// The second has no time of day and gets none; the third can't be parsed and comes back unchanged.
test.each([
  ['2026-03-05 09:07:00', '2026年3月5日 09:07'],
  ['2026-03-05', '2026年3月5日'],
  ['soon', 'soon'],
])('a to-do for %s is due "%s"', (deadline, text) => {
  expect(deadlineText(deadline)).toBe(text)
})

const todo = { public_id: 'tdo_1', title: '', content: 'Call', deadline: null, status: 'pending' }
/**
 * Page 1 of 2, so `more` is true. The total isn't compared with the rows, which is why 12 can
 * stand beside three to-dos.
 */
const pagination = { total: 12, total_page: 2, page: 1, page_size: 10 }

test('a to-do without a title is called by its content', () => {
  const call = { id: 'tdo_1', title: 'Call', description: 'Call', deadline: '', done: false }
  expect(parseTodoEntry(todo)).toEqual(call)
  // A blank id is trimmed to nothing and counts as missing.
  expect(parseTodoEntry({ ...todo, public_id: ' ' })).toBeNull()
})

test('a page of to-dos counts whole or not at all', () => {
  // The empty `ai_title` makes way for the file name, and the negative length becomes `null`
  // without spoiling the group.
  const audio = { public_id: 'aud_1', ai_title: '', file_name: 'Memo', duration_seconds: -1 }
  const list = [
    { audio, todos: [todo, { ...todo, public_id: 'tdo_2' }] },
    { audio: null, created_at: '2026-03-05 09:00:00', todos: [todo] },
  ]
  expect(readTodoGroupPage({ pagination, list }, 1)).toMatchObject({
    groups: [
      { key: 'audio:aud_1', title: 'Memo', durationSeconds: null, items: [{}, {}] },
      { key: 'todo:tdo_1', source: 'manual', createdAt: '2026-03-05 09:00:00' },
    ],
    more: true,
  })
  // With a total of 0 the list may be absent. Page 1 < 0 pages is false, so nothing more follows.
  const none = { ...pagination, total: 0, total_page: 0 }
  expect(readTodoGroupPage({ pagination: none }, 1)).toEqual({
    groups: [],
    more: false,
    total: 0,
  })

  // In order: no list despite a total of 12, a bare to-do without its group, another page than the
  // one asked for, a total that is text, two to-dos in a group without a recording, a recording
  // without an id, and a to-do without an id. Only the second is "unsupported".
  const wrong = [
    { pagination },
    { pagination, list: [todo] },
    { pagination: { ...pagination, page: 2 }, list },
    { pagination: { ...pagination, total: '12' }, list },
    { pagination, list: [{ audio: null, todos: [todo, todo] }] },
    { pagination, list: [{ audio: { public_id: '' }, todos: [todo] }] },
    { pagination, list: [{ audio, todos: [{}] }] },
  ]
  const failures = wrong.map((answer) => readTodoGroupPage(answer, 1))
  expect(failures).toEqual(['failed', 'unsupported', ...Array(5).fill('failed')])
})

test('counts that don’t add up are none', () => {
  // What is in progress counts as pending: 1 + 2 = 3, and 2 done + 3 pending = 5. A total of 6
  // breaks the sum.
  const counts = { total: 5, done: 2, pending: 1, in_progress: 2 }
  expect(readTodoSummary(counts)).toEqual({ total: 5, done: 2, pending: 3 })
  expect(readTodoSummary({ ...counts, total: 6 })).toBeNull()
})
