import { asFailure } from '../failure'
import { logFor } from '../log'
import { showNotification } from '../notifications'
import { permissionState, requestPermission } from '../permissions'
import { readStorage, saveStorage, writeStorage } from '../storage'
import { systemLocale } from '../systemTexts'

/**
 * The phone's own calendar: no browser lets an app write into another one. It holds what is still to
 * be reminded of, and can remind only while the app runs.
 */
export interface CalendarEvent {
  /** Of whoever adds it, who finds it again by this alone. */
  id: string
  title: string
  notes: string
  /** In ms since 1970. It stays at the same time of the day when the user travels to another time zone. */
  dtstart: number
  dtend: number
  /** In minutes before the start. */
  reminder: number
  /** What whoever adds it wants to know again of it. */
  origin?: { recordId: string; space: string }
}

const { warn } = logFor('platform/calendar')
const storageKey = 'phone_calendar'
/** In ms. A browser forgets longer timers, and stops short ones while the phone sleeps. */
const lookEvery = 20_000

interface KeptEvent extends CalendarEvent {
  /** The start in local time, such as "2026-03-05T09:07:00.000"; events from before an update have none. */
  localStart?: string
}

const stored = readStorage(storageKey)
let events: readonly KeptEvent[] = Array.isArray(stored) ? stored : []

/** Replaces an event with the same id. Without notifications, a calendar is of no use to anybody. */
export async function calendarAdd(event: CalendarEvent): Promise<'added' | 'refused' | 'failed'> {
  if (!(await requestPermission('notifications'))) return 'refused'
  return (await replace(event.id, event)) ? 'added' : 'failed'
}

/** Nothing once it has reminded. */
export const calendarFind = (id: string) => events.find((event) => event.id === id)

/** What is still to be reminded of. */
export const calendarEvents = () => events

/** Also true when there was none, or none any more. */
export async function calendarDelete(id: string): Promise<boolean> {
  return !calendarFind(id) || replace(id)
}

/** What the disk refuses hasn't happened: it would come back, or be gone, with the next start. */
async function replace(id: string, event?: CalendarEvent) {
  const before = calendarFind(id)
  put(id, event)
  try {
    await saveStorage(storageKey, events)
    return true
  } catch (reason) {
    warn('the disk refused a change:', asFailure(reason).errMsg)
    put(id, before)
    writeStorage(storageKey, events)
    return false
  }
}

function put(id: string, event: CalendarEvent | undefined) {
  const others = events.filter((known) => known.id !== id)
  events = event ? [...others, { ...event, localStart: localText(event.dtstart) }] : others
}

/** As ISO 8601 without a zone, which every zone reads as its own time. */
function localText(time: number) {
  const offset = new Date(time).getTimezoneOffset() * 60_000
  return new Date(time - offset).toISOString().slice(0, -1)
}

function followTimeZone() {
  events = events.map((event) => {
    const { localStart, dtstart, dtend } = event
    const start = localStart ? new Date(localStart).getTime() : dtstart
    return start === dtstart ? event : { ...event, dtstart: start, dtend: dtend + start - dtstart }
  })
}

type Renew = (due: readonly CalendarEvent[]) => Promise<unknown>
let isRenewing = false

/**
 * Begins with what came due while the app was closed. Before it reminds of something, its owner may
 * `renew` or delete it.
 */
export function startReminding(renew: Renew) {
  void remind(renew)
  setInterval(() => remind(renew), lookEvery)
}

async function remind(renew: Renew) {
  followTimeZone()
  if (isRenewing || permissionState('notifications') !== 'granted') return
  const ids = events.filter(isDue).map(({ id }) => id)
  if (!ids.length) return
  isRenewing = true
  // What can't be renewed is reminded of as it was: else nobody would be, until the next start.
  await renew(events.filter(isDue)).catch((reason) =>
    warn('not renewed:', asFailure(reason).errMsg),
  )
  isRenewing = false
  const due = events.filter((event) => ids.includes(event.id) && isDue(event))
  for (const { title, notes, dtstart, origin } of due) {
    void showNotification({
      title,
      content: [momentText(dtstart), notes].filter(Boolean).join('\n'),
      extra: { type: 'calendar.reminder', ...origin },
    })
  }
  events = events.filter((event) => !due.includes(event))
  writeStorage(storageKey, events)
}

function isDue({ dtstart, reminder }: CalendarEvent) {
  return dtstart - reminder * 60_000 <= Date.now()
}

function momentText(time: number) {
  return new Date(time).toLocaleString(systemLocale(), { dateStyle: 'medium', timeStyle: 'short' })
}
