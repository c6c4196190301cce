/*
 * Asks the assistant for files and checks what comes back as artifacts: their kind, their
 * contents, who may fetch them and when they disappear. One service and data folder serve all the
 * tests here, so they run in order and depend on who is signed in; the first ones use the sign-in
 * from beforeAll. A test asks, follows the task to the state it needs, then lists the artifacts of
 * the conversation and downloads one through the address the service gives.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { ask } from '../testing/agent.ts'
import { askedTask, type Fields } from '../testing/askedTask.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { uploadedFiles } from '../testing/uploadedFiles.ts'

let dataFolder: string
let service: ServiceAndPhone
/**
 * Looks the phone up at each call, because the service does not exist yet when this line runs.
 * Requests go out as whoever is signed in at that moment.
 */
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeAll(async () => {
  // Date is faked but keeps moving with real time, so work that waits for the clock still gets on.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-made-'))
  service = await startServiceAndPhone({ dataFolder })
  await service.phone.signIn(people.lena.phone)
})
afterAll(async () => {
  vi.useRealTimers()
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

async function artifactsOf(conversation: unknown) {
  const { data } = await call('GET', `api/agent/conversations/${conversation}/artifacts`)
  return data.list as Fields[]
}

/**
 * Takes two steps, as the app does: the service answers with an address, and the file itself is
 * fetched from there.
 */
async function download({ artifact_public_id: id }: Fields) {
  const { data } = await call('GET', `api/agent/artifacts/${id}/download?disposition=attachment`)
  const answer = await fetch(String(data.url))
  return { type: answer.headers.get('Content-Type'), text: await answer.text() }
}

// The first column is both the name of the test and the question sent. A type given as a string
// only has to occur in the header, so 'text/html' also fits one with a charset. A Word document is
// a zip archive, hence the PK at its start.
test.for([
  ['Chart', 'chart', 'text/html', /<script>.*林娜/s],
  ['Markdown file', 'md_file', 'text/markdown', /^# .*\n\n## /],
  ['Web page file', 'html_file', 'text/html', /<h1>/],
  ['Text file', 'txt_file', 'text/plain', /体育馆/],
  ['JSON file', 'json_file', 'application/json', /"children": \[/],
  ['Word document', 'docx_file', /wordprocessingml/, /^PK/],
  ['PDF document', 'pdf_file', 'application/pdf', /^%PDF/],
  ['Picture file', 'image_file', 'image/svg+xml', /^<svg/],
  ['Subtitle file', 'srt_file', /./, /^1\n00:00/],
] as const)('%s', async ([name, artifact_type, type, contents]) => {
  const { data } = await ask(service.phone, name)
  await askedTask(data.task_id, call).until('success')
  // The empty default makes a missing file fail at the next expectation, with a readable
  // difference.
  const [file = {}] = await artifactsOf(data.conversation_id)
  expect(file).toMatchObject({ artifact_type })
  const { data: page } = await call(
    'GET',
    `api/agent/conversations/${data.conversation_id}/messages`,
  )
  // The question may look like anything, but the answer after it must carry the very file that the
  // artifact list shows.
  expect(page.list).toMatchObject([{}, { attachments_json: [file] }])
  const read = await download(file)
  expect(read.type).toMatch(type)
  expect(read.text).toMatch(contents)
})

test('a file is made as somebody describes it, for them alone, and goes with its conversation', async () => {
  const { data } = await ask(service.phone, 'A file as you like it')
  const task = askedTask(data.task_id, call)
  await task.until('waiting_user')
  // The chosen format is free text, and the file still ends in .txt. Its name comes back just as
  // typed, with the slash and angle brackets.
  const answers = [
    { question_id: 'format', option_ids: ['other'], text: 'Excel' },
    { question_id: 'contents', option_ids: ['chapter'] },
    { question_id: 'file_name', text: '../Plan <1>' },
  ]
  // Both replies are on their way at once: one counts.
  await Promise.all([task.reply('submit', { answers }), task.reply('submit', { answers })])
  await task.until('success')
  const files = await artifactsOf(data.conversation_id)
  expect(files).toMatchObject([{ file_name: '../Plan <1>.txt' }])
  expect(await task.now()).toMatchObject({ result_json: { artifacts: files } })

  // Keeps a token of Lena's, to return to her after David has been refused.
  const token = await service.phone.signIn(people.lena.phone)
  const file = `api/agent/artifacts/${String(files[0]?.artifact_public_id)}`
  await service.phone.signIn(people.david.phone)
  expect(await call('GET', file)).toMatchObject({ code: 404 })
  service.phone.use(token)
  await call('DELETE', `api/agent/conversations/${data.conversation_id}`)
  expect(await call('GET', file)).toMatchObject({ code: 404 })
  expect(await uploadedFiles(dataFolder)).toEqual([])
})

// Each person finds the sample under a title in their own language. The chart was made last, yet
// it comes second in the list of the files.
test.for([
  [people.lena, '图表'],
  [people.anna, 'Chart'],
  [people.yuki, 'グラフ'],
  [people.leon, '图表'],
] as const)('a sample conversation shows what the assistant makes: %s', async ([person, title]) => {
  await service.phone.signIn(person.phone)
  const { data } = await call('GET', 'api/agent/conversations')
  const sample = (data.list as Fields[]).find((one) => one.title === title)
  const path = `api/agent/conversations/${String(sample?.conversation_id)}`
  const files = (await call('GET', `${path}/artifacts`)).data.list
  expect(files).toMatchObject([{ artifact_type: 'md_file' }, { artifact_type: 'chart' }])
  const { data: page } = await call('GET', `${path}/messages`)
  // Messages on a page run from old to new, so the last one belongs to the latest task.
  const last = (page.list as Fields[]).at(-1)
  expect(await askedTask(last?.task_id, call).items()).toMatchObject([
    { execution: { status: 'succeeded' } },
  ])
})
