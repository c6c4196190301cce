import type { RecordTodo } from '@/common/detail/recordTodos'
import {
  followTodos,
  refreshTodoReminder,
  removeTodoReminder,
  setTodoReminder,
  type ReminderSource,
  type ReminderTodo,
} from '@/common/todos/calendarReminders'

export interface TodoReminderHost {
  identity: () => string
  /** The user sees the page. */
  active: () => boolean
  todos: () => readonly RecordTodo[]
  /** The record. */
  source: () => ReminderSource
  writable: () => boolean
  /** Shows the way to the permission. */
  denied: () => void
  /** The system asks for it above the page, where the editor of the to-do ("" for a new one) is in the way. */
  beforePermission: (id: string) => void
}

/** Keeps the reminders in the phone's calendar in step with the to-dos of a record. */
export function createTodoReminderBridge(host: TodoReminderHost) {
  function onRefused() {
    const owner = host.identity()
    return () => {
      if (host.active() && owner === host.identity()) host.denied()
    }
  }

  function set(before: RecordTodo | null, after: RecordTodo, isWanted: boolean) {
    host.beforePermission(before?.id ?? '')
    const old = before && reminderOf(before)
    void setTodoReminder(old, reminderOf(after), host.source(), isWanted, onRefused())
  }

  /** From the menu of a to-do. */
  function toggle(id: string, hasReminder: boolean) {
    const todo = host.todos().find((other) => other.id === id)
    if (todo && host.writable()) set(todo, todo, !hasReminder)
  }

  function sync(before: RecordTodo | null, after: RecordTodo | null, isWanted?: boolean) {
    if (after && isWanted !== undefined) set(before, after, isWanted)
    else if (before && after) {
      void refreshTodoReminder(reminderOf(before), reminderOf(after), host.source())
    } else if (before) void removeTodoReminder(reminderOf(before))
  }

  /** As the service has them by now. */
  const follow = () => followTodos(host.todos().map(reminderOf), host.source())

  return { toggle, sync, follow }
}

function reminderOf({ id, title, deadline, done }: RecordTodo): ReminderTodo {
  return { id, title, deadline, status: done ? 'done' : 'in_progress' }
}
