/*
 * Lets events come due by moving the clock, the time zone or the start, and reads what was
 * reminded of from the titles passed to `showNotification`. The plugin keeps its events in the
 * module, so they outlive a test: what has not been reminded of by the end is deleted there.
 * Adding needs the permission for notifications, which is why it is granted first.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { userDecides } from '@/testing/userDecides'
import { showNotification } from '../notifications'
import { openPermissions } from '../permissions'
import { calendarAdd, calendarDelete, startReminding } from './ts-calendar'

vi.mock('../notifications', { spy: true })

const day = 24 * 3_600_000
const keepAll = async () => {}

// Also brings the real clock back when a test fails halfway.
afterEach(() => void vi.useRealTimers())

/**
 * With 15 minutes of notice, an event in 0 ms is due at once and one in a day is not.
 */
function eventIn(ms: number, id: string) {
  const dtstart = Date.now() + ms
  return { id, title: id, notes: '', dtstart, dtend: dtstart + 1, reminder: 15 }
}

test('it reminds once of what is due, also after weeks and of what was missed', async () => {
  vi.mocked(showNotification).mockResolvedValue()
  const reminders = () => vi.mocked(showNotification).mock.calls.map(([{ title }]) => title)
  // Refused before it is kept, so it is missing from the reminders below although it starts as
  // early as 'missed'.
  expect(await calendarAdd(eventIn(day, 'without permission'))).toBe('refused')

  await userDecides('notifications', 'granted')
  await openPermissions()
  // The interval has to be faked before `startReminding` sets it, or advancing the time would not
  // run it.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'] })
  await calendarAdd(eventIn(day, 'missed'))
  await calendarAdd(eventIn(60 * day, 'far away'))
  await calendarAdd(eventIn(60 * day, 'deleted'))
  expect(await calendarDelete('deleted')).toBe(true)
  expect(await calendarDelete('deleted')).toBe(true)

  vi.setSystemTime(Date.now() + 2 * day)
  startReminding(keepAll)
  await vi.waitFor(() => expect(reminders()).toEqual(['missed']))
  // Now 'far away' starts in 16 minutes and is due in one. The looks within the first 30 seconds
  // come too early; 60 seconds later one has found it.
  vi.setSystemTime(Date.now() + 58 * day - 16 * 60_000)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(reminders()).toEqual(['missed'])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reminders()).toEqual(['missed', 'far away'])
})

test('nine o’clock stays nine o’clock for who travels east', async () => {
  await userDecides('notifications', 'granted')
  await openPermissions()
  // Calls left from the test before would satisfy the `waitFor` below at once.
  vi.mocked(showNotification).mockClear().mockResolvedValue()
  // With an offset of 0, the local start is noted in UTC. Read again eight hours further east, the
  // same text means a moment eight hours earlier: 8 h 1 min ahead becomes one minute and is due, 9
  // h becomes an hour and is not.
  const inLondon = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(0)
  await calendarAdd(eventIn(8 * 3_600_000 + 60_000, 'in a minute'))
  await calendarAdd(eventIn(9 * 3_600_000, 'in an hour'))
  inLondon.mockRestore()
  startReminding(keepAll)
  await vi.waitFor(() => expect(showNotification).toHaveBeenCalled())
  const titles = vi.mocked(showNotification).mock.calls.map(([{ title }]) => title)
  expect(titles).toEqual(['in a minute'])
  await calendarDelete('in an hour')
})

test('who wants to be reminded has the last word on it', async () => {
  await userDecides('notifications', 'granted')
  await openPermissions()
  vi.mocked(showNotification).mockClear().mockResolvedValue()
  for (const id of ['kept', 'deleted', 'moved']) await calendarAdd(eventIn(0, id))
  // All three are due when this is called. Afterwards the events are looked up again by id: one is
  // gone, one is no longer due, and one has its new title.
  startReminding(async () => {
    await calendarDelete('deleted')
    await calendarAdd(eventIn(day, 'moved'))
    await calendarAdd({ ...eventIn(0, 'kept'), title: 'Renamed' })
  })
  await vi.waitFor(() => expect(showNotification).toHaveBeenCalled())
  expect(vi.mocked(showNotification).mock.calls.map(([{ title }]) => title)).toEqual(['Renamed'])
  await calendarDelete('moved')
})

test('what the disk refuses has not happened', async () => {
  await userDecides('notifications', 'granted')
  await openPermissions()
  vi.mocked(showNotification).mockClear().mockResolvedValue()
  const put = vi.spyOn(IDBObjectStore.prototype, 'put')
  const refuseOnce = () =>
    put.mockImplementationOnce(() => {
      throw new DOMException('input/output error', 'UnknownError')
    })
  await calendarAdd(eventIn(0, 'kept'))
  refuseOnce()
  expect(await calendarDelete('kept')).toBe(false)
  refuseOnce()
  expect(await calendarAdd(eventIn(0, 'refused'))).toBe('failed')
  startReminding(keepAll)
  await vi.waitFor(() => expect(showNotification).toHaveBeenCalled())
  // The refused deletion put 'kept' back, and the refused addition left nothing behind.
  expect(vi.mocked(showNotification).mock.calls.map(([{ title }]) => title)).toEqual(['kept'])
})

test('a reminder comes although it could not be renewed', async () => {
  await userDecides('notifications', 'granted')
  await openPermissions()
  vi.mocked(showNotification).mockClear().mockResolvedValue()
  await calendarAdd(eventIn(0, 'as it was'))
  // The rejection is caught before the due events are collected, so the event is still reminded
  // of.
  startReminding(() => Promise.reject(new Error('unreadable')))
  await vi.waitFor(() => expect(showNotification).toHaveBeenCalledOnce())
})
