import { fetchRecordDetail } from '@/common/detail/detailApi'
import { parseRecordDetail } from '@/common/detail/recordDetail'
import {
  belongsToCurrentWorkspace,
  captureWorkspaceContext,
  isSameWorkspace,
} from '@/common/team/workspaceContext'
import { followTodos, removeTodoReminder } from '@/common/todos/calendarReminders'
import { until } from '@/common/until'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import type { CalendarEvent } from '@/platform/plugins/ts-calendar'
import { sleep } from '@/platform/sleep'
import { findRecordTodo } from './todoOverwrite'
import { workspaceBoot } from './workspaceSession'

/** In ms: after a start, it takes a while to be known in which space the user is. */
const longestWait = 20_000

/**
 * Before the phone reminds: others may have changed, finished or deleted the to-dos since, or their
 * recordings. What the service can't tell is left as it is.
 */
export async function renewReminders(due: readonly CalendarEvent[]) {
  await Promise.race([until(() => workspaceBoot.status !== 'loading'), sleep(longestWait)])
  await Promise.all(due.map(renew))
}

async function renew({ id, origin }: CalendarEvent) {
  if (!origin || !isConnected()) return
  const { recordId, space } = origin
  if (!belongsToCurrentWorkspace({ creation_scope: space })) return
  const context = captureWorkspaceContext()
  const [found, record] = await Promise.all([
    findRecordTodo(recordId, (todo) => todo.id === id),
    recordId ? fetchRecordDetail(recordId, false) : null,
  ])
  if (!isSameWorkspace(context)) return
  if (record?.code === 404) return removeTodoReminder({ id })
  const detail = parseRecordDetail(record?.data)
  // While the service listens to a recording, it tells of none of its to-dos.
  if ('code' in found || (recordId && detail?.taskStatus !== 'success')) return
  if (!found.todo) return removeTodoReminder({ id })
  const { title, deadline, done } = found.todo
  const todo = { id, title, deadline, status: done ? 'done' : 'in_progress' } as const
  return followTodos([todo], { ...origin, title: detail?.title ?? '' })
}
