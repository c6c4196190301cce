/*
 * Keeps the current task up to date while the session is active. openStream connects and passes
 * each new event through apply into the state, while a timer rereads the task beside the stream.
 * When the stream fails, falls silent or can't start offline, scheduleReconnect waits, reads the
 * task and then opens the stream again or waits once more. These paths share the received ids and
 * the failure count, which start over with another task or a session reset.
 */
import { mergeAgentStep, mergeAgentTask } from '@/common/agent/agentMerge'
import { isAgentTaskTerminal, type AgentStep, type AgentTask } from '@/common/agent/agentRecords'
import { byIndex, isAskUserWaiting } from '@/common/agent/agentTasks'
import type { TaskEvent } from '@/common/agent/taskEvents'
import { isRefused, type SessionCore } from './sessionCore'
import type { TaskParts, TaskRefresh } from './taskRefresh'

// In ms
const longestSilence = 45_000
const rereadPeriod = 5000
const pauses = [1000, 2000, 5000]

export type TaskStream = ReturnType<typeof createTaskStream>

/**
 * Follows the current task while the session is active: over its stream, and where that fails by
 * looking at it again and again.
 */
export function createTaskStream(
  core: SessionCore,
  { connection, processes, reports, refresh, leaveDeleted }: TaskParts & { refresh: TaskRefresh },
) {
  const { state, hooks } = core
  const { isOver, refreshTask, setTask } = refresh
  const { startTimer, stopConnection } = connection
  /** How much of the current task's stream has come. */
  const received = { lastEventId: '', ids: new Set<string>() }
  // Failures in a row. Only a new event sets this back, not a mere opening, so a stream that opens
  // and breaks without news still ends in polling.
  let failures = 0
  core.whenReset(forgetStream)

  function forgetStream() {
    received.lastEventId = ''
    received.ids.clear()
    failures = 0
  }

  function adoptTask(task: AgentTask) {
    if (refresh.adoptTask(task)) forgetStream()
  }

  // Replaces whatever connection there was, so it can be called again at any time. Being offline
  // counts as a failure and leads to the same waiting.
  function openStream() {
    stopConnection()
    const { task } = state
    if (!core.isActive() || !task || isOver()) return
    if (!hooks.online()) return scheduleReconnect()

    const isSameTask = refresh.watchTask()
    const isSameConnection = connection.watch()
    // A replaced stream may still call back. Its callbacks do nothing once the session, the
    // connection or the task has changed.
    const isCurrent = () => core.isActive() && isSameConnection() && isSameTask()
    const whileCurrent = (run: () => void) => () => {
      if (isCurrent()) run()
    }
    const lose = whileCurrent(scheduleReconnect)
    const watchSilence = () => startTimer('silence', longestSilence, lose)
    state.connection = 'connecting'
    const close = hooks.stream(core.owner(), task.id, received.lastEventId, {
      open: whileCurrent(() => {
        state.connection = 'live'
        reports.reportConnection(task.id, 'sse')
        watchSilence()
      }),
      error: lose,
      event(event) {
        // A repeated event counts for nothing: it neither clears the failures nor restarts the
        // silence timer.
        if (!isCurrent() || !isNew(event)) return
        failures = 0
        watchSilence()
        apply(event)
      },
    })
    connection.keepStream(close, isCurrent)
    // The stream may have failed while it was being opened. scheduleReconnect has then set up its
    // own waiting, and the timers below belong to a connection that is gone.
    if (!isCurrent()) return
    watchSilence()
    rereadLater(isCurrent)
  }

  /** After a cut, the service may begin with what has come before. */
  function isNew({ id }: TaskEvent): boolean {
    // Without an id a repeat can't be recognised, so such an event is let through each time.
    if (!id) return true
    if (received.ids.has(id)) return false
    received.ids.add(id)
    received.lastEventId = id
    return true
  }

  function apply(event: TaskEvent) {
    if (event.kind === 'answer') connection.addAnswer(event.text)
    else if (event.kind === 'step') applyStep(event.step)
    else applyTask(event.task)
  }

  function applyStep(step: AgentStep) {
    const { task } = state
    if (!task || isOver()) return
    const steps = task.steps ?? []
    const known = steps.find(({ id }) => id === step.id)
    const merged = known ? mergeAgentStep(known, step) : step
    const others = steps.filter((one) => one !== known)
    // When merging gives back the same object, nothing has changed and the task is left alone.
    // Sorting puts a step that came late in its place.
    if (merged !== known) setTask({ ...task, steps: [...others, merged].toSorted(byIndex) })
    processes.syncTaskProcess()
    if (isAskUserWaiting(merged)) void refreshTask()
  }

  function applyTask(task: AgentTask) {
    // For such a task the final event isn't merged: the task is read again instead.
    if (state.task?.persistentInteractions && isAgentTaskTerminal(task)) {
      void refreshTask()
      return
    }
    setTask(mergeAgentTask(state.task, task))
    processes.syncTaskProcess()
    if (isOver()) void refresh.finishTask()
    else if (state.task?.status === 'waiting_user') void refreshTask()
  }

  /** Streams can lose events without breaking. */
  function rereadLater(isCurrent: () => boolean) {
    // The next timer starts only after this read has ended, so a slow read is not overtaken by
    // another from here.
    startTimer('reread', rereadPeriod, async () => {
      const isRead = await refreshTask()
      if (!isCurrent() || isOver()) return
      if (!isRead && isRefused(state)) endRefused()
      else rereadLater(isCurrent)
    })
  }

  function endRefused() {
    stopConnection()
    state.connection = 'idle'
    void leaveDeleted()
  }

  function scheduleReconnect() {
    stopConnection()
    const { task } = state
    if (!core.isActive() || !task || isOver()) return
    // The first failure waits 1000 ms and the second 2000. The third waits 5000 and turns to
    // polling; from the fourth on, pauses has no entry and rereadPeriod applies, again 5000.
    failures++
    const isPolling = failures >= pauses.length
    state.connection = isPolling ? 'polling' : 'connecting'
    if (isPolling) reports.reportConnection(task.id, 'polling')
    const isHere = core.visit()
    const isSameConnection = connection.watch()
    const isWanted = () => isHere() && core.isActive() && isSameConnection() && !isOver()
    startTimer('reconnect', pauses[failures - 1] ?? rereadPeriod, async () => {
      const isRead = await refreshTask()
      // During the read the user may have left, or the task may have ended or got another
      // connection.
      if (!isWanted()) return
      // Unless the service refused, a failed read counts as one more failure, and so does a good
      // one while still offline.
      if (!isRead && isRefused(state)) endRefused()
      else if (isRead && hooks.online()) openStream()
      else scheduleReconnect()
    })
  }

  return { adoptTask, openStream }
}
