/*
 * Runs the watcher on a fake clock and counts how often one event is announced. `countOf`
 * subscribes first and then starts the watcher, both in an effect scope that ends after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { isServiceAway } from '@/common/request'
import { whenOutdated, type Outdating } from '@/common/whenOutdated'
import { comeBack, watchForOutdating } from './outdating'

let scope: EffectScope
beforeEach(() => {
  // Months count from zero: this is 5 May, one minute before midnight.
  vi.useFakeTimers({ now: new Date(2026, 4, 5, 23, 59) })
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

function countOf(event: Outdating) {
  const heard = vi.fn<() => void>()
  scope.run(() => {
    whenOutdated([event], heard)
    watchForOutdating()
  })
  return heard
}

test('a day begins at midnight, or when the phone wakes up after it', async () => {
  const days = countOf('midnight')
  comeBack()
  // The module took its day from the real clock when it was loaded, so this first return may
  // already announce one. Later counts start from here.
  const before = days.mock.calls.length
  await vi.advanceTimersByTimeAsync(60_000)
  expect(days).toHaveBeenCalledTimes(before + 1)
  comeBack()
  expect(days).toHaveBeenCalledTimes(before + 1)
  vi.setSystemTime(new Date(2026, 4, 8, 7))
  comeBack()
  expect(days).toHaveBeenCalledTimes(before + 2)
  // A laptop whose screen shows the app again tells nobody that it slept.
  vi.setSystemTime(new Date(2026, 4, 9, 7))
  // The timer set at the last return is due after 60 s at most, however far midnight is.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(days).toHaveBeenCalledTimes(before + 3)
})

test('a service that is back is noticed though nobody asks for anything', async () => {
  const returns = countOf('service')
  isServiceAway.value = true
  await vi.advanceTimersByTimeAsync(20_000)
  expect(returns).not.toHaveBeenCalled()
  // 20 s and 10 s make up the 30 s after which the service is asked again.
  await vi.advanceTimersByTimeAsync(10_000)
  await vi.waitFor(() => expect(returns).toHaveBeenCalledOnce())
})
