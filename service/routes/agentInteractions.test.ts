import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { changeShows } from '../agent/shows/changes.ts'
import { people } from '../samples/people.ts'
import { ask } from '../testing/agent.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let dataFolder: string
let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)
const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-asks-'))
  service = await startServiceAndPhone({ dataFolder })
  await service.phone.signIn(people.lena.phone)
})
afterAll(async () => {
  vi.useRealTimers()
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

interface Item extends Record<string, unknown> {
  interaction_id: string
  status: string
}

const taskNow = async (task: unknown) => (await call('GET', `api/agent/tasks/${task}`)).data
const itemsOf = async (task: unknown) =>
  (await call('GET', `api/agent/tasks/${task}/interactions?limit=30`)).data.items as Item[]
const reply = (task: unknown, item: Item | undefined, action: string, payload?: object) =>
  call('POST', `api/agent/tasks/${task}/interactions/${item?.interaction_id}/reply`, {
    action,
    ...(payload && { payload }),
  })

/** Sends the name of something that asks, and waits until it does. */
async function asked(name: string) {
  const { data } = await ask(service.phone, name)
  await vi.waitFor(async () => {
    pass(10)
    expect(await taskNow(data.task_id)).toMatchObject({ status: 'waiting_user' })
  })
  return { task: data.task_id, items: await itemsOf(data.task_id) }
}

test.for(changeShows.slice(0, -1).map(({ name }) => name[2]))('%s', async (name) => {
  const { task, items } = await asked(name)
  expect(items).toMatchObject([{ kind: 'confirm', status: 'pending' }])
  const { code, data } = await reply(task, items[0], 'approve')
  expect({ code, data }).toMatchObject({ code: 200, data: { interaction: { status: 'answered' } } })
})
