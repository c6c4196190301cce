/*
 * Drives a running service through a phone to check how an answer of the assistant grows, ends,
 * fails, is stopped and cites its sources. An answer depends on the clock, so the tests move the
 * faked Date instead of waiting: hear() pushes it on until the task is finished and returns the
 * events, outcome() does the same and returns the task with its citations. Folder and sample
 * records are shared, so a recording changed in one test stays changed for the following ones.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { answerIn, ask, listen, type Told } from '../testing/agent.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let dataFolder: string
let service: ServiceAndPhone
let token: string
/**
 * Reads service anew for every call, since one of the tests replaces it when it restarts the
 * service.
 */
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

/** An answer comes as its time does: nobody here waits for the whole. */
const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-agent-'))
  service = await startServiceAndPhone({ dataFolder })
  token = await service.phone.signIn(people.lena.phone)
})
afterAll(async () => {
  vi.useRealTimers()
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

interface Citation {
  id: string
  quote: string
  sentence_ids: number[]
  begintime: number
  audio_public_id: string
}

type Item = Record<string, unknown>

async function latestRecord() {
  const [first] = (await call('GET', 'api/audio-list')).data.list as Item[]
  return String(first?.public_id)
}

const audio = (id: string) => ({
  resource_type: 'audio',
  resource_public_ref: id,
  title: '',
  is_primary: true,
})

/** All that is told of a task until it is over. */
async function hear(task: unknown) {
  await vi.waitFor(async () => {
    // Each try moves the clock on by another minute, so even a long answer is over after a few
    // tries.
    pass(60)
    const { data } = await call('GET', `api/agent/tasks/${task}`)
    expect(data.finished_at).toBeDefined()
  })
  // Without a last event id the stream begins at the first event, even though the task is over by
  // now.
  return listen(service.phone, token, task)
}

/**
 * True once more than 40 characters of the answer have been told; the callers stop listening
 * there, in the middle of the answer.
 */
const isUnderWay = (told: Told[]) => answerIn(told).length > 40

async function outcome(task: unknown): Promise<Item & { citations: Citation[] }> {
  await hear(task)
  const { data } = await call('GET', `api/agent/tasks/${task}`)
  // Failed tasks are read here as well, so result_json has to be there for them, too.
  return { ...data, citations: (data.result_json as { citations: Citation[] }).citations }
}

test('an answer repeats what has the words of the question, and names its places', async () => {
  const { data } = await ask(service.phone, '学校的体育馆可以用吗？', {
    resources: [audio(await latestRecord())],
    options: { locale: 'zh-CN' },
  })
  const told = await hear(data.task_id)
  const task = await outcome(data.task_id)
  const [cited] = task.citations
  expect(cited).toMatchObject({ id: 'c1', quote: expect.stringContaining('体育馆') })
  expect(answerIn(told)).toContain(`- ${cited?.quote} [c1]`)
  // Event ids run 1, 2, 3 without a gap, which lets an app resume by the last one it had.
  expect(told.map(({ id }) => Number(id))).toEqual(told.map((_, index) => index + 1))
  expect(JSON.parse(told.at(-1)?.data ?? '')).toMatchObject({ status: 'success' })

  const messages = await call('GET', `api/agent/conversations/${data.conversation_id}/messages`)
  expect(messages.data.list).toMatchObject([
    { role: 'user', message_id: data.message_id, attachments_json: [{ type: 'audio' }] },
    { role: 'assistant', message_type: 'task_result', content: answerIn(told) },
  ])

  const transcript = await call('GET', `api/transcript/${cited?.audio_public_id}`)
  const { sentences } = transcript.data.transcripts as { sentences: Item[] }
  // Follows the citation back to the transcript: the sentence with its first id must have the
  // quoted words and the same begin time.
  const sentence = sentences.find(({ sentenceid }) => sentenceid === cited?.sentence_ids[0])
  expect(sentence).toMatchObject({ text: cited?.quote, begintime: cited?.begintime })
})

test.for([
  ['What are the to-dos?', /to-dos:\n\n.*\[c1\]/s],
  ['Summarize the main points', /\[c1\]/],
  ['What did they say?', /Words are all I look for/],
  ['Who mentioned the zeppelin?', /none of these words: zeppelin/],
  ['What can you do?', /\*\*Sources\*\*/],
  ['sources!', /web page \[c\d\]/],
] as const)('%s', async ([question, answer]) => {
  const { data } = await ask(service.phone, question)
  expect(answerIn(await hear(data.task_id))).toMatch(answer)
})

// The number is how many messages the conversation has in the end: 1 is the question alone, 2 is
// the question and the part written before the failure.
test.for([
  ['Refusal', { code: 'unsupported_intent' }, 1],
  ['Failure halfway', { code: 'sample_failure' }, 2],
] as const)('%s: a task that fails keeps what it has written', async ([name, error, messages]) => {
  const { data } = await ask(service.phone, name)
  expect(await outcome(data.task_id)).toMatchObject({ status: 'failed', error })
  const page = await call('GET', `api/agent/conversations/${data.conversation_id}/messages`)
  expect(page.data.list).toHaveLength(messages)
})

test('everything fails as long as somebody wants that', async () => {
  const order = (trouble: string) =>
    fetch(`${service.phone.hosts}/asr/trouble`, { method: 'POST', body: trouble })
  await order('fail')
  const { data } = await ask(service.phone, 'What can you do?')
  expect(await outcome(data.task_id)).toMatchObject({ error: { code: 'internal_error' } })
  // The trouble belongs to the shared service and would make the following tests fail, too.
  await order('none')
})

test('what a step has done is told when somebody opens it', async () => {
  const { data } = await ask(service.phone, 'Tool calls')
  const { steps } = await outcome(data.task_id)
  const [first] = steps as { step_id: string; tool: { calls: Item[] } }[]
  // The task tells the calls without their results; these come with the request for the single
  // step.
  expect(first?.tool.calls[0]).not.toHaveProperty('result')
  const detail = await call('GET', `api/agent/tasks/${data.task_id}/steps/${first?.step_id}`)
  expect(detail.data).toMatchObject({
    step_id: first?.step_id,
    tool: { calls: [{ result: /1/ }, {}] },
  })
})

test('a new start of the service changes neither the answer nor the ids of its events', async () => {
  const { data } = await ask(service.phone, 'What can you do?')
  // Ends the listening halfway, so that the restart falls into the middle of an answer.
  const before = await listen(service.phone, token, data.task_id, '', isUnderWay)
  await service.stop()
  service = await startServiceAndPhone({ dataFolder })
  service.phone.use(token)

  pass(60)
  const after = await listen(service.phone, token, data.task_id, before.at(-1)?.id)
  const whole = await listen(service.phone, token, data.task_id)
  // A whole hearing after the restart must equal both parts put together, event by event, so the
  // answer can't have been made anew with other words or ids.
  expect([...before, ...after]).toEqual(whole)
})

test('a stopped answer ends where it was, and stays that way', async () => {
  const { data } = await ask(service.phone, 'What can you do?')
  const heard = answerIn(await listen(service.phone, token, data.task_id, '', isUnderWay))
  await call('POST', `api/agent/tasks/${data.task_id}/cancel`)
  // Time in which the answer would have been finished. The second cancel comes after it and must
  // not move the end.
  pass(60)
  await call('POST', `api/agent/tasks/${data.task_id}/cancel`)
  const told = await listen(service.phone, token, data.task_id)
  expect(answerIn(told).startsWith(heard)).toBe(true)
  // The complete answer to this question contains Sources, as a test above shows, so its absence
  // proves the stop.
  expect(answerIn(told)).not.toContain('Sources')
  expect(JSON.parse(told.at(-1)?.data ?? '')).toMatchObject({ status: 'cancelled' })
})

test('a source has the title that its recording has by now; a corrected one is stale, a deleted one unavailable', async () => {
  const id = await latestRecord()
  const { data } = await ask(service.phone, '体育馆', { resources: [audio(id)] })
  const { citations } = await outcome(data.task_id)
  const [cited] = citations
  const source = async () =>
    (await call('GET', `api/agent/tasks/${data.task_id}/citations/${cited?.id}`)).data
  // The link has to lead to the cited sentence, by its begin time and its id.
  const place = `t=${cited?.begintime}&sentence=${cited?.sentence_ids[0]}`
  const title = '夏季市集'
  await call('PUT', `api/audio-update/${id}`, { title })
  expect((await outcome(data.task_id)).citations[0]).toMatchObject({ title })
  expect(await source()).toMatchObject({
    status: 'ready',
    title,
    quote: cited?.quote,
    href: expect.stringMatching(new RegExp(`^/detail/${id}\\?.*${place}`)),
  })

  // Corrects the cited sentence itself; with its words changed, the source is stale and no longer
  // gives the quote.
  const sentence = { sentence_id: cited?.sentence_ids[0], channel_id: 0, text: '改过了' }
  await call('PUT', `api/audio/${id}/transcript/sentences`, {
    channel_id: 0,
    sentences: [sentence],
  })
  expect(await source()).toMatchObject({ status: 'stale', quote: '' })
  await call('DELETE', `api/audio-delete/${id}`)
  expect(await source()).toMatchObject({ status: 'unavailable', quote: '' })
})

test('a question that nobody may ask is refused', async () => {
  const { data } = await ask(service.phone, 'Sources')
  const known = { conversation_id: data.conversation_id }
  expect(await ask(service.phone, ' ', known)).toMatchObject({ code: 400 })
  // 4000 characters is the longest question: 4001 is refused, exactly 4000 passes.
  expect(await ask(service.phone, 'x'.repeat(4001), known)).toMatchObject({ code: 400 })
  expect(await ask(service.phone, 'x'.repeat(4000), known)).toMatchObject({ code: 200 })
  const gone = { ...known, resources: [audio('aud_1')] }
  expect(await ask(service.phone, 'Sources', gone)).toMatchObject({ code: 404 })
})
