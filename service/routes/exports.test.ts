import { strFromU8 } from 'fflate'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { wordText } from '../testing/wordText.ts'

const { lena, david, anna } = people

let dataFolder: string
let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-exports-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterAll(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

async function newest() {
  return String(
    ((await call('GET', 'api/audio-list')).data.list as { public_id: string }[])[0]?.public_id,
  )
}

const submit = (id: string, content: string | object, format: string) =>
  call('POST', 'api/export/file/submit', {
    audio_public_id: id,
    content: typeof content === 'string' ? content : JSON.stringify(content),
    format,
  })

const status = async (task: unknown) =>
  (await call('GET', `api/export/file/status?task_id=${String(task)}`)).data

/** Waits for a file as the app does. */
async function exported(id: string, content: string | object, format: string) {
  const { data } = await submit(id, content, format)
  vi.setSystemTime(Date.now() + 6000)
  await expect.poll(() => status(data.task_id)).toMatchObject({ status: 'success' })
  const { download_url, file_name } = await status(data.task_id)
  const file = new Uint8Array(await (await fetch(String(download_url))).arrayBuffer())
  return { name: String(file_name), file, text: strFromU8(file) }
}

const spoken = (more: object = {}) => ({
  type: 'transliterate',
  transcript_outputs: [{ kind: 'original' }, { kind: 'translation', language: 'ko' }],
  include_speaker: true,
  include_timestamp: true,
  ...more,
})

test('a recording leaves as files that hold what was chosen, and no signs of markdown or JSON', async () => {
  await service.phone.signIn(lena.phone)
  const id = await newest()
  await call('PUT', `api/audio-update/${id}`, { title: 'A/B & <C> 🎉' })
  const cards = (await call('GET', `api/audio-detail/${id}`)).data.cards as Record<string, string>[]
  await call('POST', `api/audio/${id}/cards/generate/meeting-template`, { template_id: 1 })
  await call('POST', `api/translate/submit/${id}`, { language: 'ko' })
  vi.setSystemTime(Date.now() + 6000)

  const template = `crd_36_${id}`
  const all = {
    type: 'aggregate',
    items: [
      { type: 'summary' },
      { type: 'todo' },
      { type: 'chapter' },
      { type: 'summary', summary_kind: 'speaker_summary' },
      { type: 'overview' },
      { type: 'card', main_task_id: template },
    ],
  }
  expect(cards.length).toBeGreaterThan(1)
  const plain = await exported(id, all, 'txt')
  expect(plain.name).toBe('A/B & <C> 🎉.txt')
  expect(plain.text).not.toMatch(/[#*{}"]/)
  const headings = ['会议纪要', '待办', '章节', '发言总结', '概览', '会议模板', '基本信息']
  for (const heading of headings) expect(plain.text).toContain(`\n${heading}\n`)
  expect((await exported(id, 'todo', 'md')).text).toMatch(/^# A\/B & \\<C\\> 🎉\n\n## 待办\n\n- /)

  const word = wordText((await exported(id, spoken(), 'word')).file)
  expect(word).toMatch(/A\/B &amp; &lt;C&gt;.+w:eastAsia="ko-KR"/s)
  expect((await exported(id, spoken(), 'pdf')).text.slice(0, 5)).toBe('%PDF-')

  const bare = spoken({
    include_speaker: false,
    include_timestamp: false,
    transcript_outputs: [{ kind: 'original' }],
  })
  expect((await exported(id, bare, 'srt')).text).toMatch(
    /^1\n00:00:0\d,\d{3} --> 00:00:0\d,\d{3}\n[^\n]+\n\n2\n/,
  )
  expect((await exported(id, bare, 'txt')).text).not.toMatch(/\d\d:\d\d/)
  expect((await exported(id, spoken(), 'srt')).text).toMatch(
    /\n[^\n]+: [^\n]+\n[^\n]*\p{Script=Hangul}/u,
  )
})

test('two voices with one name are one speaker', async () => {
  await service.phone.signIn(lena.phone)
  const id = await newest()
  for (const speaker_id of [0, 1]) {
    const voice = { audio_public_id: id, speaker_id, name: 'Mia' }
    await call('POST', 'api/audio/speaker-name-map', voice)
  }
  await call('POST', `api/audio/${id}/cards/generate/meeting-template`, { template_id: 1 })
  vi.setSystemTime(Date.now() + 6000)
  const template = await exported(id, { type: 'card', main_task_id: `crd_36_${id}` }, 'txt')
  expect(template.text).toMatch(/发言人\s+Mia\n/)
  const summary = { type: 'summary', summary_kind: 'speaker_summary' }
  expect((await exported(id, summary, 'txt')).text.match(/^Mia$/gm)).toHaveLength(1)
  // Only a speaker who goes on for long begins another paragraph.
  const transcript = (await exported(id, spoken({ include_timestamp: false }), 'txt')).text
  expect(transcript).toMatch(/^Mia$/m)
  expect(
    transcript
      .split(/^Mia$/m)
      .slice(1, -1)
      .filter((turn) => turn.length < 400),
  ).toEqual([])
})

test('a recording in which nobody speaks gives no empty file, and its link says so', async () => {
  const { phone } = service
  await phone.signIn(lena.phone)
  const oss_key = 'app/original/short.m4a'
  await phone.post(await phone.signedForm(oss_key), new Blob(['no sound']))
  const { data } = await call('POST', 'api/upload-v2', { oss_key, duration: 0.4 })
  vi.setSystemTime(Date.now() + 9000)
  const id = String(data.public_id)
  const content = spoken({ transcript_outputs: [{ kind: 'original' }] })
  for (const format of ['srt', 'txt']) {
    const task = (await submit(id, content, format)).data.task_id
    vi.setSystemTime(Date.now() + 6000)
    await expect.poll(() => status(task)).toMatchObject({ status: 'failed', download_url: '' })
  }
  const link = await call('POST', 'api/share/enable', { audio_public_id: id })
  const page = await fetch(`${phone.hosts}/website/en/s/${link.data.share_id}`)
  expect(await page.text()).toContain('There is no text for this recording.')
  await call('DELETE', `api/audio-delete/${id}`)
})

test('nothing is written for a wrong request, for others, or twice', async () => {
  await service.phone.signIn(lena.phone)
  const id = await newest()
  for (const [content, format] of [
    ['nothing', 'word'],
    ['summary', 'srt'],
    [spoken(), 'md'],
    [{ type: 'aggregate', items: [] }, 'word'],
    [{ type: 'aggregate', items: [{ type: 'todo' }, { type: 'other' }] }, 'word'],
    [{ type: 'transliterate', transcript_outputs: [] }, 'txt'],
  ] as const) {
    expect(await submit(id, content, format)).toMatchObject({ code: 400 })
  }
  const first = await submit(id, 'summary', 'txt')
  expect((await submit(id, 'summary', 'txt')).data).toEqual(first.data)
  expect((await submit(id, 'summary', 'md')).data).not.toEqual(first.data)
  expect(await status(first.data.task_id)).toMatchObject({ status: 'pending', download_url: '' })

  await service.phone.signIn(anna.phone)
  expect(await submit(id, 'summary', 'txt')).toMatchObject({ code: 404 })
  const path = `api/export/file/status?task_id=${String(first.data.task_id)}`
  expect(await call('GET', path)).toMatchObject({ code: 404 })
})

test('who leaves a team gets no file of its recordings any more, not even one that is written', async () => {
  const enterTeam = async (person: { phone: string }) => {
    await service.phone.signIn(person.phone)
    const [team] = (await call('GET', 'api/teams')).data.list as { public_id: string }[]
    const { data } = await call('POST', `api/teams/${team?.public_id}/switch`)
    service.phone.use(String(data.team_token))
    return String(data.team_token)
  }
  const token = await enterTeam(david)
  const { data } = await submit(await newest(), 'summary', 'txt')
  vi.setSystemTime(Date.now() + 6000)
  await expect.poll(() => status(data.task_id)).toMatchObject({ status: 'success' })
  const address = String((await status(data.task_id)).download_url)
  expect((await fetch(address)).status).toBe(200)

  await enterTeam(lena)
  await call('PUT', `api/team/members/${david.id}/status`, { status: 'disabled' })
  expect((await fetch(address)).status).toBe(404)
  service.phone.use(token)
  const path = `api/export/file/status?task_id=${String(data.task_id)}`
  expect(await call('GET', path)).toMatchObject({ code: 403 })
})

test('an e-mail lies in the data folder with its attachment, and the terminal names it', async () => {
  await service.phone.signIn(lena.phone)
  const id = await newest()
  await call('PUT', `api/audio-update/${id}`, { title: '夏の会議\u001b[2J' })
  const mail = { audio_public_id: id, content: 'summary', format: 'txt', source: 'audio' }
  const send = (to_email: string) => call('POST', 'api/export/submit', { ...mail, to_email })
  for (const address of ['', 'a@b', 'a b@c.de', 'a@b.c, d@e.f']) {
    expect(await send(address)).toMatchObject({ code: 400 })
  }
  expect(await Promise.all([send(' kai@example.com '), send('kai@example.com')])).toMatchObject([
    { code: 200 },
    { code: 200 },
  ])
  const folder = join(dataFolder, 'mail')
  const files = await readdir(folder)
  expect(files).toEqual([expect.stringMatching(/^[\w-]+\.eml$/)])
  const text = await readFile(join(folder, String(files[0])), 'utf8')
  expect(text).toMatch(/^To: kai@example.com\r$/m)
  expect(text).toMatch(/Content-Type: text\/plain; charset=utf-8;[^;]*name=/)
  expect(text).toMatch(/Content-Disposition: attachment/)
  expect(service.printed.at(-1)).toBe(
    `E-mail to kai@example.com: “夏の会議[2J”, in ${join(folder, String(files[0]))}`,
  )
})
