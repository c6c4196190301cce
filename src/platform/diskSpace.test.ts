import { expect, test, vi } from 'vitest'
import { reportRefusedWrite, tellRefusedWrites, type RefusedWrite } from './diskSpace'

test('the user hears of a trouble once, also of one from before the notices could show', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.useFakeTimers({ toFake: ['performance'] })
  const told: RefusedWrite[] = []
  const full = new DOMException('no space', 'QuotaExceededError')

  reportRefusedWrite(full)
  tellRefusedWrites((refusal) => told.push(refusal))
  expect(told).toEqual(['disk full'])

  for (let second = 0; second < 600; second++) {
    vi.advanceTimersByTime(1000)
    reportRefusedWrite(full)
  }
  expect(told).toEqual(['disk full'])

  vi.advanceTimersByTime(90_000)
  reportRefusedWrite(new Error('input/output error'))
  expect(told).toEqual(['disk full', 'disk fault'])
  vi.useRealTimers()
})
