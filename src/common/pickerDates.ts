import { translate } from './i18n'
import { formatDate, parseTime, twoDigits } from './time'

export interface PickerDayOption {
  label: string
  /** Local midnight, in ms since 1970. */
  dayStart: number
}

export const pickerHours = countFrom(0, 24)
export const pickerMinutes = countFrom(0, 12).map((step) => step * 5)

const fiveMinutes = 5 * 60_000
const weekdays = [
  'sunday',
  'monday',
  'tuesday',
  'wednesday',
  'thursday',
  'friday',
  'saturday',
] as const

export function countFrom(first: number, length: number): number[] {
  return Array.from({ length }, (_, at) => first + at)
}

function startOfDay(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0)
}

/** The month counts from 1. */
export function daysInMonth(year: number, month: number): number {
  return new Date(year, month, 0).getDate()
}

function weekdayLabel(time: number): string {
  return translate(`utils.weekdays.${weekdays[new Date(time).getDay()] ?? 'sunday'}`)
}

/** Today and as many days after it. A day on which the clocks change is a day like any other. */
export function pickerDays(dayCount: number): PickerDayOption[] {
  const today = new Date()
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()]
  return countFrom(0, dayCount + 1).map((after) => {
    const dayStart = new Date(year, month, day + after).getTime()
    return { dayStart, label: dateColumnLabel(dayStart, after === 0) }
  })
}

function dateColumnLabel(time: number, isToday: boolean) {
  if (isToday) return translate('components.datetimePicker.today')
  return translate('components.datetimePicker.dateColumn', {
    month: formatDate(time, 'MM'),
    day: formatDate(time, 'DD'),
    weekday: weekdayLabel(time),
  })
}

export function formatPickerDate(date: Date): string {
  return formatDate(date.getTime(), 'YYYY-MM-DD')
}

export function formatPickerDateTime(date: Date): string {
  return formatDate(date.getTime(), 'YYYY-MM-DD HH:mm:ss')
}

/** A moment as people write it, without seconds. */
export function dateTimeText(date: Date): string {
  return translate('components.datetimePicker.deadlineDisplay', {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    hour: twoDigits(date.getHours()),
    minute: twoDigits(date.getMinutes()),
  })
}

/** The next moment on a five-minute mark. */
export function nextFiveMinuteSlot(): Date {
  return new Date((Math.floor(Date.now() / fiveMinutes) + 1) * fiveMinutes)
}

export function parseDateTimeOrNextSlot(text: string): Date {
  const time = parseTime(text)
  return time === null ? nextFiveMinuteSlot() : new Date(time)
}

/** The rows of the day, the hour and the minute. A day that isn't offered gives today. */
export function pickerIndicesOf(date: Date, days: readonly PickerDayOption[]): number[] {
  const dayStart = startOfDay(date.getTime())
  const day = days.findIndex((option) => option.dayStart === dayStart)
  const minute = Math.min(Math.round(date.getMinutes() / 5), pickerMinutes.length - 1)
  return [Math.max(0, day), date.getHours(), minute]
}

export function pickedDateTime(
  [day = 0, hour = 0, minute = 0]: readonly number[],
  days: readonly PickerDayOption[],
): Date {
  const date = new Date(days[day]?.dayStart ?? Date.now())
  date.setHours(pickerHours[hour] ?? 0, pickerMinutes[minute] ?? 0, 0, 0)
  return date
}
