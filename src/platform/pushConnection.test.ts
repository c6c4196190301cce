/*
 * Lets the mocked openSocket fail for five minutes of fake time, then checks that
 * keepPushConnection gets through within ten seconds of the provider's return.
 */
import { expect, test, vi } from 'vitest'
import { openSocket } from './http/socket'
import { keepPushConnection } from './pushConnection'

vi.mock('./http/socket')

const socket = {
  sendText: () => true,
  sendBinary: () => true,
  close: () => true,
  bufferedAmount: () => 0,
}

test('a provider that was away for long reaches the phone again in some seconds', () => {
  vi.useFakeTimers()
  let isAway = true
  const opened = vi.fn<() => void>()
  vi.mocked(openSocket).mockImplementation(({ onClose }) => {
    // The close has to come after openSocket has returned: connect would otherwise store the
    // closed socket over the cleared one, and its ??= would block each later try.
    if (isAway) setTimeout(onClose, 0, 1006, '')
    else opened()
    return socket
  })

  const end = keepPushConnection(() => {})
  vi.advanceTimersByTime(5 * 60_000)
  isAway = false
  // The pauses grow from 1, 2, 4 and 8 s to 10 s and stay there, so a try falls into this span.
  vi.advanceTimersByTime(10_000)
  expect(opened).toHaveBeenCalledOnce()
  vi.useRealTimers()
  end()
})
