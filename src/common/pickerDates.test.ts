/*
 * Checks the picker's time arithmetic under a frozen clock: the next free slot, the way from a
 * text to wheel rows and back, and days around a clock change. Real time returns after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  formatPickerDateTime,
  nextFiveMinuteSlot,
  parseDateTimeOrNextSlot,
  pickedDateTime,
  pickerDays,
  pickerIndicesOf,
} from './pickerDates'

afterEach(() => void vi.useRealTimers())

function clockReads(moment: string) {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(moment) })
}

// The slot lies strictly after now: 10:05:00 gives 10:10, not itself.
test.each([
  ['2026-03-05T10:04:30', '2026-03-05 10:05:00'],
  ['2026-03-05T10:05:00', '2026-03-05 10:10:00'],
  ['2026-03-05T23:58:30', '2026-03-06 00:00:00'],
])('at %s, the next five-minute mark is %s', (now, slot) => {
  clockReads(now)
  expect(formatPickerDateTime(nextFiveMinuteSlot())).toBe(slot)
  expect(parseDateTimeOrNextSlot('soon')).toEqual(nextFiveMinuteSlot())
})

// Minutes round to the nearest row: 14:03 gives row 1. For 14:58 row 12 would be the next hour, so
// it is held at row 11, which is 55.
test.each([
  ['2026-03-10 14:03:00', '2026-03-10 14:05:00'],
  ['2026-03-10T14:07:00', '2026-03-10 14:05:00'],
  ['2026-03-10 14:58:00', '2026-03-10 14:55:00'],
  // A day that isn't offered opens on today.
  ['2026-03-04 14:05:00', '2026-03-05 14:05:00'],
  ['2026-05-05 14:05:00', '2026-03-05 14:05:00'],
])('%s opens the wheels at %s', (value, shown) => {
  clockReads('2026-03-05T10:00:00')
  const days = pickerDays(60)
  const picked = pickedDateTime(pickerIndicesOf(parseDateTimeOrNextSlot(value), days), days)
  expect(formatPickerDateTime(picked)).toBe(shown)
})

test('a day is a day where the clocks change, too', () => {
  // China's clocks went forward in the night to the 17th.
  clockReads('1988-04-15T10:00:00')
  const days = pickerDays(5)
  // Hour row 14 and minute row 1 stand for 14:05.
  expect(days.map((_, day) => formatPickerDateTime(pickedDateTime([day, 14, 1], days)))).toEqual(
    [15, 16, 17, 18, 19, 20].map((day) => `1988-04-${day} 14:05:00`),
  )
})
