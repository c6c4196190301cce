/*
 * Drives the routes for cards, to-dos and comments through a simulated phone against a running
 * service. Each test gets a fresh service and data folder and starts signed in as lena; calls
 * carry whatever token the phone holds at that moment. Waiting is done by moving a faked clock, so
 * the tests need no real delays.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

const { lena, david, anna } = people

let dataFolder: string
let service: ServiceAndPhone
/**
 * The service is looked up at call time, because beforeEach replaces it for each test.
 */
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)
const signIn = (person: { phone: string }) => service.phone.signIn(person.phone)

beforeEach(async () => {
  // Only Date is faked. Real timers keep running, which the network calls of the service and of
  // fetch need.
  vi.useFakeTimers({ toFake: ['Date'] })
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-cards-'))
  service = await startServiceAndPhone({ dataFolder })
  await signIn(lena)
})
afterEach(async () => {
  // The service has to stop before its folder is removed, or it could still write there.
  vi.useRealTimers()
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

type Item = Record<string, string>
const list = async (path: string, name = 'list') => (await call('GET', path)).data[name] as Item[]
const newest = async () => (await list('api/audio-list'))[0]?.public_id ?? ''
const cardsOf = (id: string) => list(`api/audio-detail/${id}`, 'cards')
/**
 * Date.now() is itself the faked time, so calls add up: two calls of later(6) move the clock
 * twelve seconds.
 */
const later = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

test('what people write on a card stays, and only they and their readers see it', async () => {
  const id = await newest()
  const [summary] = await cardsOf(id)
  const card = `api/cards/${summary?.public_id}`
  expect(summary?.content).toContain('## ')
  await call('PUT', card, { content: '<b>Mine</b>' })
  // This changes the overview of the recording after the card was written. The next check shows
  // that the card keeps its own text, while the notes of the share further down carry the new
  // overview.
  await call('PUT', `api/audio-update/${id}`, { overview: 'Short' })
  const mine = { summary: { content: '<b>Mine</b>' } }
  expect(await call('GET', `api/audio-detail/${id}`)).toMatchObject({ data: mine })
  // A summary card is not of the kind 'user', and the route deletes no other kind.
  expect(await call('DELETE', card)).toMatchObject({ code: 400 })

  const { data } = await call('POST', 'api/share/enable', { audio_public_id: id })
  await signIn(anna)
  // Sharing does not open the account's own routes to another person. Anna gets 404, not 403, so
  // the answer does not tell her that the card exists.
  expect(await call('GET', card)).toMatchObject({ code: 404 })
  expect(await call('PUT', card, { content: 'Hers' })).toMatchObject({ code: 404 })
  expect(await call('GET', `api/notes/${id}`)).toMatchObject({ code: 404 })
  service.phone.use()
  const shared = `api/share/cards/${data.share_id}/${summary?.public_id}`
  expect(await call('GET', shared)).toMatchObject({ data: { content: '<b>Mine</b>' } })
  const notes = await call('GET', `api/share/notes/${data.share_id}`)
  expect(notes).toMatchObject({ data: { ai_notes: 'Short' } })
  // A valid share does not open whatever card id is put behind it.
  expect(await call('GET', `api/share/cards/${data.share_id}/crd_user1_aud_1`)).toMatchObject({
    code: 404,
  })
})

test('a mind map takes a while, may fail, and can be ordered again', async () => {
  const id = (await list('api/audio-list')).at(-1)?.public_id ?? ''
  const order = async () =>
    String((await call('POST', `api/audio/${id}/cards/generate/mind-map`)).data.public_id)
  const trouble = (body: string) =>
    fetch(`${service.phone.hosts}/asr/trouble`, { method: 'POST', body })
  // Asking for the card orders it first, so each call of this helper is also a new order.
  const card = async () => (await call('GET', `api/cards/${await order()}`)).data

  await trouble('fail')
  expect(await card()).toMatchObject({ status: 'pending', content: '' })
  // The trouble ends before the six seconds are over, and the card fails all the same: its outcome
  // was settled while the trouble lasted.
  await trouble('none')
  later(6)
  expect((await cardsOf(id)).find(({ kind }) => kind === '35')).toMatchObject({ status: 'failed' })
  // Ordering again puts the failed card back to pending, and another six seconds bring its
  // content.
  expect(await card()).toMatchObject({ status: 'pending' })
  later(6)
  const { content = '' } = (await cardsOf(id)).find(({ kind }) => kind === '35') ?? {}
  const ids: string[] = content.match(/node[-\d]+/g) ?? []
  expect(ids.length).toBeGreaterThan(10)
  // A Set drops duplicates, so equal sizes mean that no node id occurs twice in the map.
  expect(new Set(ids).size).toBe(ids.length)
  expect(JSON.parse(content).children[0].name).not.toBe('')
})

test('suggestions are accepted together as they were seen, and once', async () => {
  const id = await newest()
  const todos = () => list(`api/todos?audio_public_id=${id}`)
  const open = async () => (await todos()).filter(({ type }) => Number(type) === 2)
  const [first, ...others] = await open()
  const decline = { is_archived: 1, operation_id: 'a', base_revision: first?.write_revision }
  const path = `api/todos/${first?.public_id}/archive`
  expect(await call('PUT', path, decline)).toMatchObject({ code: 200 })
  // The same operation_id sent again is answered with success, although the first call has already
  // moved the revision on. A phone can thus repeat a request whose answer it lost.
  expect(await call('PUT', path, decline)).toMatchObject({ code: 200 })

  const accept = (base_revision = '') =>
    call('PATCH', `api/audio/${id}/modules/todos`, {
      operation_id: 'b',
      base_revision,
      action: 'accept_todos',
      payload: { todo_ids: others.map((todo) => Number(todo.id)) },
    })
  // The revision was read before the decline, so it is out of date and the whole acceptance is
  // refused with 409. The refusal does not use up operation 'b', which succeeds below with a fresh
  // revision.
  expect(await accept(first?.write_revision)).toMatchObject({ code: 409 })
  const [next] = await open()
  expect(await accept(next?.write_revision)).toMatchObject({ code: 200 })
  expect(await accept(next?.write_revision)).toMatchObject({ code: 200 })
  expect(await open()).toEqual([])
  // Accepted suggestions leave the open ones but stay in the list of to-dos under the same public
  // ids.
  expect((await todos()).map(({ public_id }) => public_id)).toEqual(
    expect.arrayContaining(others.map(({ public_id }) => public_id)),
  )
})

test('comments have one level of answers, and only their author changes them', async () => {
  const [team] = await list('api/teams')
  // Swaps the token of the account for one of the team. It has to follow each signIn, which brings
  // back a token of the account.
  const enter = async () => {
    const { data } = await call('POST', `api/teams/${team?.public_id}/switch`)
    service.phone.use(String(data.team_token))
  }
  await enter()
  const audio_public_id = await newest()
  const write = async (content: string, more: object = {}) =>
    call('POST', 'api/marks', { audio_public_id, content, ...more })
  const { data: mark } = await write(' Hello ', { mark_time: 1500 })
  await signIn(david)
  await enter()
  const { data: answer } = await write('Yes', { parent_public_id: mark.public_id })
  // An answer cannot be a parent itself, so it is reported as not found.
  expect(await write('No', { parent_public_id: answer.public_id })).toMatchObject({ code: 404 })
  // The wrong fields are spread after content in write, so they replace 'Hello': blank text, 5001
  // characters and a negative time are each refused.
  for (const wrong of [{ content: ' ' }, { content: 'x'.repeat(5001) }, { mark_time: -1 }]) {
    expect(await write('Hello', wrong)).toMatchObject({ code: 400 })
  }
  // David can see the comment, hence 403 and not 404: he is merely not its author.
  expect(await call('PUT', `api/marks/${mark.public_id}`, { content: 'His' })).toMatchObject({
    code: 403,
  })
  const all = `api/marks?audio_public_id=${audio_public_id}`
  // The newest comment comes first. It was sent as ' Hello ' and is stored without the outer
  // spaces.
  const [latest, ...earlier] = await list(all, 'marks')
  expect(latest).toMatchObject({ content: 'Hello', mark_time: 1500 })
  expect(latest?.replies).toMatchObject([{ content: 'Yes', user_id: david.id }])
  await signIn(lena)
  // Lena wrote the comment, but her account token does not reach a recording of the team until she
  // enters it.
  expect(await call('GET', all)).toMatchObject({ code: 404 })
  await enter()
  await call('DELETE', `api/marks/${mark.public_id}`)
  // The answer goes together with its comment, and the list is as it was before both.
  expect(await list(all, 'marks')).toEqual(earlier)
})
