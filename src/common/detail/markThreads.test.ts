/*
 * Checks how rows of comments from the service become threads and how a page of them is read. Most
 * cases run raw rows through buildMarkThreads and shrink the result with shapeOf, so that only ids
 * and nesting are compared. The rest look at the fields of one item, or at parseMarkPage telling
 * an empty page from an unusable answer.
 */
import { expect, test } from 'vitest'
import { buildMarkThreads, parseMarkPage, type MarkItem } from './markThreads'

/**
 * A comment without answers becomes its bare id, one with answers a list that its own id leads:
 * ['a', 'b'] is b below a.
 */
function shapeOf(items: MarkItem[]): unknown[] {
  return items.map(({ id, replies }) => (replies.length ? [id, ...shapeOf(replies)] : id))
}

test.each([
  [
    'answers stand below their comment, nested or not',
    [
      { public_id: 'a', replies: [{ public_id: 'b', parent_public_id: 'a' }] },
      { public_id: 'c', parent_public_id: 'a' },
      { public_id: 'd', parent_public_id: null },
    ],
    [['a', 'b', 'c'], 'd'],
  ],
  [
    'older answers name their comment by its number',
    [{ public_id: 'a', id: 12 }, { id: 13, parent_id: 12 }, { id: 14 }],
    [['a', '13'], '14'],
  ],
  [
    'an answer to an answer, to itself or to nothing is left out',
    [
      { public_id: 'a', replies: [{ public_id: 'b', replies: [{ public_id: 'c' }] }] },
      { public_id: 'd', parent_public_id: 'd' },
      { public_id: 'e', parent_public_id: 'gone' },
      { public_id: 'f', parent_public_id: null, parent_id: 3 },
      { public_id: '' },
      'no comment',
    ],
    [['a', 'b']],
  ],
])('%s', (_, rows, threads) => {
  expect(shapeOf(buildMarkThreads(rows, ''))).toEqual(threads)
})

test('a comment has the name that its author has in the team, and belongs to them', () => {
  const rows = [
    {
      id: 1,
      user_id: 7,
      nickname: 'Leni',
      mark_time: 3_725_900,
      created_at: '2026-05-01 09:05:00',
    },
    {
      id: 2,
      user_id: 8,
      display_name: ' Marco ',
      nickname: 'M',
      mark_time: -1,
      created_at: 'soon',
    },
  ]
  const names = new Map([
    ['7', 'Lena Lin'],
    ['8', 'Marco Rossi'],
  ])
  // The row's own display_name wins over the team's name, hence "Marco" and not "Marco Rossi"; the
  // nickname comes last. 3,725,900 ms are 62 minutes and 5.9 seconds, and the label drops the
  // fraction.
  expect(buildMarkThreads(rows, '7', names)).toMatchObject([
    { name: 'Lena Lin', canManage: true, time: 3_725_900, timeLabel: '62:05', date: '5/1 09:05' },
    { name: 'Marco', canManage: false, time: null, timeLabel: '', date: '' },
  ])
})

// Without a list, only a total of 0 can pass as empty, and a missing `marks` also needs a whole
// page and limit.
test.each([
  [
    { marks: [1], total: 3 },
    { rows: [1], total: 3 },
  ],
  [
    { marks: null, total: 0 },
    { rows: [], total: 0 },
  ],
  [
    { total: 0, page: 1, limit: 50 },
    { rows: [], total: 0 },
  ],
  [{ marks: null, total: 4 }, null],
  [{}, null],
])('a page of comments: %j', (answer, page) => {
  expect(parseMarkPage(answer)).toEqual(page)
})

test('answers to answers without end do no harm', () => {
  // Each head leaves its object and list open, so the joined text nests 3000 comments. Reading
  // stops at a fixed depth, and comment 3 is dropped because its parent is itself an answer.
  const heads = Array.from({ length: 3000 }, (_, id) => `{"id":${id + 1},"replies":[`)
  const bottomless: unknown = JSON.parse(heads.join('') + ']}'.repeat(heads.length))
  expect(shapeOf(buildMarkThreads([bottomless], ''))).toEqual([['1', '2']])
})
