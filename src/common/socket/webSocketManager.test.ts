/*
 * Drives the socket manager over real connections to the speech service, then through starts that
 * are refused on the spot. The manager's callbacks append to one ordered list of events, which the
 * tests poll or compare.
 */
import { expect, onTestFinished, test } from 'vitest'
import { apiRequest } from '@/common/request'
import { signIn } from '@/testing/signIn'
import { hostFor } from '../hosts'
import { jsonString } from '../json'
import { WebSocketManager, type WebSocketConfig } from './webSocketManager'

/**
 * The host has a socket scheme, so its leading "ws" becomes "http", which also turns "wss" into
 * "https".
 */
const trouble = (kind: string) =>
  fetch(`${hostFor('asr').replace(/^ws/, 'http')}/trouble`, { method: 'POST', body: kind })

async function recognitionUrl() {
  await signIn()
  const { data } = await apiRequest({ url: 'api/recording-sessions', method: 'POST' })
  return `${hostFor('asr')}/ws/asr/recording?session_id=${jsonString(data, 'session_id')}`
}

/**
 * Pings go out every 100 ms. Each pong must be reported back, because no further ping is sent
 * while one is waiting, and after 1000 ms the connection would be given up.
 */
function managerFor(config: Partial<WebSocketConfig>) {
  const events: string[] = []
  const manager: WebSocketManager = new WebSocketManager(
    { url: '', heartbeatInterval: 100, pongTimeoutMs: 1000, enableHeartbeat: true, ...config },
    {
      onOpen: () => events.push('open'),
      onMessage(text) {
        const { type } = JSON.parse(text)
        events.push(type)
        if (type === 'pong') manager.markPongReceived()
      },
      onError: ({ errCode }) => events.push(`error ${errCode}`),
      onClose: () => events.push('close'),
      onPongTimeout: () => events.push('pong timeout'),
    },
  )
  onTestFinished(() => manager.disconnect())
  return { manager, events }
}

test('a connection that no longer answers is given up, one that nobody wants falls silent', async () => {
  const url = await recognitionUrl()
  const { manager, events } = managerFor({ url })
  expect(manager.sendJSON({ type: 'pause' })).toBe(false)
  manager.connect()
  // The second call must do nothing while the first is still connecting.
  manager.connect()
  // Two pongs prove that the heartbeat goes on after the first answer.
  await expect.poll(() => events.slice(0, 4)).toEqual(['open', 'session_created', 'pong', 'pong'])

  await trouble('stall')
  // Also resets the service when an expectation above fails.
  onTestFinished(async () => void (await trouble('none')))
  await expect.poll(() => events).toContain('pong timeout')
  expect(manager.isConnected()).toBe(false)

  await trouble('none')
  const other = managerFor({ url })
  other.manager.connect()
  await expect.poll(() => other.events).toContain('pong')
  other.manager.disconnect()
  // Copied, since the list itself could still grow.
  const heard = [...other.events]
  await trouble('drop')
  const third = managerFor({ url })
  third.manager.connect()
  // The third connection's pong gives late events of the second time to arrive before the
  // comparison.
  await expect.poll(() => third.events).toContain('pong')
  expect(other.events).toEqual(heard)
})

test('who has no right to connect, or no address, does not', () => {
  const { manager, events } = managerFor({
    url: 'ws://localhost',
    authorize() {
      throw new Error('gone to another space')
    },
  })
  manager.connect()
  // A refused right sets the status but calls no callback, unlike the malformed address below.
  expect([manager.getStatus(), events]).toEqual(['error', []])

  const nowhere = managerFor({ url: 'recording' })
  nowhere.manager.connect()
  expect([nowhere.manager.getStatus(), nowhere.events]).toEqual(['error', ['error 600009']])
})
