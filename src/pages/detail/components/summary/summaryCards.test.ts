/*
 * Checks the rules for what the summary tab lists and reads, without drawing anything. Raw rows go
 * through `parseRecordDetail` first, so the card tests and the readiness test work on the shapes
 * that the parser yields. The speaker summary is built by hand from an empty card.
 */
import { expect, test } from 'vitest'
import { emptyCard, parseRecordDetail, type RecordDetail } from '@/common/detail/recordDetail'
import { freshDetailState } from '@/store/detail/detailState'
import { isContentReady } from './contentState'
import { cardText, hasEditableText, menuCards } from './summaryCards'

/**
 * The blank `ai_notes` is dropped in both languages, and the user's card comes first here but last
 * in the menu.
 */
const rows = [
  { id: 1, kind: 'user', title: 'Mine', content: 'x' },
  { id: 2, kind: 'ai_notes', content: ' ' },
  { id: 3, kind: 'speaker_summary', content: 'x' },
  { id: 4, kind: '36', content: 'https://example.com/a.docx' },
]

// Kind `36` is left out for `ja-JP`.
test.each([
  ['zh-CN', ['36', 'speaker_summary', 'user:1']],
  ['ja-JP', ['speaker_summary', 'user:1']],
])('the cards behind "more" in %s', (locale, keys) => {
  const cards = parseRecordDetail({ public_id: 'r', file_name: 'R', cards: rows })?.cards ?? []
  expect(menuCards(cards, locale).map(({ key }) => key)).toEqual(keys)
})

test('a speaker summary is read by speakers; one that is no JSON stays as it is', () => {
  const entry = (speaker: number, content: string) => ({ speaker, content })
  // Both lists are matched by position: `short` joins `long` at 0, and `longer` has no partner at
  // 1.
  const content = JSON.stringify({
    summary: [entry(2, 'short')],
    content: [entry(2, 'long'), entry(0, 'longer')],
  })
  const card = { ...emptyCard('speaker_summary'), content }
  // Speaker 2 has no name and is counted from one, hence the 3; the name of speaker 0 is trimmed.
  expect(cardText(card, { 0: ' Lena ' })).toMatch(
    /^### \S+ 3\n\nshort\n\nlong\n\n### Lena\n\nlonger$/,
  )
  expect(hasEditableText(card)).toBe(true)
  // Text that isn't JSON can be read, but it yields no speakers to edit.
  const unknown = { ...card, content: '## Lena' }
  expect(cardText(unknown, {})).toBe('## Lena')
  expect(hasEditableText(unknown)).toBe(false)
})

test.each<[boolean, string, Partial<RecordDetail>]>([
  [true, 'ready', {}],
  [true, 'offline', {}],
  [true, 'error', {}],
  [false, 'forbidden', {}],
  [false, 'unauthorized', {}],
  [false, 'ready', { taskStatus: 'processing' }],
  [true, 'ready', { taskStatus: 'pending' }],
  [false, 'ready', { taskStatus: 'pending', summary: '' }],
  [false, 'ready', { transcriptStatus: 'failed' }],
])('there is something to read: %s, when the record is %s with %j', (isReady, status, changes) => {
  // The summary `Text` is what keeps the pending record readable; the row that empties it expects
  // false.
  const detail = parseRecordDetail({ public_id: 'r', file_name: 'R', summary: 'Text' })
  const shown = { status, detail: detail && { ...detail, ...changes } }
  expect(isContentReady(Object.assign(freshDetailState(), shown))).toBe(isReady)
})
