/*
 * Checks how times from the service are read and how moments and durations are written. The
 * expected clock times hold in a zone eight hours ahead of UTC: 01:07Z has to read 09:07.
 */
import { expect, test } from 'vitest'
import { formatCardClock, formatClock, formatDate, formatMsClock, parseTime } from './time'

test.each([
  ['2026-03-05 09:07:00', '2026-03-05 09:07:00'],
  [' 2026-03-05T09:07:00 ', '2026-03-05 09:07:00'],
  ['2026-03-05T01:07:00Z', '2026-03-05 09:07:00'],
  ['2026-03-05', '2026-03-05 00:00:00'],
  [1_772_672_820, '2026-03-05 09:07:00'],
  [1_772_672_820_000, '2026-03-05 09:07:00'],
  ['1772672820', '2026-03-05 09:07:00'],
])('%s is a moment', (value, local) => {
  expect(formatDate(parseTime(value) ?? 0, 'YYYY-MM-DD HH:mm:ss')).toBe(local)
})

// Unreadable text and 1e300, which is beyond the range of a Date, end as NaN, which fails the same
// "above zero" check as 0 and -5.
test.each(['', '0', 0, -5, 1e300, 'soon', 'Meeting 7', '2026-99-99 00:00:00'])(
  '%s is no moment',
  (value) => expect(parseTime(value)).toBeNull(),
)

test.each([
  [59.9, '00:59'],
  [60, '01:00'],
  [3600, '01:00:00'],
  [5400, '01:30:00'],
  [360_000, '100:00:00'],
  [-1, '00:00'],
  [Number.NaN, '00:00'],
  [Number.POSITIVE_INFINITY, '00:00'],
])('%d seconds read %s', (seconds, clock) => {
  expect(formatClock(seconds)).toBe(clock)
})

test.each([
  [59, '00:59'],
  [3600, '1:00:00'],
  [36_000, '10:00:00'],
])('on a card, %d seconds read %s', (seconds, clock) => {
  expect(formatCardClock(seconds)).toBe(clock)
})

test('beyond an hour, some clocks go on with minutes', () => {
  // 3,723,500 ms are 3723 whole seconds: 62 minutes and 3 seconds.
  expect([999, 3_723_500].map(formatMsClock)).toEqual(['00:00', '62:03'])
})
