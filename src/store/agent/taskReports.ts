import { isAgentTaskTerminal, type AgentTask } from '@/common/agent/agentRecords'
import type { SessionCore } from './sessionCore'

export type TaskReports = ReturnType<typeof createTaskReports>

/** Tells how the questions of this session fared. It outlives the conversation on the screen. */
export function createTaskReports({ track }: SessionCore) {
  /** By task, in ms since the epoch. */
  const sentAt = new Map<string, number>()
  /** The task that is followed without a stream. */
  let polled = ''

  function reportConnection(taskId: string, connection_state: 'polling' | 'sse') {
    const isPolled = connection_state === 'polling'
    if (isPolled === (polled === taskId)) return
    polled = isPolled ? taskId : ''
    track('connectionState', { task_id: taskId, connection_state })
  }

  function reportTaskResult(task: AgentTask) {
    const sent = sentAt.get(task.id)
    if (sent === undefined || !isAgentTaskTerminal(task)) return
    sentAt.delete(task.id)
    if (polled === task.id) polled = ''
    const taken = Date.parse(task.finishedAt ?? '') - Date.parse(task.createdAt)
    track('taskResult', {
      task_id: task.id,
      conversation_id: task.conversationId || undefined,
      result: task.status,
      ...(taken >= 0
        ? { duration_ms: taken }
        : { observed_duration_ms: Math.max(0, Date.now() - sent) }),
      error_type: task.errorCode || undefined,
    })
  }

  return {
    noteSent: (taskId: string, at: number) => void sentAt.set(taskId, at),
    reportConnection,
    reportTaskResult,
  }
}
