/*
 * Sends messages of the speech service through the parser and the handler, then compares what the
 * screen state holds with what the transcript file holds. Messages are built as steps, functions
 * that send when called, so a table can list a whole conversation. The file is read back as the
 * service would read it, mostly by polling, because writes are queued behind each other. Before
 * each test a new recording with its own id is set up, and uploads are replaced by a mock.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { FileManager } from '@/common/fileManager'
import { WebSocketManager } from '@/common/socket/webSocketManager'
import { sharedUploadManager } from '@/common/transfer/uploadTosManager'
import type { LiveSentence } from '@/common/types/liveTranscript'
import { createLocalRecord, findLocalRecord } from '../listStore'
import {
  currentRecording,
  liveSentences,
  newRecording,
  partialSentence,
  recordId,
  recordingStatus,
  recordTime,
  sessionId,
  transcriptFilePath,
  translationLanguage,
  wsManager,
} from './recordingState'
import { finishTranscript } from './recordingTranscription'
import {
  clearEarlyTranslations,
  endSentenceInProgress,
  handleTranscriptionMessage,
  parseTranscriptionMessage,
} from './recordingWebSocketMessage'

const reply = vi.fn<(text: string) => void>()
const silent = { onOpen() {}, onMessage() {}, onError() {}, onClose() {} }

function receive(message: object) {
  // Goes through JSON text as on the socket, so parser and handler are tested together. What the
  // parser turns down is dropped.
  const parsed = parseTranscriptionMessage(JSON.stringify(message))
  if (parsed) handleTranscriptionMessage(parsed, reply)
}

/**
 * Being deferred, steps can be listed before beforeEach has made the recording that they act on.
 * Plain functions such as endSentenceInProgress fit in the same list.
 */
type Step = () => void

/**
 * `sentence_end` is unknown so that a case can send a wrong type, such as 1. Each word lasts 100
 * ms: said(1000, 'A B') has words at 1000–1100 and 1100–1200.
 */
function said(begin_time: number, text: string, sentence_end: unknown = false): Step {
  const words = text.split(' ').map((word, at) => {
    const begin = begin_time + at * 100
    return { begin_time: begin, end_time: begin + 100, punctuation: ' ', text: word }
  })
  return () => receive({ type: 'result', data: { begin_time, sentence_end, text, words } })
}

function translated(begin_time: number, text: string, sentence_end = false): Step {
  // Has no words: a translation is matched to its sentence by begin time.
  const data = { begin_time, sentence_end, text, text_type: 'translate' }
  return () => receive({ type: 'result', data })
}

/** Such as "1000 Hello = Bonjour": what the user reads of a sentence. */
function line({ begin_time, text, translation_text }: LiveSentence) {
  // An empty translation adds nothing, not even the equals sign.
  return `${begin_time} ${text}${translation_text && ` = ${translation_text}`}`
}

async function fileContent(): Promise<LiveSentence[]> {
  const path = transcriptFilePath.value
  if (!path || !FileManager.fileExistsSync(path)) return []
  // Each sentence is written with a comma behind it, so the last comma has to go before the
  // brackets make it a JSON array.
  return JSON.parse(`[${(await FileManager.readText(path)).replace(/,$/, '')}]`)
}

/** As the service reads the file: the last sentence of each begin time counts. */
async function writtenSentences() {
  // A Map keeps the place of the first entry but the value of the last, so a sentence that is
  // written again stays where it was.
  const latest = new Map((await fileContent()).map((sentence) => [sentence.begin_time, sentence]))
  // A sentence that was taken back is still in the file, with an empty text.
  return [...latest.values()].filter(({ text }) => text)
}

const writtenLines = async () => (await writtenSentences()).map(line)

/**
 * The id is part of the file's name, so a new one for each test keeps their files apart.
 */
let lastId = 0
beforeEach(() => {
  vi.restoreAllMocks()
  // An empty answer has no key, so finishTranscript ends without a second upload or an overview.
  vi.spyOn(sharedUploadManager, 'uploadFiles').mockResolvedValue([])
  currentRecording.value = newRecording()
  // The timer for the sentence in progress writes only in this stage.
  currentRecording.value.stage = 'running'
  recordId.value = ++lastId
  sessionId.value = 'rec_1'
  recordingStatus.value = 'recording'
  reply.mockClear()
  // Comes after the id is set: nameTranscriptFile does nothing without one.
  receive({ type: 'session_created', session_id: 'rec_1' })
})

/**
 * `to` is the language of the translation, by default none. `finished` and `partial` are given as
 * `line` prints them; without `partial`, no text may be left in progress.
 */
const cases: {
  what: string
  to?: string
  steps: Step[]
  finished: string[]
  partial?: string
}[] = [
  {
    what: 'a finished sentence moves up, and the next one begins',
    steps: [said(1000, 'A'), said(1000, 'A B', true), said(5000, 'C')],
    finished: ['1000 A B'],
    partial: '5000 C',
  },
  {
    what: 'a number is no end, and a result without words or text is no sentence',
    steps: [
      said(1000, 'A', 1),
      () => receive({ type: 'result', data: { begin_time: 1000, sentence_end: true, text: 'B' } }),
      () => receive({ type: 'result', data: { begin_time: 1000, sentence_end: true } }),
      () => receive({ type: 'result' }),
    ],
    finished: [],
    partial: '1000 A',
  },
  {
    what: 'a correction changes its sentence',
    steps: [said(1000, 'A', true), said(2000, 'B', true), said(1000, 'A C', true)],
    finished: ['1000 A C', '2000 B'],
  },
  {
    what: 'nothing is translated unless somebody asked for it',
    steps: [said(1000, 'A', true), translated(1000, 'a', true)],
    finished: ['1000 A'],
  },
  {
    what: 'a translation may come first, last, or in between',
    to: 'fr',
    steps: [
      translated(1000, 'a', true),
      said(1000, 'A', true),
      said(2000, 'B'),
      translated(2000, 'b'),
      said(2000, 'B', true),
      translated(2000, 'b!', true),
      said(3000, 'C', true),
      translated(3000, 'c', true),
    ],
    finished: ['1000 A = a', '2000 B = b!', '3000 C = c'],
  },
  {
    what: 'a translation stays with the sentence that begins at its time',
    to: 'fr',
    steps: [said(1000, 'A'), translated(1000, 'a'), said(2000, 'B')],
    finished: [],
    partial: '2000 B',
  },
  {
    what: 'a translation that never comes costs no sentence when the language changes',
    to: 'fr',
    steps: [
      said(1000, 'A', true),
      said(2000, 'B', true),
      translated(2000, 'b', true),
      clearEarlyTranslations,
    ],
    finished: ['1000 A', '2000 B = b'],
  },
  {
    what: 'another connection leaves the sentence in progress as it is',
    steps: [said(1000, 'A'), endSentenceInProgress, said(2000, 'B', true), endSentenceInProgress],
    finished: ['1000 A', '2000 B'],
  },
]

test.each(cases)('$what', async ({ to = '', steps, finished, partial }) => {
  translationLanguage.value = to
  // The steps run without a pause, so the screen state must be right at once; only the file is
  // waited for.
  for (const step of steps) step()
  expect(liveSentences.value.map(line)).toEqual(finished)
  expect(partialSentence.value?.text ? line(partialSentence.value) : undefined).toBe(partial)
  // If the app ended now, nothing of it would be lost.
  await expect.poll(writtenLines).toEqual([...finished, ...(partial ? [partial] : [])])
})

test('a sentence whose begin changes while it is spoken stays one', async () => {
  for (const [begin, text] of [
    [1000, 'A'],
    [1040, 'A B'],
    [1020, 'A B C'],
  ] as const) {
    said(begin, text)()
    // Waits in each round, because takeBackSentence acts only on a sentence that was written. The
    // version under the old begin then has to be emptied, or the file would show two sentences.
    await expect.poll(writtenLines).toEqual([`${begin} ${text}`])
  }
})

test('the screen keeps the latest sentences of a long recording, its file has them all', async () => {
  const written: string[] = []
  // Collects the appended texts in memory. writeText stays real, so the first sentence, which
  // creates the file, is not among them.
  const write = async (_path: string, text: string) => void written.push(text)
  vi.spyOn(FileManager, 'appendText').mockImplementation(write)
  translationLanguage.value = 'fr'
  for (let at = 1; at <= 6000; at++) {
    // The same result comes twice: the second one must not be written, since its text equals what
    // the file has.
    const tell = said(at * 1000, `${at}`, true)
    tell()
    tell()
    // Odd sentences get a translation, even ones never do.
    if (at % 2) translated(at * 1000, 'x', true)()
  }
  expect(liveSentences.value).toHaveLength(299)
  // The 299 sentences that are left run from 5702 to 6000.
  expect(liveSentences.value[0]?.text).toBe('5702')
  // Sentence 6000 has no translation, so this waits for 20 steps of 100 ms before it gives up.
  await finishTranscript()
  // Once as they were heard, and half of them with their translation; the first one made the file.
  expect(new Set(written).size).toBe(written.length)
  expect(written).toHaveLength(6000 + 3000 - 1)
})

test('the transcript waits for its record, and ends with what was still being said', async () => {
  const id = recordId.value
  // Undoes what beforeEach prepared: without an id the file can't be named, and sentence A has to
  // wait among the missing ones.
  recordId.value = 0
  transcriptFilePath.value = ''
  receive({ type: 'session_created', session_id: 'rec_1' })
  said(1000, 'A', true)()
  recordId.value = id
  said(2000, 'B')()
  // Names the file now that there is an id, and writes both the waiting A and the unfinished B.
  await finishTranscript()
  expect(transcriptFilePath.value).toMatch(`/session_${id}.txt`)
  expect(await writtenLines()).toEqual(['1000 A', '2000 B'])
  // Writing it at the end doesn't make it a finished sentence.
  expect(partialSentence.value?.sentence_end).toBe(false)
})

// The word ends at 1100 ms. With 3 s of sound, 1900 ms are left, which is below longestDelay, so
// an open connection moves the end to 3000. With 10 s, 8900 ms are left: that is too much for a
// mere delay, and the end stays.
test.each([
  { state: 'open', length: 3, end: 3000 },
  { state: 'closed', length: 3, end: 1100 },
  { state: 'open, but dead', length: 10, end: 1100 },
])(
  'the last sentence hides nothing that was said without a connection: it is $state',
  async ({ state, length, end }) => {
    const manager = new WebSocketManager(
      { url: '', heartbeatInterval: 0, enableHeartbeat: false },
      silent,
    )
    wsManager.value = Object.assign(manager, { isConnected: () => state !== 'closed' })
    recordTime.value = length
    said(1000, 'A')()
    await finishTranscript()
    expect(await writtenSentences()).toMatchObject([{ text: 'A', end_time: end }])
  },
)

test('what a full disk refuses is written later', async () => {
  said(1000, 'A', true)()
  // The file has to exist first: only then does the next sentence go through appendText, which is
  // about to fail.
  await expect.poll(writtenLines).toEqual(['1000 A'])
  // Fails once, so it hits B while C gets through. B returns to the missing sentences, and
  // finishTranscript writes it.
  vi.spyOn(FileManager, 'appendText').mockRejectedValueOnce(new Error('full'))
  said(2000, 'B', true)()
  said(3000, 'C', true)()
  await finishTranscript()
  // Sorted, because B lands behind C in the file.
  expect((await writtenLines()).toSorted()).toEqual(['1000 A', '2000 B', '3000 C'])
})

test.each(['', 'fr'])(
  'what is recognised during the upload reaches the service, also when it still waits for its translation (%s)',
  async (language) => {
    // With 'fr' no translation ever comes, so the sentence must be uploaded without one.
    translationLanguage.value = language
    const { id } = await createLocalRecord({ name: 'Talk', status: 'recording' })
    // The key of the upload is kept in a local record, so this test needs a real one.
    recordId.value = id
    const uploads: string[][] = []
    vi.mocked(sharedUploadManager.uploadFiles).mockImplementation(async (files) => {
      uploads.push((await fileContent()).map(line))
      // Arrives while the upload runs and makes the file grow. In the second upload the same words
      // change nothing, so there is no third.
      said(1000, 'A B', true)()
      const stored = { status: 'SUCCESS', key: 'transcript', url: '', progress: 100 } as const
      return files.map((fileInfo) => ({ fileInfo, taskId: '', ...stored }))
    })
    said(1000, 'A')()
    await finishTranscript()
    // Each upload has one version of the sentence, as dropOldVersions has removed the older ones
    // before it.
    expect(uploads).toEqual([['1000 A'], ['1000 A B']])

    // The upload queue sends what comes after that.
    const uploadedAs = () => findLocalRecord(id)?.transcription_file_path_oss_key
    expect(uploadedAs()).toBe('transcript')
    said(1000, 'A B C', true)()
    // A write after the upload clears the key in the record. It is queued, hence the poll.
    await expect.poll(uploadedAs).toBe('')
  },
)

test('the service is answered only while there is a recording', () => {
  receive({ type: 'disconnect' })
  receive({ type: 'reconnect_success' })
  recordingStatus.value = 'stopped'
  receive({ type: 'disconnect' })
  receive({ type: 'pause' })
  // Two answers for four messages: once the status is 'stopped', neither "disconnect" nor "pause"
  // gets one. The duration is 0 because no time was recorded.
  expect(reply.mock.calls.map(([text]) => JSON.parse(text))).toEqual([
    { type: 'reconnect', session_id: 'rec_1' },
    { type: 'duration', duration_ms: 0 },
  ])
  // The first is no JSON at all, the second is valid JSON but an array; neither may throw.
  expect([parseTranscriptionMessage('pong'), parseTranscriptionMessage('["pong"]')]).toEqual([
    undefined,
    undefined,
  ])
})
