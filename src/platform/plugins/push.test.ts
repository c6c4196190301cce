/*
 * Plays the provider by calling the listener that `start` hands to the spied connection, then
 * reads the badge from the calls to `navigator.setAppBadge`.
 */
import { expect, test, vi } from 'vitest'
import { keepPushConnection } from '../pushConnection'
import { setBadgeNum, setCallbacks, start } from './push'

vi.mock('../pushConnection', { spy: true })

test('the badge counts what arrives while nobody looks', () => {
  const badge = vi.spyOn(navigator, 'setAppBadge').mockResolvedValue()
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const notified = vi.fn<(push: object) => void>()
  const ignore = () => {}
  setCallbacks(ignore, notified, ignore, ignore)
  start('', '', ignore, ignore)
  const receive = vi.mocked(keepPushConnection).mock.lastCall?.[0]
  const push = { title: 'Ready', content: '', extra: { type: 'any' } }
  const arrive = () => receive?.(JSON.stringify({ type: 'notification', ...push }))

  arrive()
  arrive()
  expect(notified).toHaveBeenLastCalledWith(push)
  setBadgeNum(0)
  arrive()
  isHidden.mockReturnValue(false)
  arrive()
  // Two arrivals while hidden give 1 and 2, the reset reports 0, and the next arrival counts on
  // from there to 1. The last finds the page visible and adds no call.
  expect(badge.mock.calls).toEqual([[1], [2], [0], [1]])
})
