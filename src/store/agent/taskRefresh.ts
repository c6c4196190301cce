import { markRaw, toRaw } from 'vue'
import { mergeAgentTask } from '@/common/agent/agentMerge'
import { isAgentTaskTerminal, noFailure, type AgentTask } from '@/common/agent/agentRecords'
import { readAgentTask } from '@/common/agent/agentTasks'
import type { ApiResponse } from '@/common/request'
import { latestRun } from '@/common/latestRun'
import { findAnswer, isRefused, type SessionCore } from './sessionCore'
import type { SessionMessages } from './sessionMessages'
import type { SessionProcesses } from './sessionProcesses'
import type { TaskConnection } from './taskConnection'
import type { TaskReports } from './taskReports'

/** In ms, until the answer of a task that has ended is looked for again. */
const retryAfter = { failure: 5000, missing: 1500 }
/** Of an answer that should be among the messages. */
const mostRetries = 3

/** What follows a task needs of the session. */
export interface TaskParts {
  connection: TaskConnection
  processes: SessionProcesses
  messages: SessionMessages
  reports: TaskReports
  loadArtifacts: () => Promise<void>
}

export type TaskRefresh = ReturnType<typeof createTaskRefresh>

/** The task that is followed, as the service has it, and what remains to be done at its end. */
export function createTaskRefresh(core: SessionCore, parts: TaskParts) {
  const { state, hooks } = core
  const { connection, loadArtifacts } = parts
  const { syncTaskProcess } = parts.processes
  const refreshes = latestRun(core.moment)
  let answerRetries = 0
  /** Why the last look failed, for as long as the chat shows it. */
  let shownFailure = noFailure
  core.whenReset(() => (answerRetries = 0))

  const isOver = () => state.task !== null && isAgentTaskTerminal(state.task)

  function setTask(task: AgentTask) {
    state.task = markRaw(task)
  }

  /** Take it before waiting. */
  function watchTask() {
    const isHere = core.visit()
    const taskId = state.task?.id
    return () => isHere() && state.task?.id === taskId
  }

  /** From now on, this is the one. Whether it is another one. */
  function adoptTask(task: AgentTask): boolean {
    const isNew = task.id !== state.task?.id
    if (isNew) {
      connection.stopConnection()
      connection.forgetAnswer()
      answerRetries = 0
    }
    setTask(mergeAgentTask(state.task, task))
    syncTaskProcess()
    return isNew
  }

  /** Whether it is known how far the task is. */
  async function refreshTask(): Promise<boolean> {
    const { task: before } = state
    if (!before || !core.canAct()) return false
    const isLatest = refreshes.start()
    const isSameTask = watchTask()
    const isCurrent = () => isLatest() && isSameTask()
    try {
      const reply = await hooks.api.task(core.owner(), before.id)
      if (!isCurrent()) return false
      const task = readAgentTask(reply, before.id)
      if (!task) return fail(reply)
      const wasOver = isOver()
      setTask(mergeAgentTask(state.task, task, task.persistentInteractions))
      if (wasOver && !isOver()) answerRetries = 0
      const isOutdated = state.error.kind === 'offline' || toRaw(state.error) === shownFailure
      if (isOutdated) state.error = noFailure
      syncTaskProcess()
      await parts.processes.loadAsked(task, reply.data)
      if (!isCurrent()) return false
      syncTaskProcess()
      if (isOver()) await finishTask(false)
      return true
    } catch {
      return isCurrent() && fail()
    }
  }

  function fail(reply?: ApiResponse): false {
    shownFailure = core.failureOf(reply?.code === 200 ? undefined : reply)
    state.error = shownFailure
    return false
  }

  /** Once the task has ended: its answer becomes a message. */
  async function finishTask(isReadAgain = true): Promise<void> {
    connection.stopConnection()
    Object.assign(state, { connection: 'idle', stopping: false })
    const { task } = state
    if (!task) return
    const isCurrent = watchTask()
    syncTaskProcess()
    if (isReadAgain) {
      const reply = await hooks.api.task(core.owner(), task.id)
      if (!isCurrent()) return
      const latest = readAgentTask(reply, task.id)
      if (latest) setTask(mergeAgentTask(state.task, latest))
    }
    parts.reports.reportTaskResult(state.task ?? task)
    const isLoaded = await parts.messages.loadMessages(false, task.id)
    if (!isCurrent()) return
    void loadArtifacts()
    syncTaskProcess()
    if (!isLoaded) {
      // The network may have gone with the last word.
      if (!isRefused(state)) finishLater(retryAfter.failure, isCurrent, true)
    } else if (task.status === 'success' && !findAnswer(state, task.id)) {
      if (answerRetries++ < mostRetries) finishLater(retryAfter.missing, isCurrent, false)
      else if (core.isActive()) state.error = { kind: 'failed', message: '' }
    }
  }

  function finishLater(ms: number, isCurrent: () => boolean, isReadAgain: boolean) {
    if (!core.isActive()) return
    connection.startTimer('reconnect', ms, () => {
      if (isCurrent() && core.isActive()) void finishTask(isReadAgain)
    })
  }

  return { isOver, setTask, watchTask, adoptTask, refreshTask, finishTask }
}
