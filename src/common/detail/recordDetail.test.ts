/*
 * Checks how the service's answers about one record become what its page shows: the record with
 * its cards, chapters and to-dos, and the sentence heard at a given time. The parsers get small
 * hand-made answers, and the cases dwell on missing, broken or out-of-order values.
 */
import { expect, test } from 'vitest'
import { parseChapters, parseRecordDetail, resolveCardContent } from './recordDetail'
import { parseRecordTodos } from './recordTodos'
import { sentenceAtTime } from './transcriptSentences'

/**
 * The blanks around the id are there to be trimmed. Without `cards` the parser gets undefined, not
 * an empty list.
 */
const cardsOf = (cards?: unknown[], summary = '') =>
  parseRecordDetail({ public_id: ' aud_1 ', file_name: 'Talk', cards, summary })?.cards

test('an answer without a name is no record, and one without cards shows their places', () => {
  expect(parseRecordDetail({ public_id: 'aud_1' })).toBeNull()
  // 3725.9 seconds are cut to 3725, which is 1 hour, 2 minutes and 5 seconds. With no `retry` in
  // the answer, the record counts as one that can be retried.
  expect(
    parseRecordDetail({ public_id: ' aud_1 ', file_name: 'Talk', duration: 3725.9 }),
  ).toMatchObject({
    id: 'aud_1',
    title: 'Talk',
    duration: '01:02:05',
    canRetry: true,
    recommendedTemplateId: 0,
  })
  expect(cardsOf()?.map(({ key, status }) => [key, status])).toEqual([
    ['summary', 'done'],
    ['35', ''],
    ['36', ''],
    ['ai_notes', ''],
  ])
})

test('cards keep their order, deleted ones go, and the summary comes first', () => {
  const cards = [
    { public_id: 'c1', kind: 'user', content: 'mine' },
    { public_id: 'c2', kind: 'deleted' },
    { id: 7, kind: '35', content: { content: 'map' } },
  ]
  const shown = cardsOf(cards, 'short')?.map(({ key, id, content }) => [key, id, content])
  // Several user cards may exist, so their key carries the id, while other kinds are their own
  // key. Usual kinds that didn't come are added at the end with an empty id.
  expect(shown).toEqual([
    ['summary', '', 'short'],
    ['user:c1', 'c1', 'mine'],
    ['35', '7', 'map'],
    ['36', '', ''],
    ['ai_notes', '', ''],
  ])
})

// Only kind "36" is searched for an address, and only if its text begins with a brace. The ftp
// address is passed over for the next key that holds a web address.
test.each([
  ['36', '{"url":"ftp://a","fileUrl":" https://b/c.docx "}', 'https://b/c.docx'],
  ['36', '{"url":', ''],
  ['36', 'https://b/c.docx', 'https://b/c.docx'],
  ['ai_notes', '{"url":"https://b"}', '{"url":"https://b"}'],
])('a card of kind %s with %s', (kind, content, resolved) => {
  expect(resolveCardContent(kind, content)).toBe(resolved)
})

test('chapters stand in the order of the recording', () => {
  const rows = [{ start_ms: 5000 }, { start_ms: -1 }, { start_ms: 1000, end_ms: 500 }]
  const chapters = parseChapters(rows)
  // The key keeps the row's place in the answer, counted before sorting and before the negative
  // start is dropped: the third row gives "1000-2". An end that is missing or before the start
  // becomes the start.
  expect(chapters.map(({ key, endMs }) => [key, endMs])).toEqual([
    ['1000-2', 1000],
    ['5000-0', 5000],
  ])
})

test('suggestions stand apart from to-dos, without those that were turned down', () => {
  const suggestion = { type: 2, id: 42, deadline: '2026-03-05 09:00', write_revision: 'r1' }
  const page = parseRecordTodos({
    list: [
      { public_id: 'a', content: 'Call', status: 'done' },
      { ...suggestion, public_id: 'b', title: 'Mail' },
      { ...suggestion, public_id: 'c', is_archived: 1 },
    ],
  })
  expect(page?.items).toMatchObject([{ id: 'a', title: 'Call', done: true }])
  expect(page?.suggestions).toMatchObject([{ id: 'b', deadline: '2026-03-05' }])
  expect(page?.suggestionWrites.get('b')).toMatchObject({ batchId: 42, revision: 'r1' })
  // A total of 5 without a list means that rows are missing, so the answer is refused; a total of
  // 0 makes it an empty page.
  expect(parseRecordTodos({ pagination: { total: 5 } })).toBeNull()
  expect(parseRecordTodos({ pagination: { total: 0 } })?.items).toEqual([])
})

// A time before the first sentence still finds that one, as 100 does with a start of 300, but a
// negative time or NaN finds none. A sentence begins exactly at its start.
test.each([
  [[0, 1000, 2000], 1500, 1000],
  [[300, 900], 100, 300],
  [[0, 1000], 1000, 1000],
  [[0, 1000], -5, undefined],
  [[0], NaN, undefined],
  [[], 5, undefined],
])('of sentences from %j, at %d ms the one from %j is heard', (starts, time, heard) => {
  const sentences = starts.map((begintime) => ({ begintime }))
  expect(sentenceAtTime(sentences, time)?.begintime).toBe(heard)
})
