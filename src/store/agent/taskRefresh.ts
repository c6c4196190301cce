import { markRaw, toRaw } from 'vue'
import { mergeAgentTask } from '@/common/agent/agentMerge'
import {
  isAgentTaskTerminal,
  noFailure,
  type AgentFailure,
  type AgentTask,
} from '@/common/agent/agentRecords'
import { readAgentTask } from '@/common/agent/agentTasks'
import { latestRun } from '@/common/latestRun'
import { findAnswer, findQuestion, isRefused, type SessionCore } from './sessionCore'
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
  /** To be called when the service refuses what belongs to the conversation: it may be gone. */
  leaveDeleted: () => Promise<void>
}

export type TaskRefresh = ReturnType<typeof createTaskRefresh>

/** The task that is followed, as the service has it, and what remains to be done at its end. */
export function createTaskRefresh(core: SessionCore, parts: TaskParts) {
  const { state, hooks } = core
  const { connection, loadArtifacts } = parts
  const { syncTaskProcess } = parts.processes
  const refreshes = latestRun(core.moment)
  /** Why the last look failed, for as long as the chat shows it. */
  let shownFailure = noFailure
  /** By task: when its answer is looked for again. Each look replaces the plan of the one before. */
  const nextFetches = new Map<string, number>()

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
      parts.messages.keepAnswer()
      connection.forgetAnswer()
    }
    setTask(mergeAgentTask(state.task, task))
    syncTaskProcess()
    return isNew
  }

  /** Whether it is known how far the task is. */
  async function refreshTask(): Promise<boolean> {
    const { task: before } = state
    if (!before || !core.canAct()) return false
    const wasOver = isOver()
    const isLatest = refreshes.start()
    const isSameTask = watchTask()
    const isCurrent = () => isLatest() && isSameTask()
    const reply = await hooks.api.task(core.owner(), before.id)
    if (!isCurrent()) return false
    const task = readAgentTask(reply, before.id)
    if (!task) {
      // It has ended meanwhile: nobody needs to hear that this look has failed.
      if (!wasOver && isOver()) return true
      showFailure(core.failureOf(reply.code === 200 ? undefined : reply))
      return false
    }
    setTask(mergeAgentTask(state.task, task, task.persistentInteractions))
    forgetFailure()
    syncTaskProcess()
    await parts.processes.loadAsked(task, reply.data)
    if (!isCurrent()) return false
    syncTaskProcess()
    if (isOver()) await finishTask(false)
    return true
  }

  function showFailure(failure: AgentFailure) {
    shownFailure = failure
    state.error = failure
  }

  function forgetFailure() {
    const isOutdated = state.error.kind === 'offline' || toRaw(state.error) === shownFailure
    if (isOutdated) state.error = noFailure
  }

  /** Once the task has ended. */
  async function finishTask(isReadAgain = true): Promise<void> {
    connection.stopConnection()
    Object.assign(state, { connection: 'idle', stopping: false })
    // Whatever failed on the way there.
    if (!state.uncertain) state.error = noFailure
    if (state.task) await fetchAnswer(state.task.id, isReadAgain)
  }

  /** The answer becomes a message, also when the next question has been asked by then. */
  async function fetchAnswer(taskId: string, isReadAgain: boolean, misses = 0): Promise<void> {
    const isHere = core.visit()
    const isCurrent = () => state.task?.id === taskId
    const latest = () => (isCurrent() ? state.task : findQuestion(state, taskId)?.process)
    if (isReadAgain) {
      const reply = await hooks.api.task(core.owner(), taskId)
      if (!isHere()) return
      const task = readAgentTask(reply, taskId)
      if (task && isCurrent()) setTask(mergeAgentTask(state.task, task))
      syncTaskProcess(task ?? latest())
    }
    const ended = latest()
    if (ended) parts.reports.reportTaskResult(ended)
    const failure = await parts.messages.loadTaskMessages(taskId)
    if (!isHere()) return
    void loadArtifacts()
    syncTaskProcess(latest())

    const isReadable = !isCurrent() || state.answer !== ''
    function fetchLater(ms: number, isReread: boolean, missed: number) {
      clearTimeout(nextFetches.get(taskId))
      const timer = setTimeout(() => {
        if (isHere() && core.isActive()) void fetchAnswer(taskId, isReread, missed)
      }, ms)
      nextFetches.set(taskId, timer)
    }
    if (failure.kind) {
      if (!isReadable) showFailure(failure)
      // The network may have gone with the last word.
      if (!isRefused({ error: failure })) fetchLater(retryAfter.failure, true, misses)
    } else if (ended?.status !== 'success' || findAnswer(state, taskId)) {
      forgetFailure()
    } else if (misses < mostRetries) {
      fetchLater(retryAfter.missing, false, misses + 1)
    } else if (!isReadable) {
      showFailure(core.failureOf())
    }
  }

  return { isOver, setTask, watchTask, adoptTask, refreshTask, finishTask }
}
