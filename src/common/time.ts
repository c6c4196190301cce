/**
 * The moment that a value of the service names, in ms since 1970, or null. A text without a zone,
 * such as "2026-03-05 09:07:00", is local time; a number below 10^12 counts seconds.
 */
export function parseTime(value: string | number): number | null {
  const text = String(value).trim()
  const count = Number(text)
  const isDateText = /^\d{4}-\d{2}-\d{2}/.test(text)
  const ms = count < 1e12 ? count * 1000 : count
  // By itself, JavaScript takes a date without a time for one in UTC.
  const dateText = text.length === 10 ? `${text}T00:00` : text.replace(' ', 'T')
  const time = new Date(isDateText ? dateText : ms).getTime()
  return time > 0 ? time : null
}

/** Local time in a pattern such as "YYYY-MM-DD HH:mm:ss"; each part is filled in once. */
export function formatDate(time: number, pattern: string): string {
  const date = new Date(time)
  return pattern
    .replace('YYYY', String(date.getFullYear()))
    .replace('MM', twoDigits(date.getMonth() + 1))
    .replace('DD', twoDigits(date.getDate()))
    .replace('HH', twoDigits(date.getHours()))
    .replace('mm', twoDigits(date.getMinutes()))
    .replace('ss', twoDigits(date.getSeconds()))
}

/** "05:07", from one hour on "01:05:07". */
export function formatClock(seconds: number): string {
  const { hours, minutes, rest } = partsOf(seconds)
  const parts = hours > 0 ? [hours, minutes, rest] : [minutes, rest]
  return parts.map(twoDigits).join(':')
}

/** Minutes and seconds, also beyond an hour: "62:03". */
export function formatMsClock(ms: number): string {
  const seconds = Math.floor(ms / 1000)
  return [Math.floor(seconds / 60), seconds % 60].map(twoDigits).join(':')
}

/** For cards, which have little room: "05:07", from one hour on "1:05:07". */
export function formatCardClock(seconds: number): string {
  return formatClock(seconds).replace(/^0(?=\d:\d\d:)/, '')
}

function isDuration(seconds: number) {
  return Number.isFinite(seconds) && seconds >= 0
}

/** A player that doesn't know its length yet says NaN or Infinity: that counts as none. */
function partsOf(seconds: number) {
  const whole = isDuration(seconds) ? Math.floor(seconds) : 0
  return {
    hours: Math.floor(whole / 3600),
    minutes: Math.floor((whole % 3600) / 60),
    rest: whole % 60,
  }
}

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
