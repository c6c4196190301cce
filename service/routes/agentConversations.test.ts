/*
 * Checks conversations with the assistant from outside: where a question is filed, who can reach
 * it, how its files live and die, and how messages are paged. Each test gets its own service on
 * its own data folder, so that it can also look at the saved rows and uploaded files directly.
 * Date is faked but moves on with real time, and the tests push it further, because the
 * assistant's work and the deadlines depend on it. Expectations about work in the background are
 * therefore repeated until they hold.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { ask } from '../testing/agent.ts'
import { signInPerson, signInToSampleTeam } from '../testing/person.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import type { Answer } from '../testing/phoneAt.ts'
import { savedRows } from '../testing/savedRows.ts'
import { connect, newSession, sound } from '../testing/speech.ts'
import { uploadedFiles } from '../testing/uploadedFiles.ts'

type Phone = ServiceAndPhone['phone']
type Item = Record<string, unknown>

let dataFolder: string
let service: ServiceAndPhone
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-conversations-'))
  service = await startServiceAndPhone({ dataFolder })
})
// The service stops before its folder is removed, so that it no longer writes there.
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

/**
 * Takes seconds, unlike Date.now(), so a day in this file is 24 * 60 * 60.
 */
const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)
const listOf = ({ data }: Answer) => data.list as Item[]

/** The task once it is over. */
function outcome({ call }: Pick<Phone, 'call'>, task: unknown) {
  // Each attempt moves the clock on by a minute and reads the task again. The expectation throws
  // while finished_at is missing, which makes waitFor try once more, so calling this always costs
  // at least a minute of test time.
  return vi.waitFor(async () => {
    pass(60)
    const { data } = await call('GET', `api/agent/tasks/${task}`)
    expect(data.finished_at).toBeDefined()
    return data as Item & { result_json: { citations: Item[] } }
  })
}

// Follows one conversation from a running recording to the finished record. At first it hangs on
// the session, so its citation has a time and a quote but no record to point to. Once the upload
// names the same session, the conversation turns up under the new record, and it goes when the
// record is deleted.
test('what was asked while recording is in the history of the record, where its sources are', async () => {
  const { phone } = service
  await phone.signIn()
  const session = await newSession(phone)
  const recorder = await connect(phone, session, { recognition_language: 'en' })
  // Twenty seconds of sound, one second a message, to get whole sentences that an answer can
  // quote.
  for (let second = 0; second < 20; second++) recorder.socket.send(sound(1))
  await recorder.settle()
  const sentences = recorder.sentences()
  await recorder.close()

  const place = { recording_session_id: session }
  const { data } = await ask(phone, 'What was said so far?', place)
  const [cited] = (await outcome(phone, data.task_id)).result_json.citations
  const [first] = sentences
  expect(cited).toMatchObject({
    begintime: first?.begin_time,
    quote: first?.text,
    resource_ref: '',
  })
  const messages = await phone.call('GET', `api/agent/recording-sessions/${session}/messages`)
  // One question and its answer. The general list below stays empty, because this conversation
  // belongs to the session.
  expect(listOf(messages)).toHaveLength(2)
  expect(listOf(await phone.call('GET', 'api/agent/conversations'))).toEqual([])

  // The phone's file also has what began before the first whole sentence.
  const lines = [{ begin_time: 1, end_time: 2, text: 'Well' }, ...sentences].map(
    ({ begin_time, end_time, text }) =>
      JSON.stringify({ begin_time, sentence_end: true, end_time, text, words: [] }),
  )
  const live = 'app/transcription/1.txt'
  const oss_key = 'app/original/1.amr'
  // The transcript is a row of JSON objects, each followed by a comma, the last one too, and
  // without brackets around them.
  await phone.post(await phone.signedForm(live), new Blob([`${lines.join()},`]))
  await phone.post(await phone.signedForm(oss_key), new Blob(['#!AMR and more']))
  const upload = { oss_key, transcript_oss_key: live, recording_session_id: session, duration: 20 }
  const record = await phone.call('POST', 'api/upload-v2', upload)
  const id = String(record.data.public_id)
  pass(60)
  const history = await phone.call(
    'GET',
    `api/agent/conversations?context_type=single_audio&context_public_ref=${id}`,
  )
  expect(listOf(history)).toMatchObject([{ conversation_id: data.conversation_id }])
  // The same citation now points into the record. The extra sentence 'Well' has index 0 there, so
  // the first one heard live has moved to index 1.
  const [now] = (await outcome(phone, data.task_id)).result_json.citations
  expect(now).toMatchObject({ audio_public_id: id, sentence_ids: [1] })
  const source = await phone.call('GET', `api/agent/tasks/${data.task_id}/citations/c1`)
  expect(source.data).toMatchObject({ status: 'ready', quote: first?.text })

  await phone.call('DELETE', `api/audio-delete/${id}`)
  expect(await phone.call('GET', `api/agent/tasks/${data.task_id}`)).toMatchObject({ code: 404 })
})

// A conversation belongs to one person in one space. David is refused although he is in the same
// team, and so is Lena herself when she calls from her personal space. The answer is 404
// throughout, as for an id that does not exist.
test('nobody reads what others ask, also in a team', async () => {
  const lena = await signInToSampleTeam(service, people.lena)
  const david = await signInToSampleTeam(service, people.david)
  const { data } = await ask(lena.phone, 'Sources')
  const task = await outcome(lena.phone, data.task_id)
  const paths = [
    `conversations/${data.conversation_id}/messages`,
    `conversations/${data.conversation_id}/resources`,
    `conversations/${data.conversation_id}/artifacts`,
    `tasks?conversation_id=${data.conversation_id}`,
    `tasks/${data.task_id}`,
    `tasks/${data.task_id}/events/stream`,
    `tasks/${data.task_id}/citations/c1`,
  ].map((path) => `api/agent/${path}`)
  // Lena's own calls come first, to prove that the paths are right; without them a misspelt path
  // would pass the 404 checks below. The stream is tried only where a refusal is expected.
  for (const path of paths.filter((one) => !one.endsWith('stream'))) {
    expect(await lena.team('GET', path)).toMatchObject({ code: 200 })
  }
  for (const call of [david.team, lena.personal]) {
    for (const path of paths) expect(await call('GET', path)).toMatchObject({ code: 404 })
    const place = { conversation_id: data.conversation_id }
    expect(await ask({ ...lena.phone, call }, 'Sources', place)).toMatchObject({ code: 404 })
    for (const [method, path] of [
      ['POST', `tasks/${task.task_id}/cancel`],
      ['PUT', `tasks/${task.task_id}/feedback`],
      ['PATCH', `conversations/${data.conversation_id}`],
      ['DELETE', `conversations/${data.conversation_id}`],
    ] as const) {
      // One body serves all four requests: the title is for PATCH and the feedback for PUT.
      const change = { title: 'Theirs', feedback: 1 }
      expect(await call(method, `api/agent/${path}`, change)).toMatchObject({ code: 404 })
    }
  }
  expect(listOf(await david.team('GET', 'api/agent/conversations'))).toEqual([])
})

// Both ask within the team. David's conversation goes when his account ends, fifteen days after
// his request, while Lena's stays until the team is dissolved.
test('what people asked goes with their team, or with their account', async () => {
  const lena = await signInToSampleTeam(service, people.lena)
  const david = await signInToSampleTeam(service, people.david)
  const asked = [lena.phone, david.phone].map(async (phone) => (await ask(phone, 'Sources')).data)
  const [ofLena, ofDavid] = (await Promise.all(asked)).map(({ conversation_id }) => conversation_id)
  // Searches the rows in the data folder for the id, so this sees what is really stored and not
  // just what the endpoints admit to.
  const isLeft = async (conversation: unknown) =>
    (await savedRows(dataFolder)).some((row) => row.includes(String(conversation)))
  // Both must be found first, or their absence later would prove nothing.
  expect([await isLeft(ofLena), await isLeft(ofDavid)]).toEqual([true, true])

  await david.personal('POST', 'api/user/delete-request')
  pass(15 * 24 * 60 * 60)
  // The rows go some time after the clock has jumped, so the check is repeated until they are
  // gone.
  await expect.poll(() => isLeft(ofDavid)).toBe(false)
  expect(await isLeft(ofLena)).toBe(true)
  const [team] = await lena.teams()
  await lena.team('POST', 'api/team/dissolve', { confirm_organization_id: team })
  await expect.poll(() => isLeft(ofLena)).toBe(false)
})

// An attachment takes three steps: its bytes go to the storage under a key, that key is exchanged
// for an artifact id, and a question names the id. Each step is tried here with its rules, up to
// the deletion that takes the file along.
test('files are for their owner and the questions they came with', async () => {
  const [own, other] = await Promise.all(
    ['13812345678', '13900000000'].map((number) => signInPerson(service, number)),
  )
  if (!own || !other) throw new Error('nobody signed in')
  const { phone } = service
  await phone.signIn()
  const tos_key = 'app/agent-input/agent-input_1_abc.png'
  await phone.post(await phone.signedForm(tos_key), new Blob(['picture']))
  // The size matches the contents: 'picture' has 7 bytes.
  const upload = { tos_key, filename: 'plan.png', mime_type: 'image/png', file_size: 7 }
  // Knowing the key is not enough: somebody else cannot register a file that this person uploaded.
  expect(await other.personal('POST', 'api/agent/uploads', upload)).toMatchObject({ code: 400 })
  const webPage = { ...upload, mime_type: 'text/html' }
  expect(await phone.call('POST', 'api/agent/uploads', webPage)).toMatchObject({ code: 400 })
  const { data: file } = await phone.call('POST', 'api/agent/uploads', upload)
  expect(file).toEqual({ artifact_id: expect.any(String), resource_type: 'image' })

  // The title is sent empty, yet the message shows 'plan.png', the name given when the file was
  // registered. The question has no words either, which is fine with a file attached.
  const resources = [{ resource_type: 'image', resource_ref: file.artifact_id, title: '' }]
  const { data } = await ask(phone, '', { resources })
  await outcome(phone, data.task_id)
  const messages = await phone.call(
    'GET',
    `api/agent/conversations/${data.conversation_id}/messages`,
  )
  expect(listOf(messages)).toMatchObject([
    { attachments_json: [{ type: 'image', public_id: file.artifact_id, title: 'plan.png' }] },
    { content: expect.stringContaining('plan.png') },
  ])
  const path = `api/agent/artifacts/${file.artifact_id}`
  expect(await other.personal('GET', path)).toMatchObject({ code: 404 })
  expect(await other.personal('GET', `${path}/download`)).toMatchObject({ code: 404 })
  const { data: link } = await phone.call('GET', `${path}/download?disposition=inline`)
  expect(await (await fetch(String(link.url))).text()).toBe('picture')

  await phone.call('DELETE', `api/agent/conversations/${data.conversation_id}`)
  expect(await phone.call('GET', path)).toMatchObject({ code: 404 })
  // Looks at the folder itself, since a 404 alone could also come from a file that is hidden but
  // still there.
  expect(await uploadedFiles(dataFolder)).toEqual([])
})

// A file that no question has used is still there after 29 days, even when another one is uploaded
// then. Two days later, on day 31, it has to go.
test('a file waits for its question for weeks, and not for ever', async () => {
  const { phone } = service
  await phone.signIn()
  const attach = async (name: string) => {
    const tos_key = `app/agent-input/agent-input_${name}.png`
    await phone.post(await phone.signedForm(tos_key), new Blob(['picture']))
    const upload = { tos_key, filename: 'plan.png', mime_type: 'image/png', file_size: 7 }
    return (await phone.call('POST', 'api/agent/uploads', upload)).data.artifact_id
  }
  const file = await attach('2_abc')
  const day = 24 * 60 * 60
  pass(29 * day)
  await attach('3_abc')
  expect(await phone.call('GET', `api/agent/artifacts/${file}`)).toMatchObject({ code: 200 })
  pass(2 * day)
  await phone.signIn()
  // Removal may finish after the sign-in has been answered, so the request is repeated until the
  // file is gone.
  await expect
    .poll(() => phone.call('GET', `api/agent/artifacts/${file}`))
    .toMatchObject({ code: 404 })
})

// Three questions with their answers make six messages. With four on a page, the first page holds
// questions 2 and 3, and the second has only question 1 left.
test('the latest messages come first, and within a page the oldest', async () => {
  const { phone } = service
  await phone.signIn()
  const { data } = await ask(phone, 'Question 1')
  const place = { conversation_id: data.conversation_id }
  for (const number of [2, 3]) {
    // A minute between the questions gives each its own time, so their order is beyond doubt.
    pass(60)
    await ask(phone, `Question ${number}`, place)
  }
  pass(60)
  const page = async (number: number) => {
    const path = `api/agent/conversations/${data.conversation_id}/messages`
    const answer = await phone.call('GET', `${path}?page=${number}&page_size=4`)
    // Answers are replaced by a fixed word, because only their places matter here.
    return listOf(answer).map(({ role, content }) => (role === 'user' ? content : 'answer'))
  }
  // An answer takes time to appear, so the clock moves on a minute with each attempt until both
  // are on the page.
  await vi.waitFor(async () => {
    pass(60)
    expect(await page(1)).toEqual(['Question 2', 'answer', 'Question 3', 'answer'])
  })
  expect(await page(2)).toEqual(['Question 1', 'answer'])
})
