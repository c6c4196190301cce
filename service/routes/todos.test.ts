/*
 * Checks how to-dos are grouped, filtered by day, changed and deleted, as seen by one signed-in
 * person. Every test starts at noon on 5 March 2026 with a service of its own in `service`, and
 * the helpers send their requests through it. Moving the clock decides both the day of a to-do and
 * whether a recording has been processed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
/**
 * Looks `service` up at each request, as the hook replaces it before every test.
 */
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(new Date(2026, 2, 5, 12))
  service = await startServiceAndPhone()
  await service.phone.signIn(people.lena.phone)
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

/**
 * Uploads the file first and then registers a recording under the same key. Its own to-dos appear
 * only after time has passed.
 */
async function newRecord() {
  const oss_key = 'app/original/1.amr'
  await service.phone.post(await service.phone.signedForm(oss_key), new Blob(['#!AMR']))
  const order = { oss_key, filename: 'Memo', source: 'upload', format: 'amr', lang: 'en' }
  return String((await call('POST', 'api/upload-v2', order)).data.public_id)
}

/**
 * With a page size of 1, a page holds one group, however many to-dos are in it.
 */
const grouped = async (query = '') =>
  (await call('GET', `api/todos?group_by=audio&page_size=1${query}`)).data
const add = async (title: string, more: object = {}) =>
  String((await call('POST', 'api/todos', { audio_id: 0, title, ...more })).data.public_id)

test('a recording keeps its to-dos together, under the day on which it was made', async () => {
  const audio_public_id = await newRecord()
  expect(await grouped()).toMatchObject({ list: [] })
  vi.setSystemTime(new Date(2026, 2, 6, 12))
  const own = await add('Own day')
  await add('Later', { audio_public_id })

  // The to-do without a recording is from 6 March and comes first, so the recording of 5 March is
  // on page 2. "Later" was added on the 6th but stands at the end of that group.
  const { list } = await grouped('&page=2&start_time=2026-03-01&end_time=2026-03-31')
  const [group] = list as { audio: object; todos: { title: string }[] }[]
  expect(group).toMatchObject({ audio: { public_id: audio_public_id, file_name: 'Memo' } })
  expect(group?.todos.length).toBeGreaterThan(1)
  expect(group?.todos.at(-1)?.title).toBe('Later')
  // On 6 March alone there is one to-do: "Later" counts for the 5th, the day of its recording.
  const day = '&start_time=2026-03-06&end_time=2026-03-06'
  expect(await grouped(day)).toMatchObject({
    list: [{ audio: null, todos: [{ public_id: own }] }],
    pagination: { total: 1, total_page: 1, page: 1, page_size: 1 },
  })
  expect(await call('GET', `api/todos/summary?${day}`)).toMatchObject({
    data: { total: 1, done: 0, pending: 0, in_progress: 1 },
  })

  await call('DELETE', `api/audio-delete/${audio_public_id}`)
  expect(await grouped()).toMatchObject({ pagination: { total: 1 } })
})

test('a change touches only the fields that it names', async () => {
  const id = await add('Call', { content: 'About the price', deadline: '2026-03-07 09:00:00' })
  // `null` clears the deadline, while the next request leaves it out and so does not touch it.
  await call('PUT', `api/todos/${id}`, { deadline: null })
  await call('PUT', `api/todos/${id}`, { status: 'done' })
  const changed = { title: 'Call', content: 'About the price', deadline: null, status: 'done' }
  expect(await grouped()).toMatchObject({ list: [{ todos: [changed] }] })
  const endless = 'a'.repeat(10_000)
  for (const wrong of [
    { title: ' ' },
    { title: endless },
    { content: endless },
    { deadline: 'soon' },
    { status: 'lost' },
  ]) {
    expect(await call('PUT', `api/todos/${id}`, wrong)).toMatchObject({ code: 400 })
  }

  // To-dos of somebody else answer as if they did not exist.
  await service.phone.signIn(people.david.phone)
  expect(await call('PUT', `api/todos/${id}`, { title: 'Mine' })).toMatchObject({ code: 404 })
  expect(await call('DELETE', `api/todos/${id}`)).toMatchObject({ code: 404 })
  expect(await grouped()).toMatchObject({ list: [] })
})

test('an example shows what its people will do', async () => {
  const { data } = await call('GET', 'api/share/todos/example-ja-JP')
  expect(data.list).toMatchObject([
    { public_id: 'tdo_1', title: '角のパン屋に連絡する' },
    { public_id: 'tdo_2', title: '金曜日までにポスターを作る' },
  ])
})
