/*
 * Feeds incomplete or odd answers of the service to the readers and checks what becomes of them. A
 * to-do without an id is dropped alone, while a survey with an empty list or a link of an unknown
 * platform gives null as a whole. Some missing values get a default instead.
 */
import { expect, test } from 'vitest'
import { readNetworkLink } from './networkLink'
import { readNotificationSettings } from './notificationSetting'
import { readProfileOptions } from './profileOptions'
import { readPhoneCode } from './signIn'
import { readTodoPage } from './todos'

/** The first one has no id. */
const rows = (length: number) => Array.from({ length }, (_, id) => ({ id }))

test('a to-do has an id, a title and a priority, whatever the service leaves out', () => {
  const suggestion = { public_id: ' todo_1 ', id: 42, title: 'Ask', priority: 'high', type: 2 }
  const list = [{ id: 7, content: 'Call Ben' }, { title: 'Of nobody' }, suggestion]
  expect(readTodoPage({ list })?.list).toMatchObject([
    { public_id: '7', title: 'Call Ben', priority: 'medium', status: 'pending', index_show: false },
    { public_id: 'todo_1', id: 42, title: 'Ask', priority: 'high' },
  ])
})

// The id 0 counts as none, so 100 rows give 99 to-dos. The page is still full, because rows are
// counted before any is dropped. Page numbers, when given, decide instead.
test.each([
  [{ list: rows(100) }, true],
  [{ list: rows(99) }, false],
  [{ list: rows(100), pagination: { page: 2, total_page: 2 } }, false],
  [{ list: rows(1), pagination: { total_page: 2 } }, true],
  [{ pagination: { total: 0 } }, false],
  [{ pagination: { total: 5 } }, undefined],
  [null, undefined],
])('a page of to-dos tells whether more follow, unless it is none', (answer, hasMore) => {
  expect(readTodoPage(answer)?.hasMore).toBe(hasMore)
})

test('a survey without a choice for every question is none', () => {
  const list = [{ id: 1, name: 'Friends', type: 'source', status: 1 }]
  // `gender` is not among the questions that are read, so its empty list does no harm.
  const options = { source: list, age_range: list, industry: list, position: list, gender: [] }
  expect(readProfileOptions(options)?.position).toEqual([{ id: 1, name: 'Friends' }])
  expect(readProfileOptions({ ...options, industry: [] })).toBeNull()
})

test('a link leads to media of a known platform at web addresses', () => {
  // Only the second is kept: it is trimmed, and the capitals of its scheme stay.
  const audio_urls = ['ftp://example.com/a', ' HTTPS://example.com/a.m4a ', 7]
  expect(readNetworkLink({ platform: 'youtube', audio_urls })).toMatchObject({
    audio_urls: ['HTTPS://example.com/a.m4a'],
    video_urls: [],
    network_task_id: 0,
  })
  expect(readNetworkLink({ platform: 'elsewhere', audio_urls })).toBeNull()
})

test('what the service leaves open has a usual value', () => {
  // A wait of 0 is treated like a missing one.
  expect(readPhoneCode({ retry_after: 0 }).retry_after).toBe(60)
  expect(readPhoneCode(null).retry_after).toBe(60)
  expect(readNotificationSettings([{ channel: '' }])[0]?.channel).toBe('push')
})
