import { afterEach, expect, test, vi } from 'vitest'
import { useServiceWorld } from './localService'
import { isConnected, lookAtNetwork, onNetworkChange } from './network'

function browserReports(hasNetwork: boolean) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(hasNetwork)
  dispatchEvent(new Event(hasNetwork ? 'online' : 'offline'))
}

afterEach(() => {
  vi.useRealTimers()
  browserReports(true)
})

test('without a network, a service on this machine is asked again and again, and decides', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const heard: boolean[] = []
  const stopListening = onNetworkChange((status) => heard.push(status.isConnected))

  browserReports(false)
  await lookAtNetwork()
  expect(isConnected()).toBe(true)

  for (const [world, isThere] of [
    ['no/such', false],
    ['another', true],
    ['no/such', false],
  ] as const) {
    useServiceWorld(world)
    vi.advanceTimersByTime(3000)
    await vi.waitFor(() => expect(isConnected()).toBe(isThere))
  }
  browserReports(true)
  expect(isConnected()).toBe(true)
  expect(heard).toEqual([false, true, false, true])

  stopListening()
  browserReports(false)
  await lookAtNetwork()
  expect(isConnected()).toBe(false)
  expect(heard).toHaveLength(4)
})
