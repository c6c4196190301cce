/*
 * Follows transcripts from live speech and uploads through corrections, translations, repeated
 * processing and the naming of speakers. The hooks give each test a service with a data folder of
 * its own, sign Lena in and put the first recording of her list into `id`. The helpers read and
 * edit whichever recording `id` names, so tests assign it anew to turn to another one. Processing
 * is awaited by moving the faked clock with `later`, and `trouble` makes it fail.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { knownSentence, sentenceAfter } from '../speech/conversations.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { connect, newSession, sound } from '../testing/speech.ts'

const { lena, david, anna } = people

let dataFolder: string
let service: ServiceAndPhone
/**
 * Shared by `sentences`, `edit` and most requests below. After signing in as somebody else it
 * still names the same recording, which is how tests check that others are kept out.
 */
let id: string
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)
const signIn = (person: { phone: string }) => service.phone.signIn(person.phone)

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  // The folder is new for each test, and is removed only after the service that uses it has
  // stopped.
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-transcripts-'))
  service = await startServiceAndPhone({ dataFolder })
  await signIn(lena)
  id = await newest()
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

/**
 * Times are in milliseconds from the start of the recording. The words, each followed by its
 * punctuation, join up to `text`, and `translation_text` is empty where there is no translation.
 */
interface Sentence {
  sentenceid: number
  speakerid: number
  begintime: number
  endtime: number
  text: string
  words: { text: string; punctuation: string; begintime: number; endtime: number }[]
  translation_text: string
}

/**
 * Takes the first recording in the list of the space that the phone is in, so it has to run after
 * signing in or entering a team. An empty list gives an empty ID.
 */
async function newest() {
  const [record] = (await call('GET', 'api/audio-list')).data.list as { public_id: string }[]
  return record?.public_id ?? ''
}

async function sentences(language = '') {
  const path = `api/transcript/${id}?offset=0&limit=100&translation_language=${language}`
  const { transcripts } = (await call('GET', path)).data as {
    transcripts: { sentences: Sentence[] }
  }
  return transcripts.sentences
}

/**
 * Sends all given sentences in one request, which is what lets a test see that one wrong sentence
 * holds back the others.
 */
const edit = (...some: object[]) =>
  call('PUT', `api/audio/${id}/transcript/sentences`, { channel_id: 0, sentences: some })
/**
 * What is set when a job is submitted decides its outcome. Tests can therefore go back to "none"
 * at once and still see the job fail later.
 */
const trouble = (body: string) =>
  fetch(`${service.phone.hosts}/asr/trouble`, { method: 'POST', body })
/**
 * Returns the key, so that an upload can stand right where the order needs the key.
 */
const upload = async (key: string, text: string) => {
  await service.phone.post(await service.phone.signedForm(key), new Blob([text]))
  return key
}
/**
 * Nothing really waits: the clock jumps, and the next request finds the work done. The tests allow
 * 6 seconds for a translation and 9 for a transcript.
 */
const later = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

/**
 * Uses the first team of whoever is signed in. From then on the phone sends the team token, so
 * `call` works in the space of the team until the next sign-in.
 */
async function enterTeam() {
  const [team] = (await call('GET', 'api/teams')).data.list as { public_id: string }[]
  const { data } = await call('POST', `api/teams/${team?.public_id}/switch`)
  service.phone.use(String(data.team_token))
}

test('a corrected sentence gets words that fill its time, and all or none are corrected', async () => {
  // Sentence 0 exists and 999 does not, so the request is refused and sentence 0 must remain as it
  // was.
  const [first] = await sentences()
  expect(
    await edit({ sentence_id: 0, text: 'Lost' }, { sentence_id: 999, text: 'x' }),
  ).toMatchObject({
    code: 400,
  })
  expect((await sentences())[0]).toEqual(first)

  // The tags come back as they were typed. The text is new, but the sentence keeps its begin and
  // end, and the new words start where it starts.
  const text = '大家好，<i>欢迎</i>来开会。'
  await edit({ sentence_id: 0, text }, { sentence_id: 1, text: '' })
  const [changed, emptied] = await sentences()
  expect(changed).toMatchObject({ text, begintime: first?.begintime, endtime: first?.endtime })
  expect(changed?.words.map((word) => word.text + word.punctuation).join('')).toBe(text)
  expect(changed?.words[0]?.begintime).toBe(first?.begintime)
  // An empty text leaves the sentence in its place without words, so the numbers of the others do
  // not shift.
  expect(emptied).toMatchObject({ text: '', words: [] })
  // Five characters 5000 times make 25,000, more than a sentence may have.
  const endless = 'word '.repeat(5000)
  expect(await edit({ sentence_id: 0, text: endless })).toMatchObject({ code: 400 })

  await signIn(anna)
  expect(await edit({ sentence_id: 0, text: 'Hers' })).toMatchObject({ code: 404 })
})

test('a translation takes a while, may fail, and keeps corrections until the speakers are told apart', async () => {
  const submit = (language: string) => call('POST', `api/translate/submit/${id}`, { language })
  const tasks = async () => (await call('GET', `api/audio/${id}/translations`)).data.list
  expect(await submit('tlh')).toMatchObject({ code: 400 })
  await trouble('fail')
  await submit('ja')
  await trouble('none')
  expect(await tasks()).toEqual([{ language: 'ja', status: 'pending' }])
  later(6)
  expect(await tasks()).toEqual([{ language: 'ja', status: 'failed' }])
  // A failed translation can be submitted again, and until it is done its texts are empty.
  await submit('ja')
  expect((await sentences('ja'))[0]?.translation_text).toBe('')
  later(6)
  expect((await sentences('ja'))[0]?.translation_text).toContain('おはよう')

  const [{ text } = { text: '' }] = await sentences()
  // The text is sent back unchanged, so only the translation is corrected. Reading without a
  // language then shows no translation at all.
  await edit({ sentence_id: 0, text, translations: { ja: 'やあ' } })
  expect((await sentences('ja'))[0]?.translation_text).toBe('やあ')
  expect((await sentences())[0]?.translation_text).toBe('')

  // Telling the speakers apart starts over: there are no sentences while it runs, and the
  // translations are gone afterwards, with the correction among them.
  expect(await call('POST', `api/retranscript/${id}`)).toMatchObject({ code: 200 })
  expect(await sentences()).toEqual([])
  later(9)
  expect(await tasks()).toEqual([])
  expect((await sentences('ja'))[0]).toMatchObject({ text, translation_text: '' })
})

test('a recording that failed keeps what people wrote, and is processed once more', async () => {
  const again = () => call('POST', `api/retry-transcript/${id}`)
  // The recording chosen by the hook did not fail, so there is nothing to retry. The next lines
  // turn to one that did.
  expect(await again()).toMatchObject({ code: 400 })
  const { list } = (await call('GET', 'api/audio-list?status=failed')).data
  id = (list as { public_id: string }[])[0]?.public_id ?? ''
  await edit({ sentence_id: 0, text: 'Mine' })
  const detail = async () => (await call('GET', `api/audio-detail/${id}`)).data
  expect(await detail()).toMatchObject({ task_status: 'failed', retry: 0 })
  expect(await again()).toMatchObject({ code: 200 })
  later(9)
  expect(await detail()).toMatchObject({ task_status: 'success', retry: 1 })
  expect((await sentences())[0]?.text).toBe('Mine')

  // Deleting the sound takes away its address only. The transcript and its corrections stay.
  await call('DELETE', `api/audio-file/${id}`)
  expect(await detail()).toMatchObject({ task_status: 'success', file_public_url: '' })
  expect((await sentences())[0]?.text).toBe('Mine')
})

test('what people said while the phone had no connection is filled in, silence is not', async () => {
  const session = await newSession(service.phone)
  const before = await connect(service.phone, session)
  before.socket.send(sound(12))
  await before.settle()
  await before.close()
  // The phone comes back 72 seconds into the recording, after sending 12. It then sends 20 seconds
  // of silence and 12 of speech, which ends at 104, where the last connection starts. That one
  // adds 12 more, hence the duration of 116.
  const back = await connect(service.phone, session, { duration: '72000' })
  for (const part of [sound(20, 0), sound(12)]) back.socket.send(part)
  await back.settle()
  await back.close()
  // This one comes after a break of a moment.
  const last = await connect(service.phone, session, { duration: '104000' })
  last.socket.send(sound(12))
  await last.settle()
  await last.close()
  // The last sentence before each break may have been cut off.
  const results = [...before.results(), ...back.results()]
  // Several results can share a beginning as a sentence grows. The map keeps the latest of them,
  // at the place of the first.
  const first = new Map(results.map((result) => [result.begin_time, result]))
  const heard = [...first.values(), ...last.sentences()]
  // Looks up the full sentence behind each live text, since a break may have left only its start.
  const whole = heard.map(({ text }) => knownSentence(text)?.words[2])
  const file = heard.map(({ begin_time, sentence_end, ...more }) =>
    JSON.stringify({ begin_time, sentence_end, ...more }),
  )
  // The transcript file is no JSON array: objects stand one after another, with a comma behind
  // each, including the last.
  const { data } = await call('POST', 'api/upload-v2', {
    oss_key: await upload('app/original/2.amr', '#!AMR'),
    transcript_oss_key: await upload('app/original/2.txt', `${file.join(',')},`),
    recording_session_id: session,
    duration: 116,
    lang: 'en',
    source: 'recording',
  })
  id = String(data.public_id)
  later(9)

  const said = await sentences()
  const texts = said.map(({ text }) => text)
  expect(texts).toEqual(expect.arrayContaining(whole))
  // A sentence that was heard live and then filled in again would appear twice and make the set
  // smaller.
  expect(new Set(texts).size).toBe(texts.length)
  const begins = said.map(({ begintime }) => begintime)
  expect(begins).toEqual(begins.toSorted((one, other) => one - other))
  // Counts the sentences that begin from `from` up to but not including `to`, both in seconds. The
  // missing minute from 12 to 72 must have more than eight, the silence from 72 to 92 none.
  const begun = (from: number, to: number) =>
    begins.filter((begin) => begin >= from * 1000 && begin < to * 1000).length
  expect(begun(12, 72)).toBeGreaterThan(8)
  expect(begun(72, 92)).toBe(0)

  // Whoever listened to the live words alone knew them by the same numbers.
  const place = texts.indexOf(whole.at(-1) ?? '')
  // Live sentences are numbered in the order they were heard, from 0. The last one keeps that
  // number, though filled sentences now stand before it, so its number and its place in the list
  // differ.
  expect(said[place]?.sentenceid).toBe(heard.length - 1)
  await edit({ sentence_id: heard.length - 1, text: 'Mine' })
  await call('POST', `api/retranscript/${id}`)
  later(9)
  const again = await sentences()
  // Processing once more yields the same sentences, and the correction is found again under its
  // number.
  expect(again.map(({ text }) => text)).toEqual(texts.with(place, 'Mine'))
})

test('a space that the recording came to later has the words behind the live ones, too', async () => {
  // The second sentence is cut to 20 characters, like one interrupted while being spoken. The live
  // words run from 0 to 4 and from 9 to 13 seconds of a recording of 60.
  const said = [0, 1].map((number) => sentenceAfter('market', number).words[2])
  const live = [said[0], said[1]?.slice(0, 20)].map((text, place) =>
    JSON.stringify({
      begin_time: place * 9000,
      sentence_end: false,
      text,
      end_time: place * 9000 + 4000,
    }),
  )
  const { data } = await call('POST', 'api/upload-v2', {
    oss_key: await upload('app/original/3.amr', '#!AMR'),
    transcript_oss_key: await upload('app/original/3.txt', `${live.join(',')},`),
    duration: 60,
    lang: 'en',
    source: 'recording',
  })
  id = String(data.public_id)
  later(9)
  const heard = await sentences()
  // The transcript must be the conversation from its start without a gap, with the cut sentence
  // made whole.
  const expected = heard.map((_, number) => sentenceAfter('market', number).words[2])
  expect(heard.map(({ text }) => text)).toEqual(expected)
  // A break between live words may have been silence.
  expect(heard[1]?.begintime).toBe(9000)
  // The live words ended at 13 seconds, so whatever reaches past 50 was filled in behind them.
  expect(heard.at(-1)?.endtime).toBeGreaterThan(50_000)
})

test('the speakers of a live transcript are told apart when somebody wants that', async () => {
  const heard = {
    begin_time: 0,
    sentence_end: true,
    end_time: 900,
    text: 'Hm',
    translation_text: 'え',
  }
  const { data } = await call('POST', 'api/upload-v2', {
    oss_key: await upload('app/original/1.amr', '#!AMR'),
    transcript_oss_key: await upload('app/original/1.txt', `${JSON.stringify(heard)},`),
    translation_language: 'ja',
    duration: 3,
    filename: 'Standup',
    source: 'recording',
  })
  id = String(data.public_id)
  later(9)
  const detail = async () => (await call('GET', `api/audio-detail/${id}`)).data
  expect(await detail()).toMatchObject({ enable_speaker: 'off', translation_language: 'ja' })
  expect(await sentences('ja')).toMatchObject([{ text: 'Hm', translation_text: 'え' }])

  // When that fails, the app hears of it, and the record stays what it was.
  await trouble('fail')
  await call('POST', `api/retranscript/${id}`)
  await trouble('none')
  later(9)
  expect(await detail()).toMatchObject({ task_status: 'success', transcript_status: 'error' })
  expect(await sentences()).toMatchObject([{ text: 'Hm' }])
  // The error shows for a while only. It is there 9 seconds after the request and gone after 19,
  // when the old transcript counts as a success again.
  later(10)
  expect(await detail()).toMatchObject({ transcript_status: 'success', enable_speaker: 'off' })

  await call('POST', `api/retranscript/${id}`)
  later(9)
  // Now that the speakers are told apart, the translation that came with the live words is
  // dropped.
  expect(await detail()).toMatchObject({ enable_speaker: 'on', translation_language: '' })
})

test('a name goes to all sentences of a voice or to one, and is proposed again', async () => {
  const names = async () => (await call('GET', `api/audio/speaker-name-map/${id}`)).data
  // Names a speaker in all sentences of that voice, by default speaker 0, while `give` below
  // changes sentence 1 alone.
  const rename = (more: object) =>
    call('POST', 'api/audio/speaker-name-map', { audio_public_id: id, speaker_id: 0, ...more })
  const candidates = async () =>
    (await call('GET', `api/audio/${id}/speaker-candidates`)).data.items as Record<
      string,
      unknown
    >[]
  const give = (target: object) =>
    call('PUT', `api/audio/${id}/transcript/sentence/speaker`, {
      channel_id: 0,
      sentence_id: 1,
      target,
    })
  // A blank name, one of 51 characters, and a speaker that the recording does not have.
  for (const wrong of [{ name: ' ' }, { name: 'x'.repeat(51) }, { name: 'Eve', speaker_id: 9 }]) {
    expect(await rename(wrong)).toMatchObject({ code: 400 })
  }
  await rename({ name: 'Mia' })
  // The recording has speakers 0 and 1, so the new one becomes 2. Only sentence 1 moves to it, and
  // its neighbours keep theirs.
  const { data: given } = await give({ type: 'new_profile', name: 'Noa' })
  expect(given).toMatchObject({ speaker_id: 2, name: 'Noa' })
  expect((await sentences()).map(({ speakerid }) => speakerid).slice(0, 3)).toEqual([0, 2, 1])
  expect(await names()).toMatchObject({
    speaker_name_map: [{ name: 'Mia' }, { speaker_id: 1 }, { name: 'Noa' }],
  })

  // Giving a name also made a profile of it, which is proposed as bound to the speaker who has it.
  const mia = (await candidates()).find(({ name }) => name === 'Mia')
  expect(mia).toMatchObject({ source_type: 'profile', bound: true, speaker_id: 0 })
  const profile = `api/speaker-profiles/${String(mia?.source_public_id)}`
  await signIn(david)
  expect(await call('DELETE', profile)).toMatchObject({ code: 404 })
  await signIn(lena)
  await call('DELETE', profile)
  // The profile is gone, but the name still stands in the recording and is proposed from there.
  expect((await candidates()).find(({ name }) => name === 'Mia')).toMatchObject({
    source_type: 'audio_speaker',
  })

  // Gives 31 different names in a row and then one of them again. No more than 30 profiles are
  // proposed.
  for (let count = 1; count <= 31; count++) await rename({ name: `Guest ${count}` })
  await rename({ name: 'Guest 15' })
  const known = (await candidates()).filter(({ source_type }) => source_type === 'profile')
  expect(known).toHaveLength(30)

  await enterTeam()
  // The phone is in the team now, where the list is another one, so `id` has to be fetched anew.
  id = await newest()
  const candidate = async (account: string) =>
    (await candidates()).find(({ source_public_id }) => source_public_id === account)
  // His name stands in the recording already.
  expect(await candidate(david.id)).toMatchObject({ bound: true, speaker_id: 1 })
  const member = await candidate(anna.id)
  expect(member).toMatchObject({ source_type: 'team_member', bound: false })
  // Members are assigned by `source_id` from the proposals, not by the public ID that `candidate`
  // searches for. A number that was not proposed is refused below.
  expect(await give({ type: 'team_member', team_member_id: member?.source_id })).toMatchObject({
    data: { name: member?.name, avatar: expect.stringContaining('http') },
  })
  expect(await give({ type: 'team_member', team_member_id: 1 })).toMatchObject({ code: 400 })

  await signIn(anna)
  await enterTeam()
  // Anna was assigned under her earlier name. The recording shows the new one, so a member's name
  // is looked up when it is read and not fixed when it is given.
  await call('PUT', 'api/team/members/me/profile', { display_name: 'Annabel' })
  expect(await names()).toMatchObject({
    speaker_name_map: expect.arrayContaining([expect.objectContaining({ name: 'Annabel' })]),
  })
})
