/*
 * Checks that calendar reminders follow their to-dos: set by the user, refreshed after an edit on
 * this phone, or brought in line with a list that has changed elsewhere. Calls to the calendar and
 * the toasts are recorded, and what is remembered is read back through hasCalendarReminder.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { calendarAdd, calendarDelete, calendarFind } from '@/platform/plugins/ts-calendar'
import { readStorage } from '@/platform/storage'
import { setAppLocale } from '../i18n'
import { showAppToast } from '../toast'
import {
  followTodos,
  hasCalendarReminder,
  normalizeReminderId,
  refreshTodoReminder,
  reminderSource,
  removeTodoReminder,
  setTodoReminder,
  type ReminderTodo,
} from './calendarReminders'

// Spying keeps the real functions and records their calls; the tests replace a result where they
// need a certain one.
vi.mock('@/platform/plugins/ts-calendar', { spy: true })
vi.mock('../toast', { spy: true })

const todo: ReminderTodo = {
  id: 12,
  title: 'Call Lena',
  deadline: '2026-03-05 18:00:00',
  status: 'in_progress',
}
const weekly = reminderSource('aud_1', 'Weekly')
const refused = vi.fn<() => void>()
const set = (after: ReminderTodo, isWanted = true) =>
  setTodoReminder(todo, after, weekly, isWanted, refused)
const toasts = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)

// Remembered reminders outlive a test, so the one for this to-do is removed first. Clearing the
// mocks comes last, or the calls of that removal would count in the test.
beforeEach(async () => {
  setAppLocale('en-US')
  vi.mocked(calendarAdd).mockResolvedValue('added')
  vi.mocked(calendarDelete).mockResolvedValue(true)
  await removeTodoReminder(todo)
  vi.clearAllMocks()
})

test('the phone reminds a quarter of an hour before, and keeps in step with the to-do', async () => {
  await set(todo)
  // Months count from 0, so 2 is March, and the deadline is read as local time.
  const dtstart = new Date(2026, 2, 5, 18).getTime()
  expect(calendarAdd).toHaveBeenCalledExactlyOnceWith({
    id: '12',
    title: 'Call Lena',
    notes: 'From recording: Weekly',
    dtstart,
    dtend: dtstart + 30 * 60_000,
    reminder: 15,
    origin: { recordId: 'aud_1', space: weekly.space },
  })
  expect(hasCalendarReminder('12')).toBe(true)
  expect(readStorage('todo_calendar_reminder_ids')).toBe('["12"]')

  await refreshTodoReminder(todo, { ...todo, title: 'Call Leo' }, weekly)
  expect(calendarAdd).toHaveBeenLastCalledWith(expect.objectContaining({ title: 'Call Leo' }))
  await refreshTodoReminder(todo, { ...todo, status: 'done' }, weekly)
  expect(hasCalendarReminder(12)).toBe(false)
  // Reopening a finished to-do doesn't bring its reminder back.
  await refreshTodoReminder(todo, todo, weekly)
  expect(hasCalendarReminder(12)).toBe(false)
  // One message for the whole test: the refreshes after the first request stay silent.
  await vi.waitFor(() => expect(toasts()).toEqual(['Added to calendar']))
})

test('a to-do that another phone has moved or finished reminds at its new time, or no more', async () => {
  await set(todo)
  // What was added is handed back as what the calendar holds, so an unchanged to-do finds nothing
  // to replace.
  const event = vi.mocked(calendarAdd).mock.lastCall?.[0]
  vi.mocked(calendarFind).mockReturnValue(event)
  await followTodos([todo, { ...todo, id: 13 }], weekly)
  expect(calendarDelete).not.toHaveBeenCalled()

  const renamed = { ...weekly, title: 'Monthly' }
  await followTodos([{ ...todo, deadline: '2026-03-06 09:00:00' }], renamed)
  const dtstart = new Date(2026, 2, 6, 9).getTime()
  const added = expect.objectContaining({ dtstart, notes: 'From recording: Monthly' })
  expect(calendarAdd).toHaveBeenLastCalledWith(added)
  expect(hasCalendarReminder(12)).toBe(true)
  await followTodos([{ ...todo, status: 'done' }], weekly)
  expect(hasCalendarReminder(12)).toBe(false)
  // One call from setting it and one from the new deadline; finishing the to-do adds none.
  expect(calendarAdd).toHaveBeenCalledTimes(2)
})

test('whoever was reminded is reminded again only when the to-do comes later', async () => {
  await set(todo)
  // The event is no longer found in the calendar, though the reminder is still remembered.
  vi.mocked(calendarFind).mockReturnValue(undefined)
  await followTodos([todo], weekly)
  expect(calendarDelete).not.toHaveBeenCalled()
  await followTodos([{ ...todo, deadline: '2999-03-05 18:00:00' }], weekly)
  expect(calendarAdd).toHaveBeenCalledTimes(2)
})

test('a reminder that could not be removed is still there, and the user who asked hears of it', async () => {
  await set(todo)
  vi.mocked(calendarDelete).mockResolvedValue(false)
  // This failed removal follows an edit, the next one a direct request; both leave the id
  // remembered.
  await refreshTodoReminder(todo, { ...todo, status: 'done' }, weekly)
  await set(todo, false)
  expect(hasCalendarReminder(12)).toBe(true)
  // The last outcome takes the place of those that still wait.
  await vi.waitFor(() => expect(toasts()).toEqual(['Failed to remove calendar reminder']))
})

test('no reminder without a readable deadline or without permission', async () => {
  await set({ ...todo, deadline: 'soon' })
  expect(calendarAdd).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(toasts()).toEqual(['Failed to add calendar reminder']))
  // A refusal calls the callback and leaves no id behind.
  vi.mocked(calendarAdd).mockResolvedValue('refused')
  await set(todo)
  expect(refused).toHaveBeenCalledOnce()
  expect(hasCalendarReminder(12)).toBe(false)
})

test.each([
  [12, '12'],
  ['a', 'a'],
  [0, ''],
  [' ', ''],
  [null, ''],
])('the id %s is stored as "%s"', (id, stored) => expect(normalizeReminderId(id)).toBe(stored))
