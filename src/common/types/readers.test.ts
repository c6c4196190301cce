/*
 * Passes raw answers through the readers of records, transcripts, details and speakers, and for
 * list entries and stored records also through `mapRemoteRecord`. It shows where one bad entry is
 * dropped by itself, where it spoils the whole answer, and which value fills a gap. Numbers that
 * arrive as text are accepted for some fields and refused for others, so the cases pin that down
 * field by field.
 */
import { expect, test } from 'vitest'
import { mapRemoteRecord } from '../records/mapRemoteRecord'
import { readAsrMessage } from './liveTranscript'
import { readAudioDetail } from './recordDetail'
import { readRecordingItem } from './recording'
import { pageOf, readAudioListItem, readAudioTaskStatus } from './records'
import { readSpeakerInfo, readTranscriptPage } from './transcripts'

test('a page of records keeps what is usable of each', () => {
  const page = pageOf(readAudioListItem)({
    list: [
      {
        id: 7,
        public_id: ' aud_7 ',
        ai_title: ' ',
        file_name: 'Meeting.m4a',
        duration: '65',
        created_at: 1_772_672_820,
        ai_topics: [' Budget ', '', null, 3, 'Dates'],
        is_collect: 1,
        collect_time: '2026-03-05 09:07:00',
        folder: null,
        attachments: [
          { id: 3, file_url: ' https://example.com/1.jpg ', preview_url: 'small/1.jpg' },
          { file_url: 'file:///1.jpg' },
          { preview_url: 'https://example.com/2.jpg' },
          'y',
        ],
        outputs: [
          { key: 'attachments', total: 2 },
          { key: 'ai_message_count', total: '3' },
        ],
      },
      'a text',
    ],
    pagination: { page: 1, total: 1, total_page: 1, page_size: 20 },
  })

  // The text in the list is a row, though no record comes of it. `rowCount` keeps it, so a page
  // with dropped rows doesn't look shorter than it was.
  expect(page).toMatchObject({ rowCount: 2, pagination: { total: 1 } })
  expect(page.list).toHaveLength(1)
  // A blank `ai_title` gives way to the file name. Both times are the same moment in ms: 09:07 at
  // UTC+8 is 01:07 UTC, or 1772672820 seconds. Only the first attachment has a web address for its
  // file, and that address also replaces the relative preview. The output whose total is text is
  // left out.
  expect(page.list.map(mapRemoteRecord)[0]).toMatchObject({
    public_id: 'aud_7',
    name: 'Meeting.m4a',
    duration: 65,
    is_read: undefined,
    time: '1772672820000',
    collect_time: '1772672820000',
    status: 'success',
    ai_topics: ['Budget', 'Dates'],
    is_collect: true,
    folder: undefined,
    attachments: [
      {
        public_id: '3',
        file_url: 'https://example.com/1.jpg',
        preview_url: 'https://example.com/1.jpg',
      },
    ],
    outputs: [{ key: 'attachments', total: 2 }],
  })
})

// Null means that the total is unknown, which is not the same as 0.
test('an answer without a list is an empty page that leaves the total open', () => {
  const pagination = { page: null, total: null, total_page: null, page_size: null }
  for (const answer of [null, 'Bad gateway', [], { list: null, pagination: [] }]) {
    expect(pageOf(readAudioListItem)(answer)).toEqual({ list: [], rowCount: 0, pagination })
  }
})

// The outer `total` is read only when there is no `pagination`: an empty one already hides it.
// Numeric text counts, but an empty text or a negative number leaves the total open.
test.each([
  [{ pagination: { total: 0 } }, 0],
  [{ pagination: { total: '45' } }, 45],
  [{ total: 45 }, 45],
  [{ pagination: { total: '' } }, null],
  [{ pagination: { total: -1 } }, null],
  [{ pagination: {}, total: 0 }, null],
])('the page %j counts %s entries in all', (answer, total) => {
  expect(pageOf(readAudioListItem)(answer).pagination.total).toBe(total)
})

test('a status counts only for a record that it names', () => {
  const answer = { public_id: ' aud_1 ', list_status: 'success', outputs: {} }
  expect(readAudioTaskStatus(answer)).toMatchObject({
    audio_public_id: 'aud_1',
    list_status: 'success',
    outputs: undefined,
  })
  expect(readAudioTaskStatus({ audio_public_id: 'shr_1', public_id: 'aud_1' })).toBeNull()
})

test('a result of the speech recognition ends with its last word', () => {
  // The sentence has no end of its own, so it takes the 900 of its last word. "true" as text is
  // not the boolean, and the sentence stays open.
  const sentence = { begin_time: 100, sentence_end: 'true', words: [{ text: 'Hi', end_time: 900 }] }
  const message = readAsrMessage({ type: 'result', session_id: 5, data: sentence })
  expect(message.data).toMatchObject({ begin_time: 100, end_time: 900, sentence_end: false })
  // With neither an end nor words, the end is 0.
  expect(readAsrMessage({ type: 'result', data: {} }).data).toMatchObject({ end_time: 0, text: '' })
  expect(readAsrMessage({ type: 'pong' }).data).toBeUndefined()
})

/**
 * The channel of the transcript, 2, serves for sentences that name none.
 */
function readSentences(...sentences: unknown[]) {
  return readTranscriptPage({ transcripts: { channelid: 2, sentences } })?.transcripts.sentences
}

test('a transcript is read whole or not at all', () => {
  const first = {
    sentenceid: 0,
    begintime: 0,
    text: 'Hello',
    translations: { ja: 'こんにちは', en: 1 },
  }
  // A missing speaker becomes -1, as 0 could be a real one. The translation that isn't text is
  // dropped without harm to the sentence.
  expect(readSentences(first, { ...first, channel_id: 1, speakerid: 3 })).toMatchObject([
    { speakerid: -1, channelid: 2, translations: { ja: 'こんにちは' }, words: [] },
    { speakerid: 3, channelid: 1 },
  ])
  // The first sentence is fine each time, but one bad neighbour undoes the page. Here a number as
  // text is refused: "0" is no start time.
  for (const misplaced of [{ begintime: -1 }, { begintime: '0' }, { sentenceid: 1.5 }]) {
    expect(readSentences(first, { ...first, ...misplaced })).toBeUndefined()
  }
  expect(readTranscriptPage({ transcripts: { sentences: null } })).toBeNull()
})

// The chapter from 5000 to 3000 gets the end 5000, those with a negative or missing start go, and
// the one at 0 moves to the front. Cards that are deleted or have no id are left out. An empty
// `ai_title` is enough of a title, since only the lack of both title fields makes the answer null.
test('a detail needs an id and a title, and puts its chapters in order', () => {
  const detail = readAudioDetail({
    public_id: ' aud_1 ',
    id: 7,
    ai_title: '',
    summary: { summary: 'Short' },
    chapters: [{ start_ms: 5000, end_ms: 3000 }, { start_ms: -1 }, { title: 'x' }, { start_ms: 0 }],
    cards: [
      { id: 1, kind: 'deleted' },
      { id: 2, kind: '35', content: 'map' },
      { kind: 'user' },
      { public_id: 'card_3', id: 3, kind: 'user' },
    ],
    summary_template: { selected_template_id: '12' },
  })
  expect(detail).toMatchObject({
    public_id: 'aud_1',
    audio_id: '7',
    summary: 'Short',
    chapters: [{ start_ms: 0 }, { start_ms: 5000, end_ms: 5000 }],
    cards: [{ public_id: '2', content: 'map' }, { public_id: 'card_3' }],
    summary_template: { selected_template_id: 12 },
  })
  expect(readAudioDetail({ public_id: 'aud_1' })).toBeNull()
  expect(readAudioDetail({ ai_title: 'Meeting' })).toBeNull()
})

// 9007199254740993 is above 2^53 and would change as a number, so it stays text. "007" is refused
// for its leading zero, and the plain `id` takes its place. With -1 there as well, nothing is left
// but "".
test.each([
  ['9007199254740993', 7, '9007199254740993'],
  ['007', 7, '7'],
  [null, -1, ''],
])('the assistant knows the record %j with the id %j by %j', (audio_id, id, known) => {
  const detail = readAudioDetail({ public_id: 'aud_1', file_name: 'Meeting.m4a', audio_id, id })
  expect(detail?.audio_id).toBe(known)
})

// Speaker 0 is valid, while "1" as text is no number here and goes together with its name.
test('speakers without a number are left out, and one without a name keeps the picture', () => {
  const names = [
    { speaker_id: 0, name: 'Aiko' },
    { speaker_id: '1', name: 'Ben' },
    { speaker_id: 2, avatar: ' https://example.com/2.jpg ' },
  ]
  expect(readSpeakerInfo({ speaker_name_map: names }).speaker_name_map).toEqual([
    { speaker_id: 0, name: 'Aiko', avatar: '' },
    { speaker_id: 2, name: '', avatar: 'https://example.com/2.jpg' },
  ])
})

test('a stored record comes back as it was, and one from an older version stays usable', () => {
  const item = mapRemoteRecord(readAudioListItem({ id: 7, public_id: 'aud_7', folder: { id: 1 } }))
  // The trip through JSON loses fields that are undefined, and `toEqual` treats those as equal to
  // missing ones.
  expect(readRecordingItem(JSON.parse(JSON.stringify(item)))).toEqual(item)

  const old = readRecordingItem({
    id: '12',
    status: 'queued',
    origin_path: '/user/a.wav',
    marks: null,
  })
  // A status that is not known becomes "error", and `origin_path` is not taken for the
  // `file_path`.
  expect(old).toMatchObject({ id: 12, status: 'error', file_path: '', marks: [] })
  // A missing `is_read` stays open and doesn't turn into false.
  expect(old.is_read).toBeUndefined()
})
