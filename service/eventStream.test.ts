/*
 * Adds an endpoint with a stream of events to the public API and reads it over HTTP from a running
 * service. `isOver` tells the tests that the generator's `finally` has run.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { publicApi } from './api.ts'
import { eventStream } from './eventStream.ts'
import { startServiceAndPhone, type ServiceAndPhone } from './testing/phone.ts'

let isOver = false

publicApi.get('/api/test-events/:count', ({ world, params }) => {
  async function* events() {
    try {
      yield { event: 'answer', id: '7', data: 'two\nlines' }
      for (let left = Number(params.count); left > 0; left--) {
        await pause(5)
        yield { data: { left } }
      }
    } finally {
      isOver = true
    }
  }
  return eventStream(world, events())
})

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
})
afterAll(() => service.stop())

const open = (count: number, signal?: AbortSignal) =>
  fetch(`${service.phone.hosts}/api/api/test-events/${count}`, { signal })

test('events arrive as they are written', async () => {
  const answer = await open(2)
  expect(answer.headers.get('Content-Type')).toBe('text/event-stream')
  expect(await answer.text()).toBe(
    'event: answer\nid: 7\ndata: two\ndata: lines\n\ndata: {"left":2}\n\ndata: {"left":1}\n\n',
  )
})

test('a stream ends when its reader goes', async () => {
  const reader = new AbortController()
  // A million events with pauses of 5 ms would take more than 80 minutes, so only the abort can
  // end this stream in time.
  await open(1_000_000, reader.signal)
  // The stream of the test before has set this to true already.
  isOver = false
  reader.abort()
  await vi.waitFor(() => expect(isOver).toBe(true))
})
