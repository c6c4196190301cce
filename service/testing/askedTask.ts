import { expect, vi } from 'vitest'
import type { ServiceAndPhone } from './phone.ts'

export type Fields = Record<string, unknown>

/** Something that the assistant asked or proposed. */
export interface AskedItem {
  interaction_id: string
  payload: Fields & { resource_ref: string }
}

/** A task, as somebody sees it on their phone. The date has to be a fake one. */
export function askedTask(id: unknown, callWith: ServiceAndPhone['phone']['call']) {
  const path = `api/agent/tasks/${id}`
  const now = async () => (await callWith('GET', path)).data
  const items = async () =>
    (await callWith('GET', `${path}/interactions?limit=30`)).data.items as AskedItem[]

  /** To the latest one, unless another is given. */
  async function reply(action: string, payload?: object, known?: AskedItem) {
    const item = known ?? (await items()).at(-1)
    const body = { action, ...(payload && { payload }) }
    return callWith('POST', `${path}/interactions/${item?.interaction_id}/reply`, body)
  }

  /** Lets the time pass until the task stands like this. */
  async function until(status: string) {
    await vi.waitFor(async () => {
      vi.setSystemTime(Date.now() + 10_000)
      expect(await now()).toMatchObject({ status })
    })
  }
  return { path, now, items, reply, until }
}
