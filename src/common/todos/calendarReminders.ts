import { shallowRef } from 'vue'
import {
  calendarAdd,
  calendarDelete,
  calendarEvents,
  calendarFind,
} from '@/platform/plugins/ts-calendar'
import { writeStorage } from '@/platform/storage'
import { translate } from '../i18n'
import { parseJson } from '../json'
import { storedText } from '../storedText'
import { captureWorkspaceContext, workspaceScopeKey } from '../team/workspaceContext'
import { parseTime } from '../time'
import { showAppToast } from '../toast'

/** A to-do as its reminder needs it. */
export interface ReminderTodo {
  id: string | number
  title: string
  /** "YYYY-MM-DD HH:mm:ss", or "" for none. */
  deadline: string
  status: 'done' | 'in_progress'
}

/** Where a to-do stands. */
export interface ReminderSource {
  /** Of its recording, as is the title; "" for a to-do that belongs to none. */
  recordId: string
  title: string
  /** As the phone stores it. */
  space: string
}

/** In the current space. Take it before waiting: its user may go to another one. */
export function reminderSource(recordId = '', title = ''): ReminderSource {
  return { recordId, title, space: workspaceScopeKey(captureWorkspaceContext()) }
}

/** Opens the way to the permission. Given only where the user asked for the change: they also hear how it went. */
type RefusedCallback = () => void

const storageKey = 'todo_calendar_reminder_ids'
/** In ms. */
const eventLength = 30 * 60_000
/** In minutes. */
const remindBefore = 15
const toastDelay = 300

/** The to-dos that the phone reminds of, whoever they belong to. Replaced whole. */
export const calendarReminderIds = shallowRef<readonly string[]>(storedIds())

function storedIds() {
  const stored = parseJson(storedText(storageKey))
  const ids = Array.isArray(stored) ? stored.map(normalizeReminderId) : []
  return [...new Set(ids)].filter(Boolean)
}

/** "" for what can't be an id. */
export function normalizeReminderId(id: unknown): string {
  if (typeof id === 'number') return Number.isSafeInteger(id) && id > 0 ? String(id) : ''
  return typeof id === 'string' && id.trim() ? id : ''
}

export function hasCalendarReminder(id: string | number): boolean {
  return calendarReminderIds.value.includes(normalizeReminderId(id))
}

function remember(id: string) {
  if (!calendarReminderIds.value.includes(id)) store([...calendarReminderIds.value, id])
}

function forget(id: string) {
  store(calendarReminderIds.value.filter((known) => known !== id))
}

function store(ids: readonly string[]) {
  calendarReminderIds.value = ids
  writeStorage(storageKey, JSON.stringify(ids))
}

/** What the user asked for: the switch of the editor, or the menu of the to-do. */
export async function setTodoReminder(
  before: ReminderTodo | null,
  after: ReminderTodo,
  source: ReminderSource,
  isWanted: boolean,
  onRefused: RefusedCallback,
) {
  const subject = before ?? after
  if (hasCalendarReminder(subject.id) && !(await removeReminder(subject, true))) return
  if (isWanted && isOpenAndDue(after)) await addReminder(after, source, onRefused)
}

/** After a change of the to-do itself. Says nothing. */
export async function refreshTodoReminder(
  before: ReminderTodo,
  after: ReminderTodo,
  source: ReminderSource,
) {
  if (!hasCalendarReminder(before.id) || !(await removeReminder(before))) return
  if (isOpenAndDue(after)) await addReminder(after, source)
}

/** After the to-do was deleted. Says nothing. */
export async function removeTodoReminder(todo: Pick<ReminderTodo, 'id'>) {
  if (hasCalendarReminder(todo.id)) await removeReminder(todo)
}

/** After recordings were deleted, and their to-dos with them. Says nothing. */
export function removeRemindersOf(recordIds: readonly string[]) {
  for (const { id, origin } of calendarEvents()) {
    if (origin && recordIds.includes(origin.recordId)) void removeTodoReminder({ id })
  }
}

/** Others may have changed or finished them, or renamed their recording. Says nothing. */
export async function followTodos(todos: readonly ReminderTodo[], source: ReminderSource) {
  const outdated = todos.filter((todo) => hasCalendarReminder(todo.id) && isOutdated(todo, source))
  await Promise.all(outdated.map((todo) => refreshTodoReminder(todo, todo, source)))
}

function isOutdated(todo: ReminderTodo, source: ReminderSource): boolean {
  const id = normalizeReminderId(todo.id)
  if (leaving.has(id) || !todo.title) return false
  const start = isOpenAndDue(todo) ? parseTime(todo.deadline) : null
  const event = calendarFind(id)
  if (event) {
    const isSame = event.dtstart === start && event.title === todo.title
    return !isSame || event.notes !== notesOf(source) || event.origin?.space !== source.space
  }
  // It has reminded already: only a later time is worth another one.
  return start !== null && start - remindBefore * 60_000 > Date.now()
}

function isOpenAndDue({ deadline, status }: ReminderTodo) {
  return deadline !== '' && status !== 'done'
}

const notesOf = ({ title: source }: ReminderSource) =>
  source && translate('detail.todo.calendarSourceDesc', { source })

async function addReminder(
  todo: ReminderTodo,
  source: ReminderSource,
  onRefused?: RefusedCallback,
) {
  const id = normalizeReminderId(todo.id)
  const dtstart = parseTime(todo.deadline)
  const { recordId, space } = source
  const event = {
    id,
    title: todo.title,
    notes: notesOf(source),
    origin: { recordId, space },
    dtend: (dtstart ?? 0) + eventLength,
    reminder: remindBefore,
  }
  const canBeAdded = id !== '' && todo.title !== '' && dtstart !== null
  const answer = canBeAdded ? await calendarAdd({ ...event, dtstart }) : 'failed'

  if (answer === 'added') remember(id)
  if (!onRefused) return
  if (answer === 'refused') onRefused()
  else toastLater(answer === 'added' ? 'calendarAddSuccess' : 'calendarAddFailed')
}

/** Their events are being taken out of the calendar. */
const leaving = new Set<string>()

/** A reminder that could not be removed is still there, and shows as such. */
async function removeReminder(todo: Pick<ReminderTodo, 'id'>, isAsked = false) {
  const id = normalizeReminderId(todo.id)
  leaving.add(id)
  const isRemoved = await calendarDelete(id)
  leaving.delete(id)
  if (isRemoved) forget(id)
  if (isAsked) toastLater(isRemoved ? 'calendarRemoveSuccess' : 'calendarRemoveFailed')
  return isRemoved
}

type Outcome =
  'calendarAddSuccess' | 'calendarAddFailed' | 'calendarRemoveSuccess' | 'calendarRemoveFailed'

let waitingToast = 0

/** Where a reminder is replaced, only the last outcome shows. */
function toastLater(outcome: Outcome) {
  clearTimeout(waitingToast)
  const title = translate(`detail.todo.${outcome}`)
  waitingToast = setTimeout(() => showAppToast({ title }), toastDelay)
}
