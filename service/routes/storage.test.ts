import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { api } from '../api.ts'
import { signedAddress } from '../data/objectAddresses.ts'
import { postForm } from '../testing/forms.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

api.get('/api/test-address', (request) => signedAddress(request, request.query.key ?? ''))

const key = 'app/avatar/avatar_1766462885000_k3x9ab.m4a'
const contents = new Blob(['0123456789'])

let dataFolder: string
let service: ServiceAndPhone
let phone: typeof service.phone
beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-storage-'))
  service = await startServiceAndPhone({ dataFolder })
  phone = service.phone
  await phone.signIn()
  await phone.post(await phone.signedForm(key), contents)
})
afterAll(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

const read = (headers = {}, method = 'GET') =>
  fetch(`${phone.hosts}/images/${key}`, { method, headers })
const storedFiles = () => readdir(join(dataFolder, 'mainland/objects'))

test.each([
  ['bytes=0-0', 206, '0', 'bytes 0-0/10'],
  ['bytes=7-', 206, '789', 'bytes 7-9/10'],
  ['bytes=7-99', 206, '789', 'bytes 7-9/10'],
  ['bytes=-4', 206, '6789', 'bytes 6-9/10'],
  ['bytes=-99', 206, '0123456789', 'bytes 0-9/10'],
  ['bytes=10-', 416, '', 'bytes */10'],
  ['bytes=-0', 416, '', 'bytes */10'],
  ['bytes=5-2', 200, '0123456789', null],
  ['bytes=0-1,3-4', 200, '0123456789', null],
  ['lines=0-1', 200, '0123456789', null],
])('the range %s is answered with %i', async (range, status, text, contentRange) => {
  const answer = await read({ Range: range })
  expect(answer.status).toBe(status)
  expect(answer.headers.get('Content-Range')).toBe(contentRange)
  expect(await answer.text()).toBe(text)
})

test('a reader can ask for the size, and whether its copy is still the same', async () => {
  const head = await read({}, 'HEAD')
  expect(head.headers.get('Content-Length')).toBe('10')
  expect(head.headers.get('Content-Type')).toBe('audio/mp4')
  const etag = head.headers.get('ETag') ?? ''
  expect((await read({ 'If-None-Match': etag })).status).toBe(304)
  expect((await read({ 'If-Range': etag, Range: 'bytes=0-0' })).status).toBe(206)
  expect((await read({ 'If-Range': '"old"', Range: 'bytes=0-0' })).status).toBe(200)
})

test('a player finds its way in a sound that has no index, and whoever saves it gets the upload', async () => {
  const recording = 'app/original/original_2.mp3'
  const frame = (kilobits: number, length: number) =>
    Buffer.concat([Buffer.from([0xff, 0xfb, kilobits, 0xc4])], length)
  const sound = Buffer.concat([frame(0x10, 104), frame(0xe0, 1044), frame(0x10, 104)])
  await phone.post(await phone.signedForm(recording), new Blob([sound]))
  const path = `api/test-address?key=${encodeURIComponent(recording)}`
  const address = String((await phone.call('GET', path)).data)
  const player = { 'Sec-Fetch-Dest': 'audio', 'User-Agent': 'Chrome/140.0' }
  const readPart = async (headers: Record<string, string>) =>
    Buffer.from(await (await fetch(address, { headers })).arrayBuffer())

  expect(await readPart({})).toEqual(sound)
  expect(await readPart({ ...player, 'User-Agent': 'Safari/605' })).toEqual(sound)
  const indexed = await readPart(player)
  expect(indexed.subarray(-sound.length)).toEqual(sound)
  const border = indexed.length - sound.length
  for (const [start, end] of [
    [0, 9],
    [border - 5, border + 5],
    [border, border],
    [border + 5, indexed.length - 1],
  ] as const) {
    const part = await readPart({ ...player, Range: `bytes=${start}-${end}` })
    expect(part).toEqual(indexed.subarray(start, end + 1))
  }
})

test('a recording is read at a signed address, for a day', async () => {
  const recording = 'app/original/original_1_会议 #1.m4a'
  await phone.post(await phone.signedForm(recording), contents)
  const unsigned = `${phone.hosts}/storage/${encodeURIComponent(recording)}`
  expect((await fetch(unsigned)).status).toBe(403)
  expect((await fetch(`${phone.hosts}/images/${recording}`)).status).toBe(404)

  const path = `api/test-address?key=${encodeURIComponent(recording)}`
  const address = String((await phone.call('GET', path)).data)
  expect(await (await fetch(address)).text()).toBe('0123456789')
  expect((await fetch(address.replace('original_1', 'original_2'))).status).toBe(403)
  expect((await fetch(address.replace(/expires=\d/, 'expires=9'))).status).toBe(403)

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 26 * 60 * 60 * 1000 })
  expect((await fetch(address)).status).toBe(403)
  vi.useRealTimers()
})

test.each([
  ['another key', { key: 'app/avatar/other.m4a' }],
  ['a key outside', { key: '../../state.jsonl' }],
  ['no signature', { 'x-tos-signature': '' }],
  ['another signer', { 'x-tos-credential': '100000000' }],
  ['another policy', { policy: Buffer.from(`{"key":"${key}","expires":9e9}`).toString('base64') }],
  ['a policy that is no JSON', { policy: '{' }],
])('a form with %s is refused and stores nothing', async (_name, change) => {
  const before = await storedFiles()
  const answer = await phone.post(
    { ...(await phone.signedForm(key)), ...change },
    new Blob(['evil']),
  )
  expect(answer.status).toBe(403)
  expect(await answer.json()).toEqual({ Message: expect.any(String) })
  expect(await storedFiles()).toEqual(before)
})

test('a form is refused when it is late', async () => {
  const form = await phone.signedForm(key)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 16 * 60_000 })
  expect((await phone.post(form, contents)).status).toBe(403)
  vi.useRealTimers()
})

const fileStart = '--x\r\nContent-Disposition: form-data; name="file"; filename="a.m4a"\r\n\r\n'

test.each([
  ['no form', 'text/plain', 'x'],
  ['a form without a boundary', 'multipart/form-data', 'x'],
  ['an empty form', 'multipart/form-data; boundary=x', ''],
  ['a form without a file', 'multipart/form-data; boundary=x', '--x--\r\n'],
  ['a form cut off in its file', 'multipart/form-data; boundary=x', `${fileStart}012`],
])('%s is refused, and nothing else happens', async (_name, type, body) => {
  const headers = { 'Content-Type': type }
  const answer = await fetch(`${phone.hosts}/storage`, { method: 'POST', headers, body })
  expect(answer.status).toBe(400)
  expect((await read()).status).toBe(200)
})

test.each([
  '',
  'avatar.jpg',
  '/app/a.jpg',
  'app/../a.jpg',
  'app/./a',
  'app//a',
  'app/a\\b',
  'app/\0',
  'app/..',
])('the key "%s" is not signed', async (bad) => {
  const path = `api/tos/post-form-data?key=${encodeURIComponent(bad)}`
  expect(await phone.call('GET', path)).toMatchObject({ code: 400 })
})

test('an object can be replaced by its owner, and by nobody else', async () => {
  const form = await phone.signedForm('app/avatar/mine.jpg')
  await phone.post(form, contents)
  const before = await storedFiles()
  await phone.post(form, new Blob(['new']))
  expect(await (await fetch(`${phone.hosts}/images/app/avatar/mine.jpg`)).text()).toBe('new')
  expect(await storedFiles()).toHaveLength(before.length)

  const owner = await phone.signIn()
  await phone.signIn('13900000000')
  const path = 'api/tos/post-form-data?key=app/avatar/mine.jpg'
  expect(await phone.call('GET', path)).toMatchObject({ code: 403 })
  phone.use(owner)
})

test('an upload that breaks off leaves nothing behind', async () => {
  const before = await storedFiles()
  const half = Readable.from(
    (async function* () {
      yield Buffer.alloc(1_000_000)
      await vi.waitFor(async () => expect(await storedFiles()).toHaveLength(before.length + 1))
      throw new Error('the phone is gone')
    })(),
  )
  await expect(
    postForm(`${phone.hosts}/storage`, await phone.signedForm(key), half),
  ).rejects.toThrow('the phone is gone')
  await vi.waitFor(async () => expect(await storedFiles()).toEqual(before))
  expect(await (await read()).text()).toBe('0123456789')
})

test('a large upload is not held in memory', async () => {
  const part = Buffer.alloc(1024 * 1024, 'x')
  const before = process.memoryUsage().rss
  let most = before
  const file = Readable.from(
    (function* () {
      for (let sent = 0; sent < 200; sent++) {
        most = Math.max(most, process.memoryUsage().rss)
        yield part
      }
    })(),
  )
  const form = await phone.signedForm('app/original/large.m4a')
  expect(await postForm(`${phone.hosts}/storage`, form, file)).toBe(204)
  expect((most - before) / 1024 ** 2).toBeLessThan(100)
})
