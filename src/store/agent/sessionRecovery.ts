/*
 * Brings the chat back in step with the service in a fixed order: messages first, then the latest
 * task, then its stream, and last the artifacts and missing processes. `resume` and the reconnect
 * timer both enter through `recover`, which decides whether a pass may run and leaves the reading
 * to `catchUp`. After a wait, the steps ask `isCurrent`, taken from `core.visit()`, so that a late
 * reply doesn't touch a chat the user has moved on from. `state.ready` is false during a pass and
 * becomes true only when both the messages and the task are known.
 */
import { noFailure, type AgentTask } from '@/common/agent/agentRecords'
import { parseAgentTask, readAgentTask } from '@/common/agent/agentTasks'
import { readAgentPageItems } from '@/common/agent/agentValues'
import type { EarlierTasks } from './earlierTasks'
import { isRefused, type SessionCore } from './sessionCore'
import type { TaskParts, TaskRefresh } from './taskRefresh'
import type { TaskStream } from './taskStream'
import type { UnclearQuestion } from './unclearQuestion'

/** In ms. */
const retryAfter = 5000

export type SessionRecovery = ReturnType<typeof createSessionRecovery>

interface Parts extends TaskParts {
  refresh: TaskRefresh
  stream: TaskStream
  unclear: UnclearQuestion
  earlier: EarlierTasks
  loadModels: () => Promise<void>
}

/** Catches up with the service: after a pause, a lost network or another choice in the history. */
export function createSessionRecovery(core: SessionCore, parts: Parts) {
  const { state, context, hooks } = core
  const { connection, processes, messages, refresh, stream, unclear, loadArtifacts } = parts

  function pause() {
    core.setActive(false)
    connection.stopConnection()
    state.connection = 'paused'
  }

  async function resume() {
    core.setActive(true)
    if (state.connection === 'paused') state.connection = 'idle'
    core.syncOwner()
    const { loggedIn, ready } = core.owner()
    if (loggedIn && ready) void parts.loadModels()
    await recover()
  }

  async function recover() {
    core.syncOwner()
    // A pass sets `sending` itself further down, so this keeps out a second pass as well as one
    // that would cross a question on its way.
    if (state.sending) return
    state.revealTaskId = ''
    // A recording goes on without a conversation id, because `follow` can take the id from the
    // latest task.
    if (!state.conversationId && context.kind !== 'recording') {
      // Nothing has been asked yet: whatever failed can be tried again.
      if (!state.uncertain) state.error = noFailure
      return
    }
    state.ready = false
    const isFromHistory = ['loading', 'failed'].includes(state.historyMessagesStatus)
    if (isFromHistory) state.historyMessagesStatus = 'loading'
    const isCurrent = core.visit()
    connection.stopConnection()
    if (!core.canAct()) {
      if (isFromHistory) state.historyMessagesStatus = 'failed'
      recoverLater()
      return
    }
    state.sending = true
    try {
      await catchUp(isFromHistory, isCurrent)
    } catch {
      if (isCurrent()) state.error = core.failureOf()
    }
    if (!isCurrent()) return
    state.sending = false
    // Another pass follows after 5000 ms while a question is uncertain or the chat isn't ready. A
    // refusal ends the retries unless a question is uncertain.
    if (state.uncertain || (!state.ready && !isRefused(state))) recoverLater()
  }

  async function catchUp(isFromHistory: boolean, isCurrent: () => boolean) {
    // Taken before the wait, so that `settle` gets the moment at which the reading began, not the
    // one at which it ended.
    const begunAt = Date.now()
    const isLoaded = await messages.loadMessages()
    if (!isCurrent()) return
    if (isFromHistory) state.historyMessagesStatus = isLoaded ? 'ready' : 'failed'
    if (!isLoaded && isRefused(state)) return parts.leaveDeleted()
    // `ready` is still false here, so `recover` plans the next try. Outside the history, the task
    // is looked up even without the messages.
    if (!isLoaded && isFromHistory) return
    if (isLoaded) unclear.settle(begunAt)

    const latest = await readLatestTask(isCurrent)
    if (latest === undefined || !isCurrent()) return
    // Having no task counts as known: with the messages loaded and `latest` null, the chat becomes
    // ready without a stream.
    const isKnown = !latest || (await follow(latest, isLoaded, isCurrent))
    if (!isCurrent()) return
    state.ready = isLoaded && isKnown
    void loadArtifacts()
    if (isLoaded) void processes.loadMissingProcesses().then(parts.earlier.followAll)
  }

  async function follow(latest: AgentTask, isLoaded: boolean, isCurrent: () => boolean) {
    if (context.kind === 'recording' && !state.conversationId) {
      state.conversationId = latest.conversationId
      messages.hydrateMessageResources()
    }
    // Adoption comes first because `refreshTask` works on `state.task` and returns false without
    // one.
    stream.adoptTask(latest)
    const isKnown = await refresh.refreshTask()
    if (isCurrent() && isLoaded && isKnown) stream.openStream()
    return isKnown
  }

  /** Null when there is none, undefined when it can't be read; the chat says why. */
  async function readLatestTask(isCurrent: () => boolean): Promise<AgentTask | null | undefined> {
    if (state.conversationId) {
      const reply = await hooks.api.tasks(core.owner(), state.conversationId)
      if (!isCurrent()) return undefined
      if (reply.code !== 200) {
        state.error = core.failureOf(reply)
        return undefined
      }
      const [entry] = readAgentPageItems(reply.data)
      const task = parseAgentTask(entry)
      // An entry that can't be read ends in the catch of `recover` as a failure. Only an empty
      // page falls through to the task ids known here.
      if (entry && !task) throw new Error('Invalid Agent task')
      if (task) return task
    }
    const taskId = state.task?.id ?? state.messages.findLast((message) => message.taskId)?.taskId
    if (!taskId) return null
    const reply = await hooks.api.task(core.owner(), taskId)
    if (!isCurrent()) return undefined
    const task = readAgentTask(reply, taskId)
    if (!task) state.error = core.failureOf(reply.code === 200 ? undefined : reply)
    return task ?? undefined
  }

  function recoverLater() {
    const { loggedIn, ready } = core.owner()
    if (!core.isActive() || !loggedIn || !ready) return
    state.connection = 'connecting'
    const isCurrent = core.visit()
    connection.startTimer('reconnect', retryAfter, () => {
      if (isCurrent() && core.isActive()) void recover()
    })
  }

  return { pause, resume, recover, recoverLater }
}
