/*
 * Follows reminders through one long scenario: to-dos are made with a reminder each, some under a
 * recording and some without, then changed or deleted by plain requests, and `renewReminders` has
 * to bring the calendar in line. Signing in and marking the workspace as ready come first, because
 * renewal waits while the workspace loads and skips events of other spaces. The calendar is shared
 * by all steps, so each one builds on the events that the one before left.
 */
import { expect, test } from 'vitest'
import { fetchRecordDetail } from '@/common/detail/detailApi'
import { setAppLocale } from '@/common/i18n'
import { jsonField } from '@/common/json'
import { apiRequest, type ApiRequestOptions } from '@/common/request'
import { reminderSource, setTodoReminder } from '@/common/todos/calendarReminders'
import { readId } from '@/common/types/ids'
import { openPermissions } from '@/platform/permissions'
import { calendarDelete, calendarEvents } from '@/platform/plugins/ts-calendar'
import { addRecord } from '@/testing/addRecord'
import { signIn } from '@/testing/signIn'
import { userDecides } from '@/testing/userDecides'
import { renewReminders } from './reminderRenewal'
import { getUserInfo } from './userStore'
import { resetTeamSession, storedUserToken, teamSession, workspaceBoot } from './workspaceSession'

const deadline = '2026-03-05 09:00:00'
const status = 'in_progress'

/** As a colleague does it, or the same user on another phone. */
const change = (method: ApiRequestOptions['method'], url: string, data?: object) =>
  apiRequest({ method, url: `api/${url}`, data })

async function remindOf(title: string, recordId = '', source = '') {
  const place = recordId ? { audio_public_id: recordId } : { audio_id: 0 }
  const id = readId((await change('POST', 'todos', { ...place, title, deadline, status })).data)
  const todo = { id, title, deadline, status } as const
  await setTodoReminder(null, todo, reminderSource(recordId, source), true, () => {})
  return id
}

/**
 * All events count as due here. They are read again afterwards, since renewal may remove or
 * rewrite them. `join` turns missing notes into an empty string, hence `Swim,` for a to-do without
 * a recording.
 */
async function renewed() {
  await renewReminders(calendarEvents())
  return calendarEvents().map(({ title, notes }) => [title, notes].join())
}

test('the phone reminds of to-dos as they are by now, and of none that others have deleted', async () => {
  setAppLocale('en-US')
  await userDecides('notifications', 'granted')
  await openPermissions()
  await signIn()
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })

  for (const { id } of calendarEvents()) await calendarDelete(id)
  const [talk, call] = [await addRecord('Talk'), await addRecord('Call')]
  const paint = await remindOf('Paint', talk, 'Talk')
  const cook = await remindOf('Cook', talk, 'Talk')
  await remindOf('Sing', call, 'Call')
  const before = ['Paint', 'Cook'].map((title) => `${title},From recording: Talk`)
  before.push('Sing,From recording: Call')
  // The service tells nothing of to-dos while it listens to their recording.
  expect(await renewed()).toEqual(before)
  const isHeard = async (id: string) =>
    jsonField((await fetchRecordDetail(id, false)).data, 'task_status') === 'success'
  // Until `task_status` is `success`, `renew` leaves these events as they are, so the edits below
  // would not show.
  await expect.poll(() => Promise.all([talk, call].map(isHeard))).toEqual([true, true])
  expect(await renewed()).toEqual(before)

  const [own, gone] = [await remindOf('Swim'), await remindOf('Run')]
  await change('PUT', `audio-update/${talk}`, { title: 'Plans' })
  await change('PUT', `todos/${paint}`, { title: 'Paint the hall' })
  await change('PUT', `todos/${own}`, { deadline: '2027-03-05 09:00:00' })
  await change('DELETE', `todos/${cook}`)
  await change('DELETE', `todos/${gone}`)
  // The detail of this recording then answers 404, which alone removes the reminder of Sing,
  // whatever the search for the to-do finds.
  await change('DELETE', `audio-delete/${call}`)

  // Another space knows nothing of them.
  Object.assign(teamSession, { teamId: 't1', token: 'team', ownerToken: storedUserToken() })
  // Paint, Cook, Sing, Swim and Run are all still there: `renew` returns before it asks, as their
  // space is not the current one.
  expect(await renewed()).toHaveLength(5)
  resetTeamSession()
  expect(await renewed()).toEqual(['Paint the hall,From recording: Plans', 'Swim,'])
  const [, swim] = calendarEvents()
  // Months count from 0, so 2 is March; the deadline is taken as local time.
  expect(swim?.dtstart).toBe(new Date(2027, 2, 5, 9).getTime())
})
