/*
 * Runs a real service on a temporary folder and talks to it over HTTP and WebSocket, to check
 * hosts, headers, regions, faults and refused writes. The routes and socket handlers made for the
 * tests are registered while the module loads, before beforeAll starts the service. Most tests
 * share that service, its folder and its signed-in phone, so a test has to put back what it moves,
 * and one that signs in as somebody else changes the account for those after it.
 */
import { once } from 'node:events'
import { cp, mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { request, type IncomingMessage } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { publicApi } from './api.ts'
import { hosts } from './hosts.ts'
import { startService } from './server.ts'
import { onSocket } from './sockets.ts'
import { startServiceAndPhone, type ServiceAndPhone } from './testing/phone.ts'
import { phoneAt } from './testing/phoneAt.ts'
import { table } from './world.ts'

// Tells first who is asking, then answers bytes with their length. Returning ends the conversation
// with a last message, throwing ends it with a fault.
onSocket('asr', '/ws/test', async ({ asker, query, messages, send }) => {
  send({ phone: asker.account.phone, language: query.language })
  for await (const message of messages) {
    if (Buffer.isBuffer(message)) send({ bytes: message.length })
    else if (message.type === 'fail') throw new Error('the secret of a fault')
    else if (message.type === 'end') return send({ type: 'last words' })
  }
})

// Says done without a look at the disk: when the write fails, it is up to the service to end the
// conversation.
onSocket('asr', '/ws/test-drafts', async ({ world, messages, send }) => {
  for await (const message of messages) {
    if ('draft' in message) drafts(world).put({ id: 'draft_2' })
    send({ type: 'done' })
  }
})

onSocket('asr', '/ws/test-deaf', () => pause(50))

publicApi.get('/api/test-fault', () => {
  throw new Error('the secret of a fault')
})

let letter: IncomingMessage | undefined

hosts.h5.post('/test-letter', async ({ req, env }) => {
  // Set before the body is read, so that a test can watch a request whose body does not arrive in
  // full.
  letter = env.incoming
  return new Response(await req.text())
})

const drafts = table<{ id: string }>('testDrafts')

publicApi.post('/api/test-drafts', async ({ world }) => {
  drafts(world).put({ id: 'draft_1' })
  // Leaves time for the write to fail while the handler still goes on to answer done.
  await pause(20)
  return 'done'
})

let folder: string
let service: ServiceAndPhone
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'voxiny-server-'))
  await mkdir(join(folder, 'app/assets'), { recursive: true })
  await writeFile(join(folder, 'app/index.html'), '<title>Voxiny</title>')
  await writeFile(join(folder, 'app/assets/index-a1b2.js'), 'start()')
  await writeFile(join(folder, 'secret.txt'), 'secret')
  service = await startServiceAndPhone({
    appFolder: join(folder, 'app'),
    dataFolder: join(folder, 'data'),
    testWorlds: true,
  })
  await service.phone.signIn()
  // A page whose script would read the app's storage if it ran as the app.
  const form = await service.phone.signedForm('app/avatar/evil.html')
  await service.phone.post(form, new Blob(['<script>steal(localStorage)</script>']))
})
afterAll(async () => {
  await service.stop()
  await rm(folder, { recursive: true })
})

// Errors are checked as well as files, so the sandbox headers have to be there whatever the
// status. The encoded slash in ..%2f keeps fetch from resolving the path itself, so the service
// gets to see it; secret.txt lies just outside the app folder.
test.each([
  ['/hosts/mainland/images/app/avatar/evil.html', 200],
  ['/hosts/mainland/storage/app/avatar/evil.html', 200],
  ['/hosts/mainland/storage/app/avatar/none.html', 404],
  ['/hosts/mainland/storage/app/original/a.m4a', 403],
  ['/hosts/mainland/api/api/userinfo', 401],
  ['/hosts/mainland/nowhere/', 404],
  ['/hosts/ping', 204],
  ['/secret.txt', 404],
  ['/..%2fsecret.txt', 404],
  ['/assets', 404],
  ['/assets/%00', 404],
])('%s is answered with %i and can not act as the app', async (path, status) => {
  const answer = await fetch(service.address + path)
  expect(answer.status).toBe(status)
  expect(answer.headers.get('Content-Security-Policy')).toBe('sandbox allow-scripts')
  expect(answer.headers.get('X-Content-Type-Options')).toBe('nosniff')
})

test.each([
  ['/', 'text/html; charset=utf-8', 'no-cache'],
  [
    '/assets/index-a1b2.js',
    'text/javascript; charset=utf-8',
    'public, max-age=31536000, immutable',
  ],
])('%s belongs to the app', async (path, type, cacheControl) => {
  const answer = await fetch(service.address + path)
  expect(answer.headers.get('Content-Security-Policy')).toBe("frame-ancestors 'none'")
  expect(answer.headers.get('Cross-Origin-Opener-Policy')).toBe('same-origin')
  expect(answer.headers.get('Content-Type')).toBe(type)
  expect(answer.headers.get('Cache-Control')).toBe(cacheControl)
})

// The third library holds a quote and brackets that would add to the list of what may be reached,
// so nothing at all is allowed.
test.each([
  ['', '()'],
  ['https://charts.example', '("https://charts.example/*")'],
  ['https://charts.example/*") ("', '()'],
])('charts run where only the app shows them, and reach only "%s"', async (library, reached) => {
  const page = `<!doctype html><meta name="chart-library" content="${library}" />`
  await mkdir(join(folder, 'app/static'), { recursive: true })
  await writeFile(join(folder, 'app/static/chart.html'), page)
  const answer = await fetch(`${service.address}/static/chart.html`)
  expect(answer.headers.get('Content-Security-Policy')).toBe("frame-ancestors 'self'")
  expect(answer.headers.get('Connection-Allowlist')).toBe(reached)
})

test('a folder that lies beside the data stays when the service ends', async () => {
  const dataFolder = join(folder, 'other data')
  await mkdir(join(dataFolder, 'tests'), { recursive: true })
  await writeFile(join(dataFolder, 'tests/mine.txt'), 'mine')
  const other = await startServiceAndPhone({ dataFolder, testWorlds: true })
  // The world is named tests just like the folder, so a clean-up by that name would take mine.txt
  // along. 401 shows that the world did answer.
  expect(
    (await fetch(`${other.address}/worlds/tests/hosts/mainland/api/api/userinfo`)).status,
  ).toBe(401)
  await other.stop()
  expect(await readdir(join(dataFolder, 'tests'))).toEqual(['mine.txt'])
})

test('regions know nothing of each other; the hosts for tests share the data of theirs', async () => {
  const headers = { Authorization: `Bearer ${await service.phone.signIn('13900000000')}` }
  const ask = async (path: string) =>
    (await fetch(`${service.address}${path}/api/userinfo`, { headers })).status
  expect(await ask('/hosts/mainland/api')).toBe(200)
  expect(await ask('/hosts/mainland/test-api')).toBe(200)
  // 401 rather than 404: the host is there, but does not know the token.
  expect(await ask('/hosts/international/api')).toBe(401)
  expect(await ask('/worlds/a/hosts/mainland/api')).toBe(401)
})

test('a test has a world of its own, and reads there what its terminal would show', async () => {
  const phone = phoneAt(`${service.address}/worlds/a`, () => '')
  await phone.call('POST', 'api/auth/phone/send', { phone: '13700000000', area_code: '86' })
  const notices = await fetch(`${service.address}/worlds/a/notices`)
  expect(await notices.json()).toEqual([expect.stringMatching(/^Code for 13700000000: \d{6}$/)])
  expect(await (await fetch(`${service.address}/worlds/b/notices`)).json()).toEqual([])
  expect(service.printed.join()).not.toContain('13700000000')

  const real = await startServiceAndPhone()
  for (const path of ['notices', 'hosts/ping', 'hosts/mainland/api/api/userinfo']) {
    expect((await fetch(`${real.address}/worlds/a/${path}`)).status).toBe(404)
  }
  await real.stop()
})

test('a fault is told to the terminal only', async () => {
  const answer = await fetch(`${service.address}/hosts/mainland/api/api/test-fault`)
  expect(answer.status).toBe(500)
  expect(await answer.text()).not.toContain('secret')
  expect(service.printed.at(-1)).toContain('secret')
})

test('a request that breaks off is no fault', async () => {
  // A copy, since a list that grows in place would be compared with itself.
  const printed = [...service.printed]
  const sending = request(`${service.phone.hosts}/h5/test-letter`, { method: 'POST' })
  // Destroying the request emits an error here, which would be thrown without a listener.
  sending.on('error', () => {})
  sending.write('half a ')
  const arriving = await vi.waitUntil(() => letter)
  sending.destroy()
  await vi.waitUntil(() => arriving.closed)
  // One more round trip gives a fault the time to be printed.
  await service.phone.call('GET', 'api/userinfo')
  expect(service.printed).toEqual(printed)
})

test('a write that the disk refused is never reported as done', async () => {
  const file = join(folder, 'data/mainland/state.jsonl')
  const setTags = () =>
    fetch(`${service.phone.hosts}/push/tags`, { method: 'POST', body: '{"tags":["a"]}' })
  // With the file away, writing to it fails. Two kinds of answer are checked: the API tells the
  // code in its body, the push host as the HTTP status.
  await rename(file, `${file}.away`)
  expect((await service.phone.call('POST', 'api/test-drafts')).code).toBe(500)
  expect((await setTags()).status).toBe(500)
  await rename(`${file}.away`, file)
  expect((await service.phone.call('POST', 'api/test-drafts')).data).toBe('done')
  expect((await setTags()).status).toBe(204)
})

test('a write that the disk refused ends its own conversation, and no other', async () => {
  const file = join(folder, 'data/mainland/state.jsonl')
  const writer = service.phone.openSocket('asr/ws/test-drafts')
  const other = service.phone.openSocket('asr/ws/test-drafts')
  // Both are open before the write fails, so that other has to live through the fault.
  await Promise.all([once(writer, 'open'), once(other, 'open')])
  await rename(file, `${file}.away`)
  writer.send('{"draft":"new"}')
  const signal = AbortSignal.timeout(10_000)
  // 1011 is the code for an internal error. The signal makes the test fail when the socket stays
  // open.
  expect(await once(writer, 'close', { signal })).toEqual([1011, expect.anything()])
  await rename(`${file}.away`, file)

  other.send('{}')
  const [answer] = await once(other, 'message', { signal })
  expect(String(answer)).toBe('{"type":"done"}')
  other.close()
})

test('a WebSocket carries its headers in a subprotocol, and lives as long as its handler', async () => {
  await service.phone.signIn('13600000000')
  const converse = async (...messages: (string | Buffer)[]) => {
    const socket = service.phone.openSocket('test-asr/ws/test?language=en')
    // Listens before the socket is open, as the greeting may come right after.
    const heard: string[] = []
    socket.on('message', (message) => heard.push(String(message)))
    await once(socket, 'open')
    for (const message of messages) socket.send(message)
    const [code] = await once(socket, 'close')
    return [...heard, code]
  }
  const hello = '{"phone":"13600000000","language":"en"}'
  // Text that is no JSON is passed over without an answer. 1005 means that the close carried no
  // code, the plain end of a handler that returned.
  expect(await converse('no JSON', Buffer.alloc(9), '{"type":"end"}')).toEqual([
    hello,
    '{"bytes":9}',
    '{"type":"last words"}',
    1005,
  ])
  expect(await converse('{"type":"fail"}')).toEqual([hello, 1011])
  expect(service.printed.at(-1)).toContain('secret')
})

test('a WebSocket ends with its handler, also when nobody has read what arrived', async () => {
  const socket = service.phone.openSocket('asr/ws/test-deaf')
  await once(socket, 'open')
  // The handler reads none of these: what lies waiting must not hold up the close.
  for (let sent = 0; sent < 300; sent++) socket.send('{}')
  const signal = AbortSignal.timeout(10_000)
  expect(await once(socket, 'close', { signal })).toEqual([1005, expect.anything()])
})

test('nonsense on a WebSocket ends it alone, also when its handler has ended', async () => {
  const socket = service.phone.openSocket('asr/ws/test')
  // Gives the raw connection, past the framing of ws, so that bytes which are no frame can be
  // sent. They go out on the last words, after which the handler does nothing more.
  socket.on('upgrade', ({ socket: connection }) => {
    socket.on('message', (message) => {
      if (String(message).includes('last words')) connection.write('nonsense')
    })
  })
  socket.on('open', () => socket.send('{"type":"end"}'))
  await once(socket, 'close')
  expect((await service.phone.call('GET', 'api/userinfo')).code).toBe(200)
})

// A known path without a token gets 401, an unknown one 404. "//" is no valid URL against a base,
// yet has to be answered like the others.
test.each([
  ['/hosts/mainland/asr/ws/test', 401],
  ['/hosts/mainland/asr/ws/none', 404],
  ['/', 404],
  ['//', 404],
])('a WebSocket of nobody to %s is refused with %i', async (path, status) => {
  const socket = new WebSocket(service.address.replace('http', 'ws') + path)
  const [, answer] = await once(socket, 'unexpected-response')
  expect(answer.statusCode).toBe(status)
  expect(answer.headers['content-security-policy']).toBe('sandbox allow-scripts')
})

test('the service says in plain words why it can not start', async () => {
  const dataFolder = join(folder, 'data')
  const { port } = service
  await expect(startService({ port })).rejects.toThrow(`Port ${port} is taken`)
  // Port 0 lets the system pick a free one, so it is the folder in use that stops this start.
  await expect(startService({ port: 0, dataFolder })).rejects.toThrow('Another Voxiny service')

  const copy = join(folder, 'copy')
  await cp(dataFolder, copy, { recursive: true })
  await rm(join(copy, 'mainland/state.jsonl'))
  const restart = startService({ port: 0, dataFolder: copy })
  await expect(restart).rejects.toThrow('missing or damaged')
  const files = (where: string) => readdir(join(where, 'mainland/objects'))
  // The refused start must leave the stored objects alone, though the state that goes with them is
  // gone.
  expect(await files(copy)).toEqual(await files(dataFolder))
})

test('who finds the port taken still finds all samples at the next start', async () => {
  const dataFolder = join(folder, 'late')
  const { port } = service
  await expect(startService({ port, dataFolder })).rejects.toThrow('taken')
  // Summer market is the name of the sample folder outside the mainland. Finding it shows that the
  // samples were written although the start failed.
  const state = await readFile(join(dataFolder, 'international/state.jsonl'), 'utf8')
  expect(state).toContain('Summer market')
})
