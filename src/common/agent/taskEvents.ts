import { openEventStream } from '@/platform/http/eventStream'
import type { StreamEvent } from '@/platform/http/eventReader'
import { isAgentOwnerCurrent, type AgentOwner } from '@/store/agent/agentOwner'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import { idInPath } from '../ids'
import { coerceObject, parseJson, trimmedString } from '../json'
import type { AgentStep, AgentTask } from './agentRecords'
import { parseAgentStep, parseAgentTask } from './agentTasks'

/** What the service tells while it answers. Ids may be "" and come again after a cut. */
export type TaskEvent = { id: string } & (
  | { kind: 'answer'; text: string }
  | { kind: 'step'; taskId: string; step: AgentStep }
  | { kind: 'task'; task: AgentTask }
)

export interface TaskEventHandlers {
  open: () => void
  /** It could not open, broke or was ended: it does not come back by itself. */
  error: () => void
  event: (event: TaskEvent) => void
}

/** Follows a task from behind the event with that id, or from its beginning. The answer ends it. */
export function openTaskEventStream(
  owner: AgentOwner,
  taskId: string,
  lastEventId: string,
  { open, error, event }: TaskEventHandlers,
): () => void {
  const token = effectiveAuthToken()
  if (!token || !isAgentOwnerCurrent(owner)) {
    error()
    return () => {}
  }
  const query = lastEventId && `?last_event_id=${encodeURIComponent(lastEventId)}`
  const host = hostFor('api').replace(/\/+$/, '')
  return openEventStream({
    url: `${host}/api/agent/tasks/${idInPath(taskId)}/events/stream${query}`,
    header: { Authorization: `Bearer ${token}` },
    onOpen: open,
    onEvent(message) {
      const told = readTaskEvent(message, taskId)
      if (told) event(told)
    },
    onError: error,
    onClose: error,
  })
}

/** Null for what is not of this task, or can't be read. */
export function readTaskEvent(message: StreamEvent, taskId: string): TaskEvent | null {
  const { type, data, lastEventId: id } = message
  if (type === 'answer') return { id, kind: 'answer', text: data }
  const source = coerceObject(parseJson(data))
  if (type === 'step') {
    const step = parseAgentStep(source)
    const isOfTask = (trimmedString(source.task_id) || taskId) === taskId
    return step && isOfTask ? { id, kind: 'step', taskId, step } : null
  }
  if (type !== 'task') return null
  const task = parseAgentTask({ ...source, task_id: source.task_id ?? taskId })
  return task?.id === taskId ? { id, kind: 'task', task } : null
}
