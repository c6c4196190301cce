/*
 * Drives `openSocket` against a test server and records each callback as `[name, ...values]` in
 * one list, so that the order can be checked as well as the content. The first message tells which
 * subprotocols were offered, later ones what was sent. Callbacks come after the calls that cause
 * them, hence the waiting for a list length before looking.
 */
import { expect, inject, test, vi } from 'vitest'
import { openSocket, type SocketCall } from './socket'

function connect(call: Partial<SocketCall> = {}) {
  const calls: unknown[][] = []
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      calls.push([name, ...values])
  const socket = openSocket({
    url: inject('oddServer').replace('http', 'ws'),
    onOpen: note('open'),
    onMessage: note('message'),
    onError: note('error'),
    onClose: note('close'),
    ...call,
  })
  return { calls, socket }
}

test('carries headers beside the address, frames in order, and the reason of the end', async () => {
  // In base64 the bytes 20 C3 BF end in `/` and BE 3F 3E in `+`, neither of which a subprotocol
  // may hold. `btoa` throws on 日本 as it stands, so the UTF-8 bytes are what is encoded.
  const header = { Authorization: 'Bearer ÿÿþ?>~', locale: '日本' }
  const { calls, socket } = connect({ header })
  expect(socket?.sendText('too early')).toBe(false)
  await vi.waitFor(() => expect(calls).toHaveLength(2))
  const [opened, [, protocols] = []] = calls
  expect(opened?.[0]).toBe('open')
  expect(protocols).toMatch(/^"voxiny, ?headers\.[\w-]+"$/)
  const encoded = String(protocols).replace(/.*headers\.([\w-]+)"/, '$1')
  const bytes = Uint8Array.from(atob(encoded.replaceAll('-', '+').replaceAll('_', '/')), (c) =>
    c.charCodeAt(0),
  )
  expect(JSON.parse(new TextDecoder().decode(bytes))).toEqual(header)

  expect(socket?.sendText('{"type":"ping"}')).toBe(true)
  expect(socket?.sendBinary(new Uint8Array(4000))).toBe(true)
  // Read in the same turn as the sending, before the count can go down.
  expect(socket?.bufferedAmount()).toBeGreaterThanOrEqual(4000)
  socket?.sendText('close')
  await vi.waitFor(() => expect(calls).toHaveLength(5))
  expect(calls.slice(2)).toEqual([
    ['message', '{"type":"ping"}'],
    ['message', '4000 bytes'],
    ['close', 4001, 'enough'],
  ])
  expect([socket?.sendText('too late'), socket?.close(1000, '')]).toEqual([false, false])
})

test('closes on request', async () => {
  const { calls, socket } = connect()
  await vi.waitFor(() => expect(calls).toHaveLength(2))
  expect(socket?.close(1000, 'pong timeout')).toBe(true)
  await vi.waitFor(() => expect(calls.at(-1)).toEqual(['close', 1000, 'pong timeout']))
})

test('tells an error first when nobody answers, and nothing when there is no address', async () => {
  const { calls } = connect({ url: 'ws://127.0.0.1:1' })
  await vi.waitFor(() => expect(calls.map(([name]) => name)).toEqual(['error', 'close']))
  // `new URL` throws here, so there is no socket and no callback can follow.
  expect(connect({ url: 'recording' })).toEqual({ calls: [], socket: undefined })
})
