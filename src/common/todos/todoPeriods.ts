import { formatDate } from '../time'

/** The stretch of days whose to-dos are shown. */
export type TodoPeriod = 'all' | 'day' | 'week' | 'month'

/** The first and the last day, as date keys; both "" for all days. */
export type TodoPeriodRange = readonly [first: string, last: string]

/** The day in local time, as "2026-03-05". */
export function formatDateKey(date: Date): string {
  return formatDate(date.getTime(), 'YYYY-MM-DD')
}

export function todayDateKey(): string {
  return formatDateKey(new Date())
}

/** Midnight of the day in local time. */
export function dateOfKey(key: string): Date {
  return dateOf(...numbersIn(key))
}

/** Year, month from 1 on, and day of the month. */
export function numbersIn(dateKey: string): [year: number, month: number, day: number] {
  const [year = 0, month = 1, day = 1] = dateKey.split('-').map(Number)
  return [year, month, day]
}

/** The period that holds the day. Weeks begin on Monday. */
export function todoPeriodRange(dateKey: string, period: TodoPeriod): TodoPeriodRange {
  const [year, month, day] = numbersIn(dateKey)
  const range = (first: number, last: number, lastMonth = month): TodoPeriodRange => [
    formatDateKey(dateOf(year, month, first)),
    formatDateKey(dateOf(year, lastMonth, last)),
  ]
  if (period === 'all') return ['', '']
  if (period === 'day') return [dateKey, dateKey]
  if (period === 'month') return range(1, 0, month + 1)
  const monday = day - ((dateOf(year, month, day).getDay() + 6) % 7)
  return range(monday, monday + 6)
}

function dateOf(year: number, month: number, day: number) {
  return new Date(year, month - 1, day)
}
