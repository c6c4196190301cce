import { expect, test, vi } from 'vitest'
import {
  hasPlaceForFiles,
  lookForDisk,
  reportRefusedWrite,
  tellRefusedWrites,
  type RefusedWrite,
} from './diskSpace'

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

test('who browses privately learns at the start, and at each try, that nothing can be recorded', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  // What another test reported is no longer news.
  vi.useFakeTimers({ toFake: ['performance'] })
  vi.advanceTimersByTime(3_600_000)
  const told: RefusedWrite[] = []
  tellRefusedWrites((refusal) => told.push(refusal))
  await lookForDisk()
  expect([hasPlaceForFiles(), told]).toEqual([true, []])

  const refusal = new DOMException('not in a private tab', 'SecurityError')
  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValue(refusal)
  await lookForDisk()
  expect(told).toEqual(['no disk'])
  expect(hasPlaceForFiles()).toBe(false)
  expect(told).toEqual(['no disk', 'no disk'])

  // The next try finds a disk that was only busy, or full, at the start.
  vi.mocked(navigator.storage.getDirectory).mockRestore()
  expect(hasPlaceForFiles()).toBe(false)
  await vi.waitUntil(hasPlaceForFiles)
  const full = new DOMException('no space', 'QuotaExceededError')
  vi.spyOn(navigator.storage, 'getDirectory').mockRejectedValueOnce(full)
  await lookForDisk()
  expect(hasPlaceForFiles()).toBe(true)
  vi.useRealTimers()
})
