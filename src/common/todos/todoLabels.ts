/*
 * Turns the data of to-dos into the short texts that a screen shows: the days of a period, the
 * length and day of a recording, a due date, and the words for a failure. The period, metadata and
 * failure texts depend only on their arguments, the language coming in as a locale or as chosen
 * texts. The due date alone asks `translate` and takes no locale.
 */
import { translate } from '../i18n'
import type { HomeTexts } from '../i18n/homeTexts'
import { dateTimeText } from '../pickerDates'
import { parseTime } from '../time'
import type { TodoFailure, TodoGroup } from './todoAnswers'
import { dateOfKey, numbersIn, todoPeriodRange, type TodoPeriod } from './todoPeriods'
import type { TodoCopy } from './todoTexts'

/** The days that are shown, as short as they can be said; "" for all. */
export function todoPeriodLabel(dateKey: string, period: TodoPeriod, locale: string): string {
  if (period === 'all') return ''
  // Both ends read month/day in every language, with no year: the week of 2025-01-05 is
  // "12/30–1/5".
  if (period === 'week') return todoPeriodRange(dateKey, period).map(monthAndDay).join('–')
  const [year, month, day] = numbersIn(dateKey)
  const isEnglish = locale === 'en-US'
  if (period === 'month') return isEnglish ? `${year}/${month}` : `${year}年${month}月`
  return isEnglish ? `${month}/${day}` : `${month}月${day}日`
}

/** How long the recording is and on which day it was made: "1h 2m · 3/5 Thu". */
export function todoGroupMetadata(
  { durationSeconds, createdAt }: Pick<TodoGroup, 'durationSeconds' | 'createdAt'>,
  homeTexts: HomeTexts,
  copy: TodoCopy,
  locale: string,
): string {
  // Either part can be "" and is dropped, so no separator is left hanging.
  const parts = [lengthText(durationSeconds, homeTexts), dayText(createdAt, copy, locale)]
  return parts.filter(Boolean).join(' · ')
}

/** A due date as its reader writes dates. What is no date stands as it came. */
export function deadlineText(deadline: string): string {
  const time = parseTime(deadline)
  if (time === null) return deadline
  const due = new Date(time)
  // "YYYY-MM-DD" has ten characters, so anything longer carries a time of day.
  if (deadline.length > 10) return dateTimeText(due)
  const [year, month, day] = [due.getFullYear(), due.getMonth() + 1, due.getDate()]
  return translate('components.datetimePicker.dayDisplay', { year, month, day })
}

export function todoFailureText(
  failure: TodoFailure,
  homeTexts: HomeTexts,
  copy: TodoCopy,
): string {
  return {
    login: homeTexts.loginRequired,
    forbidden: homeTexts.noPermission,
    offline: homeTexts.offline,
    unsupported: copy.unsupported,
    failed: copy.loadFailed,
  }[failure]
}

function lengthText(seconds: number | null, texts: HomeTexts) {
  if (seconds === null) return ''
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  // A zero is falsy and drops out: 3725 s gives 1 hour and 2 minutes, 7200 s only "2h". Under a
  // minute nothing is left, and `lessThanMinute` steps in.
  const text = [hours && `${hours}${texts.hourUnit}`, minutes && `${minutes}${texts.minuteUnit}`]
  return text.filter(Boolean).join('').trim() || texts.lessThanMinute
}

function dayText(createdAt: string, { weekdays }: TodoCopy, locale: string) {
  // The day is read from the text itself, so no time zone can shift it.
  const [key] = /^\d{4}-\d{2}-\d{2}/.exec(createdAt) ?? []
  if (!key) return ''
  const [, month, day] = numbersIn(key)
  const date = locale === 'en-US' ? `${month}/${day}` : `${month}月${day}日`
  // `getDay` counts from Sunday as 0, the order of `weekdays`: 2026-03-05 gives 4, "Thu".
  return `${date} ${weekdays[dateOfKey(key).getDay()] ?? ''}`
}

function monthAndDay(dateKey: string) {
  const [, month, day] = numbersIn(dateKey)
  return `${month}/${day}`
}
