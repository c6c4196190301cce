/*
 * Drives a real transcript store against a small service kept in this module, which stands in for
 * the request function. A test sets what the service holds, lets the store load, then changes it
 * behind the store's back to play another user, a lost answer or a slow one. It then checks the
 * store's state, the writes in `sent` and the questions put to the host. The order matters
 * throughout: what is set before a load is what the user has seen, what is set after it is news to
 * the store.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { translate } from '@/common/i18n'
import { apiRequest, type ApiRequestOptions } from '@/common/request'
import type { DetailHost } from './detailHost'
import { createTranscriptStore, type TranscriptHost } from './transcriptStore'

// With `spy`, the module keeps its exports but wraps them, so that `apiRequest` can be given
// another implementation before each test and its calls can be counted.
vi.mock('@/common/request', { spy: true })

/** What the service holds: longer texts and slower answers than its own ones. */
interface Row {
  sentenceid: number
  /**
   * A sentence is known by channel and id together: two channels may use the same id, as one of
   * the tests below does.
   */
  channel_id: number
  begintime: number
  speakerid: number
  text: string
  translations?: Record<string, string>
}
/**
 * Tests put a new array here instead of changing rows, and a page is cut from it when the request
 * is answered, not when the store was opened.
 */
let rows: Row[] = []
let tasks: { language: string; status: string }[] = []
/**
 * Holds writes that got as far as the usual answers. A write that `odd` answers with a value, or
 * that a test's own mock answers by itself, isn't listed here.
 */
let sent: Pick<ApiRequestOptions, 'method' | 'url' | 'data'>[] = []
/** Answers in place of the usual ones, by the end of the address. */
let odd: Record<string, () => unknown> = {}

/**
 * Ids count from 0 and equal the position in the list; sentences begin a second apart, so `say(3)`
 * begins at 0, 1000 and 2000. A test that wants a single sentence to differ does so by its id in
 * `text`.
 */
const say = (count: number, text = (id: number) => `Sentence ${id}.`): Row[] =>
  Array.from({ length: count }, (_, id) => ({
    sentenceid: id,
    channel_id: 0,
    begintime: id * 1000,
    speakerid: 0,
    text: text(id),
  }))

/** In place of an answer: it never came. */
const lost = Symbol('lost')

/**
 * Looks into `odd` first and then falls back on the usual answers. Writes are noted but don't
 * change `rows`: when a saved text shows in the state afterwards, it is the store that put it
 * there, unless the test changes `rows` as well.
 */
async function answer({ method, url, data }: ApiRequestOptions) {
  const end = Object.keys(odd).find((one) => url.endsWith(one))
  if (end) {
    // Awaited, so that an entry can hold the answer back. An entry that gives undefined only
    // watches or delays: the request goes on to the usual answer, made from what `rows` holds by
    // then.
    const given = await odd[end]?.()
    if (given === lost) return { code: -1, message: '', data: null }
    if (given !== undefined) return { code: 200, message: '', data: given }
  }
  const body = (data ?? {}) as { offset?: number; limit?: number; translation_language?: string }
  if (method !== 'GET') sent.push({ method, url, data })
  if (url.startsWith('api/transcript/')) {
    const { offset = 0, limit = 0, translation_language: language = '' } = body
    // The offset counts places in the list, not ids, and a page beyond the end comes back empty.
    // With 250 rows, offset 200 and limit 100 give the last 50.
    const sentences = rows.slice(offset, offset + limit).map((row) => ({
      ...row,
      translation_text: row.translations?.[language] ?? '',
    }))
    return { code: 200, message: '', data: { transcripts: { sentences } } }
  }
  if (url.endsWith('/translations')) return { code: 200, message: '', data: { list: tasks } }
  return { code: 200, message: '', data: {} }
}

// `rows` stays as the last test left it, so each test sets its own. The implementation has to be
// put back because some tests replace it with one of their own.
beforeEach(() => {
  sent = []
  tasks = []
  odd = {}
  vi.mocked(apiRequest).mockImplementation(answer)
})

const target = { id: 'one', share: false }
/**
 * Shared by the tests and not cleared here; those that count notices pass a function of their own.
 */
const notify = vi.fn<DetailHost['notify']>()

/**
 * By default the user is signed in, online and allowed everything. What a test passes comes last
 * in the object and so replaces the default.
 */
function openStore(host: Partial<TranscriptHost> = {}) {
  return createTranscriptStore({
    identity: () => 'me',
    online: () => true,
    loggedIn: () => true,
    authorize: async () => true,
    denied: async () => false,
    notify,
    failedText: () => 'failed',
    ...host,
  })
}

/**
 * Once this returns the sentences are there, but what is loaded beside them may still be on its
 * way; tests that need it wait for it.
 */
async function openLoaded(host?: Partial<TranscriptHost>) {
  const store = openStore(host)
  await store.load(target)
  expect(store.state.status).toBe('ready')
  return store
}

/** Doesn't wait for what is written meanwhile. */
async function openLoadedSoon() {
  // Not awaited on purpose: `loaded` turns true as soon as all sentences are there, which can be
  // before the load itself ends.
  const store = openStore()
  void store.load(target)
  await vi.waitFor(() => expect(store.state.loaded).toBe(true))
  return store
}

/** Holds back the answers to an address until it is called. */
function hold(end: string) {
  // The promise runs its function at once, so `goOn` is already the real resolver when the release
  // function is returned.
  let goOn = () => {}
  const waiting = new Promise<void>((resolve) => (goOn = resolve))
  odd[end] = () => waiting
  return () => {
    // Requests that wait already go on to the usual answer, since the promise gives undefined;
    // later ones no longer find an entry.
    delete odd[end]
    goOn()
  }
}

test('the first sentences can be read before the others come, and all stay until they have come again', async () => {
  rows = say(250)
  const store = openStore()
  // There is none yet while the service still listens.
  const all = rows
  rows = []
  await store.load(target)
  rows = all
  const lengths: number[] = []
  const noteLength = () => {
    const { length } = store.state.sentences
    if (lengths.at(-1) !== length) lengths.push(length)
  }
  // Notes how many sentences can be read at the moment of each request, which shows the steps in
  // between that the end of a load would hide.
  vi.mocked(apiRequest).mockImplementation((options) => {
    noteLength()
    return answer(options)
  })
  await store.load(target)
  rows = say(130)
  await store.load(target)
  // Nothing at first, then the first page of 100, then all 250 together, without a step at 200.
  // The shorter transcript replaces them in one go: were the old ones dropped early, a 0 or a 100
  // would stand between 250 and 130.
  expect(lengths).toEqual([0, 100, 250, 130])
  expect(store.state.loaded).toBe(true)

  // What reads the same stays where it is.
  const { sentences } = store.state
  await store.load(target)
  // The very same array, not an equal one: whoever compares by identity sees no change when
  // nothing has changed.
  expect(store.state.sentences).toBe(sentences)
  rows = say(130, (id) => (id ? `Sentence ${id}.` : 'First'))
  await store.load(target)
  expect(store.state.sentences[0]?.text).toBe('First')
})

test('what others corrected meanwhile is read again where somebody looks', async () => {
  rows = say(250)
  const store = await openLoaded()
  // Returns undefined, so it counts the reads of the transcript while the usual answer still
  // comes.
  const asked = vi.fn<() => unknown>()
  odd['transcript/one'] = asked
  const look = async (from: number, to: number) => {
    const [first, last] = [store.state.sentences[from], store.state.sentences[to]]
    if (first && last) await store.look(first, last)
  }
  const comeBack = async () => {
    store.suspend()
    await store.resume(target)
  }
  // Nobody has been away yet, so no page is in doubt and looking at the whole transcript costs no
  // request.
  await look(0, 249)
  expect(asked).not.toHaveBeenCalled()

  rows = say(250, (id) => `Corrected ${id}.`)
  const [before] = store.state.sentences
  await comeBack()
  expect(asked).not.toHaveBeenCalled()
  await look(95, 99)
  await look(96, 101)
  await look(99, 102)
  // Coming back asks nothing by itself. Looking at 95 to 99 reads the page from 0, looking at 96
  // to 101 adds the page from 100, and 99 to 102 lies in two pages that are fresh again. Hence two
  // requests, and sentence 200 still reads as before.
  expect(asked).toHaveBeenCalledTimes(2)
  const texts = [0, 199, 200].map((at) => store.state.sentences[at]?.text)
  expect(texts).toEqual(['Corrected 0.', 'Corrected 199.', 'Sentence 200.'])
  // A corrected sentence is a new object; the old one stays as it was for whoever still holds it.
  expect(store.state.sentences[0]).not.toBe(before)

  // Others have told the speakers apart: then no page goes with the ones from before.
  rows = rows.map((row) => ({ ...row, speakerid: 1 }))
  await comeBack()
  // Only the first page is looked at, yet sentence 249 has to get its new speaker too: one page
  // with new numbers beside others with old ones would mix up who speaks.
  await look(0, 5)
  await vi.waitFor(() => expect(store.state.sentences[249]?.speakerid).toBe(1))
  expect(store.state.doubtful.size).toBe(0)
  // Lets the reload end first, so that its requests don't take the lost answer that is meant for
  // the next look.
  await vi.waitFor(() => expect(store.state.loadingResources || store.state.loading).toBe(false))

  // A lost answer leaves nothing old either.
  rows = say(250, (id) => `Corrected ${id} again.`).map((row) => ({ ...row, speakerid: 1 }))
  await comeBack()
  // Only the next read is lost. The store then reads the whole transcript, which is why sentence
  // 249, far from where the user looks, is new as well.
  asked.mockReturnValueOnce(lost)
  await look(0, 5)
  await vi.waitFor(() => expect(store.state.sentences[249]?.text).toBe('Corrected 249 again.'))
})

test('a transcript that is being made anew replaces nothing until it is there', async () => {
  rows = say(130)
  const changed = vi.fn<() => void>()
  const store = await openLoaded({ changed })
  // An empty list together with "processing" means that the text is still to come, not that the
  // transcript has become empty.
  const coming = { transcript_status: 'processing', transcripts: { sentences: [] } }
  odd['transcript/one'] = () => coming
  await store.load(target)
  expect(store.state).toMatchObject({ status: 'ready', error: '' })
  expect(store.state.sentences).toHaveLength(130)
  expect(changed).toHaveBeenCalled()
  // The old text can still be read but not written to: both ways of replacing give up before
  // anything is sent.
  expect(await store.replaceAll(target, 'Sentence', 'Line')).toBe(false)
  expect(await store.replaceCurrent(target, 'Sentence', 'Line', 0)).toBe(false)
  expect(sent).toEqual([])

  store.suspend()
  odd = {}
  rows = say(120)
  // Nobody looks at a page here, and still all 120 sentences come: after a load that found the
  // text unfinished, coming back reads everything at once.
  await store.resume(target)
  expect(store.state.sentences).toHaveLength(120)
})

test('a transcript that the service works on again can be read if it is there', async () => {
  rows = say(2)
  // The status alone doesn't decide: sentences that come along with it are shown. This entry
  // ignores offset and limit, which does no harm with two sentences, since they don't fill a page.
  odd['transcript/one'] = () => ({ transcript_status: 'error', transcripts: { sentences: rows } })
  const store = await openLoaded()
  expect(store.state.sentences).toHaveLength(2)
})

test('what was missing for want of a network comes when its reader is back', async () => {
  rows = say(2)
  let isOnline = true
  const store = await openLoaded({ online: () => isOnline })
  isOnline = false
  await store.load(target)
  expect(store.state).toMatchObject({ status: 'offline', error: 'failed' })
  store.suspend()
  isOnline = true
  await store.resume(target)
  expect(store.state).toMatchObject({ status: 'ready', error: '' })
})

test('a service that knows no pages is no endless transcript', async () => {
  rows = say(100)
  // Gives the same full page of 100 whatever the offset, so there would always seem to be one
  // more. The load has to end with an error instead of asking forever.
  odd['transcript/one'] = () => ({ transcripts: { sentences: rows } })
  const store = openStore()
  await store.load(target)
  expect(store.state.status).toBe('error')
})

test('sentences of two channels keep apart, and each is corrected on its own', async () => {
  // Both get the id 7, in channels 0 and 1, so that only the channel tells them apart.
  rows = say(2).map((row) => ({ ...row, sentenceid: 7, channel_id: row.sentenceid }))
  const store = await openLoaded()
  expect(store.state.sentences).toHaveLength(2)
  expect(await store.saveSentence(target, 7, 'New', null, null, 1)).toBe(true)
  expect(store.state.sentences.map(({ text }) => text)).toEqual(['Sentence 0.', 'New'])
  expect(sent).toMatchObject([
    { method: 'PUT', data: { channel_id: 1, sentences: [{ sentence_id: 7, text: 'New' }] } },
  ])
})

// In order: nobody has touched the text, so it is sent unasked; somebody has already written the
// same, so it counts as saved without a request; somebody has written something else, and the
// user's answer decides whether it is replaced or shown.
test.each([
  { theirs: 'Sentence 0.', asked: 0, saved: true, sends: 1, reads: 'Mine' },
  { theirs: 'Mine', asked: 0, saved: true, sends: 0, reads: 'Mine' },
  { theirs: 'Theirs', asked: 1, agree: true, saved: true, sends: 1, reads: 'Mine' },
  { theirs: 'Theirs', asked: 1, agree: false, saved: false, sends: 0, reads: 'Theirs' },
])(
  'saving over $theirs, agreeing: $agree',
  async ({ theirs, asked, agree, saved, sends, reads }) => {
    rows = say(3)
    const confirmOverwrite = vi.fn<(text: string) => Promise<boolean>>(async () => agree === true)
    const store = await openLoaded({ confirmOverwrite })
    rows = say(3, (id) => (id ? `Sentence ${id}.` : theirs))
    expect(await store.saveSentence(target, 0, 'Mine')).toBe(saved)
    expect(confirmOverwrite).toHaveBeenCalledTimes(asked)
    expect(sent).toHaveLength(sends)
    expect(store.state.sentences[0]?.text).toBe(reads)
    expect(store.state.saving).toBe(false)
  },
)

test('a correction whose answer got lost is the user’s own, whether that can be read or not', async () => {
  rows = say(1)
  const confirmOverwrite = vi.fn<(text: string) => Promise<boolean>>()
  const store = await openLoaded({ confirmOverwrite })
  let hasArrived = false
  vi.mocked(apiRequest).mockImplementation(async (request) => {
    // The correction reaches the service but its answer is lost, and from then on reads are lost
    // too. So the store can't find out how the write ended and has to tell the user that it is
    // unclear.
    if (request.method === 'GET' && !hasArrived) return answer(request)
    rows = say(1, () => 'First')
    hasArrived = true
    return { code: -1, message: '', data: null }
  })
  expect(await store.saveSentence(target, 0, 'First')).toBe(false)
  expect(notify).toHaveBeenLastCalledWith(translate('menu.unclear'))
  vi.mocked(apiRequest).mockImplementation(answer)
  // The service now reads "First", which isn't what was loaded. It is what this user sent before,
  // though, so there is nobody to ask about.
  expect(await store.saveSentence(target, 0, 'Second')).toBe(true)
  expect(confirmOverwrite).not.toHaveBeenCalled()
})

test('a sentence that came anew while it was edited is not replaced unasked', async () => {
  rows = say(1)
  const confirmOverwrite = vi.fn<(text: string) => Promise<boolean>>(async () => false)
  const store = await openLoaded({ confirmOverwrite })
  const [begun] = store.state.sentences
  rows = say(1, () => 'Theirs')
  await store.load(target)
  // By now the store and the service both read "Theirs", so comparing these two would show no
  // conflict. The sentence as it was when editing began, passed last, is what reveals it.
  expect(await store.saveSentence(target, 0, 'Mine', null, null, 0, begun)).toBe(false)
  expect(confirmOverwrite).toHaveBeenCalledWith('Theirs')
  expect(sent).toEqual([])
})

test('a sentence that changes again while the user thinks is asked about again', async () => {
  rows = say(150)
  const seen: string[] = []
  const store = await openLoaded({
    async confirmOverwrite(text) {
      seen.push(text)
      // Changes the text while the question is open. Consent to replace "Theirs" doesn't cover
      // "Newer", so the store asks once more; the third look finds "Newer" again and the text is
      // saved.
      rows = say(150, () => 'Newer')
      return true
    },
  })
  rows = say(150, () => 'Theirs')
  expect(await store.saveSentence(target, 120, 'Mine')).toBe(true)
  expect(seen).toEqual(['Theirs', 'Newer'])
  expect(store.state.sentences[120]?.text).toBe('Mine')
})

test('replacing takes texts literally, and as they read now', async () => {
  rows = say(120, (id) => (id === 110 ? 'a.b and A.B' : 'a-b'))
  const store = await openLoaded()
  rows = say(120, (id) => (id >= 110 ? 'a.b and A.B' : 'a-b'))
  // Upper and lower case don't matter, but the dot matches only a dot, so "a-b" stays, and "$&" is
  // put in as it is instead of standing for the match. Sentences 111 to 119 got the text after the
  // load and are replaced as well, in the same request.
  expect(await store.replaceAll(target, 'A.b', '$&')).toBe(true)
  expect(store.state.sentences.slice(109, 112).map(({ text }) => text)).toEqual([
    'a-b',
    '$& and $&',
    '$& and $&',
  ])
  expect(sent).toHaveLength(1)
  expect(await store.replaceAll(target, 'nowhere', 'x')).toBe(false)
  expect(sent).toHaveLength(1)
})

test('what was replaced although its answer got lost isn’t replaced twice', async () => {
  rows = say(4, () => 'cat cat').map((row) => ({ ...row, channel_id: row.sentenceid % 2 }))
  const store = await openLoaded()
  let losses = 0
  // Here writes do change `rows`, even when their answer is then lost. `losses` says how many of
  // the next writes get no answer.
  vi.mocked(apiRequest).mockImplementation(async (request) => {
    if (request.method === 'GET') return answer(request)
    const { channel_id: channel, sentences } = request.data as {
      channel_id: number
      sentences: { sentence_id: number; text: string }[]
    }
    for (const { sentence_id: id, text } of sentences) {
      rows = rows.map((row) =>
        row.sentenceid === id && row.channel_id === channel ? { ...row, text } : row,
      )
    }
    return losses-- > 0 ? { code: -1, message: '', data: null } : answer(request)
  })
  const texts = () => rows.map(({ text }) => text)

  losses = 1
  // The new text contains the old one, so sending the replacement again on the text as it reads
  // now would do it twice. The store has to see that "cats cat" is already the result, and counts
  // it as done.
  expect(await store.replaceCurrent(target, 'cat', 'cats', 0)).toBe(true)
  expect(texts()).toEqual(['cats cat', 'cat cat', 'cat cat', 'cat cat'])

  losses = 2
  rows = rows.map((row) => ({ ...row, text: 'dog' }))
  await store.load(target)
  // A request names one channel, so these four sentences need at least two, and both losses can
  // fall into the first call. The second call has to finish what is left without making "dogss" of
  // what has arrived.
  expect(await store.replaceAll(target, 'dog', 'dogs')).toBe(false)
  expect(await store.replaceAll(target, 'dog', 'dogs')).toBe(true)
  expect(texts()).toEqual(['dogs', 'dogs', 'dogs', 'dogs'])
  expect(store.state.sentences.map(({ text }) => text)).toEqual(texts())
})

// Leaving the page doesn't cancel a change that the user has ordered, even if it is still reading
// the text it applies to. Only a change of user does, since it would otherwise be written in
// somebody else's name.
test.each([
  { until: 'another page covers this one', leave: 'suspend', next: 'me', sends: 1 },
  { until: 'the page is closed', leave: 'invalidate', next: 'me', sends: 1 },
  { until: 'somebody else signs in', leave: 'invalidate', next: 'somebody', sends: 0 },
  { until: 'the phone is locked', leave: 'suspend', next: 'me', sends: 1, isOne: true },
] as const)('a change that still reads when $until', async ({ leave, next, sends, ...what }) => {
  const isOne = 'isOne' in what
  rows = say(150)
  let user: string = 'me'
  const store = await openLoaded({ identity: () => user })
  const goOn = hold('transcript/one')
  const requests = vi.mocked(apiRequest).mock.calls.length
  const ended = isOne
    ? store.saveSentence(target, 0, 'Mine')
    : store.replaceAll(target, 'Sentence', 'Line')
  // Waits until the change has asked for the current text and hangs there; leaving earlier or
  // later would test another moment. The calls are counted from `requests` because loading has
  // made some already.
  await vi.waitFor(() => expect(apiRequest).toHaveBeenCalledTimes(requests + 1))
  store[leave]()
  user = next
  goOn()
  await ended
  expect(sent).toHaveLength(sends)
})

test('of sentences that begin together, the one that holds the text is replaced', async () => {
  rows = say(2, (id) => ['yes', 'no'][id] ?? '').map((row) => ({ ...row, begintime: 0 }))
  const store = await openLoaded()
  // The 0 is the time at which the sentence begins, which both share. Taking the first one found
  // would look for "no" in "yes" and replace nothing.
  expect(await store.replaceCurrent(target, 'no', 'maybe', 0)).toBe(true)
  expect(store.state.sentences.map(({ text }) => text)).toEqual(['yes', 'maybe'])
})

test('a picture goes when it was deleted elsewhere, too', async () => {
  rows = say(1)
  const pictures = ['p1', 'p2'].map((id) => ({
    public_id: id,
    file_url: `${id}.png`,
    time_point: 0,
  }))
  // Matches the list alone: the address of a single picture ends in its id, so deleting one gets
  // the usual answer and is noted in `sent`.
  odd['api/attachments'] = () => ({ attachments: pictures, total: 2 })
  const store = await openLoaded()
  await vi.waitFor(() => expect(store.state.attachments).toHaveLength(2))
  expect(await store.deleteAttachment(target, 'p1')).toBe(true)
  expect(sent).toMatchObject([{ method: 'DELETE', url: 'api/attachments/p1' }])

  // Answers the next request, past `answer` and `sent`. A picture that is already gone is what the
  // user wanted, so the 404 counts as success and it leaves the list.
  vi.mocked(apiRequest).mockResolvedValueOnce({ code: 404, message: 'gone', data: null })
  expect(await store.deleteAttachment(target, 'p2')).toBe(true)
  expect(store.state.attachments).toEqual([])
})

test('the page looks again at a record that is gone when a sentence is saved', async () => {
  rows = say(1)
  const changed = vi.fn<() => void>()
  const store = await openLoaded({ changed })
  vi.mocked(apiRequest).mockResolvedValueOnce({ code: 404, message: 'gone', data: null })
  expect(await store.saveSentence(target, 0, 'Too late.')).toBe(false)
  expect(changed).toHaveBeenCalledOnce()
})

test('a load that a write ended runs again', async () => {
  rows = say(150)
  const store = await openLoaded()
  const goOn = hold('transcript/one')
  const ended = store.load(target)
  // Naming a speaker uses another address and so isn't held up. It ends the load that waits, and
  // the store has to start another by itself to get to 160 sentences.
  expect(await store.saveSpeaker(target, 0, 'Mia')).toBe(true)
  rows = say(160)
  goOn()
  await ended
  await vi.waitFor(() => expect(store.state.sentences).toHaveLength(160))
  expect(store.state.loading).toBe(false)
})

test('a translation that the service finishes is shown', async () => {
  rows = say(2)
  odd['languages?mode=flash'] = () => [{ code: 'fr', label: 'Français' }]
  const store = await openLoaded()
  await store.loadTranslationLanguages()
  // Only "fr" is offered, so "de" is refused.
  expect(await store.selectTranslation(target, 'de')).toBe(false)
  tasks = [{ language: 'fr', status: 'processing' }]
  expect(await store.selectTranslation(target, 'fr')).toBe(true)
  expect(store.state).toMatchObject({ pollingTranslation: true, processingCodes: ['fr'] })

  tasks = [{ language: 'fr', status: 'success' }]
  rows = rows.map((row) => ({ ...row, translations: { fr: 'Oui' } }))
  // Called directly, so that the test doesn't have to wait for the next poll. Once the task is
  // done the transcript is read again in French, which may end after this call does, hence the
  // wait below.
  await store.refreshTranslationTasks(target)
  await vi.waitFor(() => expect(store.state.sentences[0]?.translation_text).toBe('Oui'))
  expect(store.state).toMatchObject({ pollingTranslation: false, translatedCodes: ['fr'] })
})

test('a translation that fails is reported and can be ordered again, and the last one stays in sight', async () => {
  rows = say(1).map((row) => ({ ...row, translations: { en: 'Yes' } }))
  odd['languages?mode=flash'] = () => [{ code: 'fr', label: 'Français' }]
  const told = vi.fn<DetailHost['notify']>()
  const store = openStore({ notify: told })
  await store.load({ ...target, language: 'en' })
  await store.loadTranslationLanguages()
  tasks = [{ language: 'fr', status: 'failed' }]
  // True says that the order was taken, not that the translation succeeded; the failure is told by
  // a notice. It doesn't block the language, so the second choice sends a second order.
  expect(await store.selectTranslation(target, 'fr')).toBe(true)
  expect(told).toHaveBeenCalledOnce()
  expect(store.state.translatedCodes).toEqual(['en'])
  expect(store.state.sentences[0]?.translations).toEqual({ en: 'Yes' })
  expect(await store.selectTranslation(target, 'fr')).toBe(true)
  expect(sent).toHaveLength(2)
})

test('what arrives after the user has left is dropped, and comes when they are back', async () => {
  rows = say(2)
  const store = openStore()
  const goOn = hold('transcript/one')
  const first = store.load(target)
  store.suspend()
  goOn()
  await first
  // The held answer carries two sentences, but they belong to a visit that is over. `loading` has
  // to be false all the same, or coming back would find a load that seems to run.
  expect(store.state).toMatchObject({ sentences: [], loading: false })
  await store.resume(target)
  expect(store.state.sentences).toHaveLength(2)
})

test('a name that somebody else gave a speaker is not replaced unasked', async () => {
  rows = say(1)
  const confirmOverwrite = vi.fn<(text: string) => Promise<boolean>>(async () => false)
  const store = await openLoaded({ confirmOverwrite })
  // The edit starts while the speaker has no name, and the other name appears afterwards, so
  // saving has to compare with what was there at the start.
  const edit = store.prepareSpeakerEdit(target, 0)
  odd['speaker-name-map/one'] = () => ({ speaker_name_map: [{ speaker_id: 0, name: 'Theirs' }] })
  expect(await edit?.save('Mine')).toBe(false)
  expect(confirmOverwrite).toHaveBeenCalledExactlyOnceWith('Theirs')
  expect(store.state.speakerNames).toEqual({ 0: 'Theirs' })
  expect(sent).toEqual([])
  expect(await edit?.save('Theirs')).toBe(true)
})

test('speakers are told apart and named although no answer came, and no tap is dropped meanwhile', async () => {
  rows = say(2)
  const told = vi.fn<DetailHost['notify']>()
  const store = await openLoaded({ notify: told })
  // Loses one answer only: the entry removes itself after `then` has made the change, so what the
  // store reads next shows that the write has arrived.
  const lose = (end: string, then: () => void) => {
    odd[end] = () => {
      then()
      delete odd[end]
      return lost
    }
  }
  const names: object[] = []
  odd['speaker-name-map/one'] = () => ({ speaker_name_map: names })
  lose('audio/speaker-name-map', () => names.push({ speaker_id: 0, name: 'Mia' }))
  // Started together, without waiting for the first: the second write has to queue behind it
  // rather than be refused because one is running.
  const ended = Promise.all([
    store.saveSpeaker(target, 0, 'Mia'),
    store.saveSentence(target, 1, 'Corrected'),
  ])
  expect(await ended).toEqual([true, true])
  expect(store.state.speakerNames).toEqual({ 0: 'Mia' })
  expect(store.state.sentences[1]?.text).toBe('Corrected')

  const detail = { public_id: 'one', file_name: 'One', transcript_status: 'success' }
  odd['audio-detail/one'] = () => detail
  lose('retranscript/one', () => (detail.transcript_status = 'processing'))
  expect(await store.submitSpeaker(target)).toBe(true)
  expect(store.state.speakerTaskStatus).toBe('processing')

  odd['languages?mode=flash'] = () => [{ code: 'fr', label: 'Français' }]
  await store.loadTranslationLanguages()
  // Both losses could be cleared up by reading again, so the user hears nothing of them.
  expect(told).not.toHaveBeenCalled()
  expect(await store.selectTranslation(target, 'fr')).toBe(false)
  expect(told).toHaveBeenCalledExactlyOnceWith(translate('detail.translation.speakersFirst'))
  store.invalidate()
})

test('a transcript that is opened while a change is under way shows it once it has arrived', async () => {
  rows = say(1)
  const first = await openLoaded()
  const goOn = hold('transcript/sentences')
  const saving = first.saveSentence(target, 0, 'New')
  await vi.waitFor(() => expect(sent).toHaveLength(0))
  first.invalidate()
  const next = await openLoadedSoon()
  expect(next.state.sentences[0]?.text).toBe('Sentence 0.')
  // Plays the arrival of the write by hand. The second store isn't told to load again; it has to
  // learn by itself that the change begun in the first one has ended.
  rows = say(1, () => 'New')
  goOn()
  expect(await saving).toBe(true)
  await vi.waitFor(() => expect(next.state.sentences[0]?.text).toBe('New'))
})

test('a name that is typed doesn’t keep the picture of who was named before', async () => {
  rows = say(1)
  const anna = { speaker_id: 0, name: 'Anna', avatar: 'anna.png' }
  odd['speaker-name-map/one'] = () => ({ speaker_name_map: [anna] })
  const store = await openLoaded()
  await vi.waitFor(() => expect(store.state.speakerAvatars).toEqual({ 0: 'anna.png' }))
  // The service answers with an empty picture, and that has to replace "anna.png" instead of being
  // taken for "no news".
  odd['audio/speaker-name-map'] = () => ({ speaker_id: 0, name: 'Mia', avatar: '' })
  expect(await store.saveSpeaker(target, 0, 'Mia')).toBe(true)
  expect(store.state.speakerAvatars).toEqual({ 0: '' })
})

test('one sentence can be given to a new speaker', async () => {
  rows = say(2)
  const store = await openLoaded()
  const [first] = store.state.sentences
  odd['sentence/speaker'] = () => ({ speaker_id: 3, name: 'Mia', avatar: '' })
  expect(store.prepareSpeakerEdit(target, -1)).toBeNull()
  const edit = store.prepareSpeakerEdit(target, 0, first)
  // A name of 51 characters is too long, and the same edit can still be used with a shorter one
  // afterwards.
  expect(await edit?.save('x'.repeat(51), 'current')).toBe(false)
  expect(await edit?.save('Mia', 'current')).toBe(true)
  // With "current" only the sentence that the edit was opened on moves to speaker 3; the other one
  // keeps speaker 0, who stays without a name.
  expect(store.state.sentences.map(({ speakerid }) => speakerid)).toEqual([3, 0])
  expect(store.state.speakerNames).toEqual({ 3: 'Mia' })
})
