/*
 * Acts on an answer that exists or is being written. `regenerate` reads the input of the old task
 * back from the service and passes it to `ask`, while `stop` cancels the current task and then
 * finds out how it ended. Both raise a flag before they wait, `sending` or `stopping`, which
 * `busy` reads to keep other questions out.
 */
import { isAgentTaskTerminal, noFailure } from '@/common/agent/agentRecords'
import { parseTaskInput, readAgentTask } from '@/common/agent/agentTasks'
import { findMessage, type SessionCore } from './sessionCore'
import type { SessionSending } from './sessionSending'
import type { TaskConnection } from './taskConnection'
import type { TaskRefresh } from './taskRefresh'

/** Answers that the user does not want as they are: to be given again, or no further. */
export function createSessionRepeats(
  core: SessionCore,
  connection: TaskConnection,
  refresh: TaskRefresh,
  { busy, isBlocked, ask }: SessionSending,
) {
  const { state, hooks } = core

  /** Asks once more what led to the answer. The composer keeps what it holds. */
  async function regenerate(messageId: string) {
    core.syncOwner()
    if (busy() || isBlocked() || !core.canAct()) return
    const taskId = findMessage(state, messageId)?.taskId
    if (!taskId) {
      state.error = core.failureOf()
      return
    }
    const isCurrent = core.visit()
    Object.assign(state, { sending: true, error: noFailure })
    core.track('regenerate', { previous_task_id: taskId })
    connection.stopConnection()
    const reply = await hooks.api.task(core.owner(), taskId)
    if (!isCurrent()) return
    const task = readAgentTask(reply, taskId)
    const input = task && parseTaskInput(reply.data)
    // The task must belong to the conversation on show and have ended, otherwise its input isn't
    // asked again.
    const isHere = task?.conversationId === state.conversationId && isAgentTaskTerminal(task)
    if (input && isHere) await ask({ ...input, sendType: 'regenerate' })
    else state.error = core.failureOf(reply)
    if (isCurrent()) state.sending = false
  }

  /** Whether the answer has ended by it. */
  async function stop(): Promise<boolean> {
    const { task, stopping, interactions } = state
    if (!task || isAgentTaskTerminal(task) || stopping || interactions.submitting) return false
    if (!core.canAct()) return false
    // Taken before the wait, it also turns false when another task has become the current one.
    const isCurrent = refresh.watchTask()
    state.stopping = true
    core.track('stop', { task_id: task.id })
    const send = () => hooks.api.cancel(core.owner(), task.id)
    const reply = await core.write({ name: `agentTask:${task.id}` }, send)
    if (!isCurrent()) return false
    const isStopped = reply?.code === 200
    core.track('stopResult', {
      task_id: task.id,
      result: isStopped ? 'success' : 'failed',
      error_type: isStopped ? undefined : String(reply?.code ?? 'network'),
    })
    // The assistant may have been faster.
    const hasEnded = refresh.isOver()
    if (!isStopped && !hasEnded) state.error = core.failureOf(reply ?? undefined)
    // A cancel that was accepted doesn't show the end by itself, so the task is read again. If it
    // had already ended here, a failed cancel still gives true and shows no error.
    const isRead = hasEnded || (isStopped && (await refresh.refreshTask()))
    if (!isCurrent()) return false
    state.stopping = false
    return isRead
  }

  return { regenerate, stop }
}
