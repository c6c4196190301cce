import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { whenOutdated } from '@/common/whenOutdated'
import { comeBack, watchForOutdating } from './outdating'

const scope = effectScope()
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 4, 5, 23, 59) }))
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('a day begins at midnight, or when the phone wakes up after it', async () => {
  const days = vi.fn<() => void>()
  scope.run(() => {
    whenOutdated(['midnight'], days)
    watchForOutdating()
  })
  comeBack()
  const before = days.mock.calls.length
  await vi.advanceTimersByTimeAsync(60_000)
  expect(days).toHaveBeenCalledTimes(before + 1)
  comeBack()
  expect(days).toHaveBeenCalledTimes(before + 1)
  vi.setSystemTime(new Date(2026, 4, 8, 7))
  comeBack()
  expect(days).toHaveBeenCalledTimes(before + 2)
})
