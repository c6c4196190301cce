/*
 * Opens push sockets to a running service and checks who hears what: connected phones, the maker
 * of a recording, a phone that was away, and pages of other sites. Messages are sent by commands,
 * which find the service through its data folder, or come from recordings and shares. A socket
 * first hears a greeting with its device id, and registering that id ties the phone to the account
 * that is signed in. The tests share the service, so each closes its sockets.
 */
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { giveCommand } from '../commands.ts'
import { people } from '../samples/people.ts'
import { visitService } from '../state/folderLock.ts'
import { signInPerson } from '../testing/person.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import type { Answer } from '../testing/phoneAt.ts'

let folder: string
let service: ServiceAndPhone
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'voxiny-push-'))
  service = await startServiceAndPhone({ dataFolder: folder })
})
afterAll(async () => {
  await service.stop()
  await rm(folder, { recursive: true })
})

test('a push reaches the phones that are connected', async () => {
  const order = { title: 'Ready', type: 'audio.file.completed', public_id: 'aud_1' }
  expect(await giveCommand(folder, 'push', order)).toEqual({ reached: 0 })

  const socket = service.phone.openSocket('push/phone')
  const [hello] = await once(socket, 'message')
  expect(JSON.parse(hello)).toEqual({ type: 'connected', deviceId: expect.stringMatching(/^\w+$/) })
  // Listening starts before the command is given, or the push could arrive while nobody waits for
  // it.
  const arriving = once(socket, 'message')
  expect(await giveCommand(folder, 'push', order)).toEqual({ reached: 1 })
  const [push] = await arriving
  expect(JSON.parse(push)).toMatchObject({
    title: 'Ready',
    extra: { type: 'audio.file.completed', public_id: 'aud_1' },
  })

  socket.close()
  // The service learns of the closed socket a little later, so the command is repeated until it
  // reaches nobody.
  await expect.poll(() => giveCommand(folder, 'push', order)).toEqual({ reached: 0 })
})

test('whoever made a recording hears when its transcript is ready, unless their account has ended', async () => {
  const { phone } = service
  await phone.signIn()
  const socket = phone.openSocket('push/phone')
  const pushes: { content: string }[] = []
  socket.on('message', (text) => pushes.push(JSON.parse(String(text))))
  // Waits for the greeting, which also stays in the list: the push for the recording is therefore
  // the second entry.
  await expect.poll(() => pushes).toHaveLength(1)
  const [hello] = pushes as unknown as [{ deviceId: string }]
  const register = () => phone.call('PUT', 'api/user/client-id', { client_id: hello.deviceId })
  await register()

  // Uploads a file with just the AMR signature and makes a recording of it, named as the file.
  // Gives the recording's public id.
  const submit = async (filename: string) => {
    const oss_key = `app/original/${filename}.amr`
    await phone.post(await phone.signedForm(oss_key), new Blob(['#!AMR']))
    const { data } = await phone.call('POST', 'api/upload-v2', { oss_key, filename })
    return data.public_id
  }
  // Only the date is faked, so the polling here and the service's own timers go on in real time.
  vi.useFakeTimers({ toFake: ['Date'] })
  const public_id = await submit('Standup')
  // Nine seconds on, the transcript counts as ready.
  vi.setSystemTime(Date.now() + 9000)
  await expect.poll(() => pushes).toHaveLength(2)
  const extra = { type: 'audio.file.completed', public_id, team_id: '' }
  expect(pushes[1]).toMatchObject({ content: 'Standup', extra })

  await submit('Review')
  await phone.call('POST', 'api/user/delete-request')
  vi.setSystemTime(Date.now() + 9000)
  // Nothing can be polled for when no push should come, so the test waits 2.5 real seconds and
  // then counts again: greeting and first push, no third.
  await sleep(2500)
  expect(pushes).toHaveLength(2)
  vi.useRealTimers()
  socket.close()
})

test('a phone that had no connection for a moment hears what it missed, unless its login has ended', async () => {
  const { phone } = service
  await phone.signIn(people.kai.phone)
  // She signs in as a separate person, so the phone stays with the login of the one she shares
  // with.
  const lena = await signInPerson(service, people.lena.phone)
  const [record] = (await lena.personal('GET', 'api/audio-list')).data.list as Answer['data'][]
  const share = async () => {
    const wanted = { audio_public_id: record?.public_id, phone: people.kai.phone }
    expect(await lena.personal('POST', 'api/share/to-user', wanted)).toMatchObject({ code: 200 })
  }
  /** What it hears until somebody says "Now". */
  const connect = async () => {
    const socket = phone.openSocket('push/phone')
    const heard: Record<string, unknown>[] = []
    socket.on('message', (text) => heard.push(JSON.parse(String(text))))
    await expect.poll(() => heard).not.toEqual([])
    // This push marks the end: whatever was missed has to arrive before it. It is cut off from the
    // result.
    await giveCommand(folder, 'push', { title: 'Now' })
    await expect.poll(() => heard.at(-1)).toMatchObject({ title: 'Now' })
    socket.close()
    // Returns only when the service has noticed the closing. Otherwise a share made next could
    // still count as sent to this socket.
    await expect.poll(() => giveCommand(folder, 'push', {})).toEqual({ reached: 0 })
    return heard.slice(0, -1)
  }

  const [hello] = await connect()
  const register = (client_id: unknown) => phone.call('PUT', 'api/user/client-id', { client_id })
  await register(hello?.deviceId)
  await share()
  const push = { type: 'notification', extra: { type: 'audio.file.shared' } }
  // The greeting is the same as before, so the phone keeps its device id, and the missed push
  // follows it.
  expect(await connect()).toMatchObject([hello, push])
  // A missed push is handed over once only.
  expect(await connect()).toEqual([hello])

  await share()
  // An empty id unties the phone from the login, so the share made just before is no longer
  // delivered.
  await register('')
  expect(await connect()).toEqual([hello])
})

test('pages of other sites hear of no push', async () => {
  // The second origin only begins like the local host, and "null" is what sandboxed pages send.
  for (const origin of ['https://example.com', 'http://localhost.example.com', 'null']) {
    const socket = service.phone.openSocket('push/phone', { origin })
    // The event carries the request first and then the response, which alone matters here.
    const [, answer] = await once(socket, 'unexpected-response')
    expect(answer.statusCode).toBe(403)
  }
})

test('a phone keeps its tags apart from those of others', async () => {
  const ask = async (key: string, method = 'GET', ...tags: string[]) => {
    const body = tags.length ? JSON.stringify({ tags }) : undefined
    const headers = { Authorization: key }
    const answer = await fetch(`${service.phone.hosts}/push/tags`, { method, headers, body })
    return method === 'GET' ? answer.json() : answer.status
  }
  expect(await ask('one', 'POST', 'a', 'b')).toBe(204)
  expect(await ask('one', 'POST', 'b', 'c')).toBe(204)
  expect(await ask('one', 'DELETE', 'a')).toBe(204)
  expect(await ask('one', 'POST')).toBe(400)
  // Tags add up over the calls: a and b, then b and c, less a. The repeated b is kept once, and
  // the post without tags changed nothing.
  expect(await ask('one')).toEqual({ tags: ['b', 'c'] })
  expect(await ask('two')).toEqual({ tags: [] })
})

test('whoever looks whether the service runs may leave in the middle of a word', async () => {
  // The visitor leaves having said nothing, half a command, or a whole one whose answer it never
  // reads.
  for (const word of ['', '{"command":', '{"command":"push"}']) {
    const visitor = await visitService(folder)
    visitor.end(word, () => visitor.destroy())
    await once(visitor, 'close')
  }
  // The service must still be there and answer the next command.
  expect(await giveCommand(folder, 'push', {})).toEqual({ reached: 0 })
})
