/*
 * Attaches to each question the process of its task, and to the answers its citations. A task
 * comes from the running session or is read by `loadProcess`, and `syncTaskProcess` merges it into
 * the messages. What the task asks of the user is loaded after that and can change the status
 * shown. Reads that outlive their conversation are dropped.
 */
import { markRaw, reactive } from 'vue'
import { mergeAgentTask } from '@/common/agent/agentMerge'
import { isAgentTaskTerminal, type AgentMessage, type AgentTask } from '@/common/agent/agentRecords'
import { isAskUserWaiting, readAgentTask } from '@/common/agent/agentTasks'
import { isSameValue } from '@/common/agent/agentValues'
import type { InteractionController } from './interactionController'
import { messagesOfTask, type SessionCore } from './sessionCore'
import type { TaskReports } from './taskReports'

/** Of earlier tasks that are read at the same time. */
const workers = 3

export type SessionProcesses = ReturnType<typeof createSessionProcesses>

/** How each answer came about, as its question shows it. */
export function createSessionProcesses(
  core: SessionCore,
  { reportTaskResult }: TaskReports,
  interactions: InteractionController,
) {
  const { state, hooks } = core
  // Tasks being read now, so that none is asked for twice at a time.
  const loading = new Set<string>()
  core.whenReset(() => loading.clear())

  function syncTaskProcess(task: AgentTask | null = state.task) {
    if (!task) return
    const messages = messagesOfTask(state, task.id)
    const { citations } = task
    for (const message of messages) {
      // Equal values aren't assigned again, which spares the screens an update.
      if (message.role === 'user') showProcess(message, task)
      else if (citations && !isSameValue(message.citations, citations)) {
        message.citations = markRaw([...citations])
      }
    }
  }

  function showProcess(question: AgentMessage, task: AgentTask) {
    const { process: before } = question
    const merged = mergeAgentTask(before, task, task.persistentInteractions)
    const wasOver = before !== undefined && isAgentTaskTerminal(before)
    // The end is stamped with the time of this phone only if the task brings none and wasn't
    // already shown as over. A later sync finds it over and doesn't stamp it again.
    const isJustOver = isAgentTaskTerminal(merged) && !merged.finishedAt && !wasOver
    const process: AgentTask = {
      ...merged,
      ...(isAsking(merged) && { status: 'waiting_user' }),
      ...(isJustOver && { finishedAt: new Date().toISOString() }),
    }
    if (!isSameValue(before, process)) question.process = snapshotOf(process)
    question.processError = false
  }

  // A task that still says it is running counts as waiting while one of its input rows is pending.
  function isAsking({ id, status }: AgentTask): boolean {
    if (status !== 'running') return false
    const rows = state.interactions.rows[id] ?? []
    return rows.some((row) => row.kind === 'input' && row.status === 'pending')
  }

  async function loadProcess(taskId: string) {
    const messages = messagesOfTask(state, taskId)
    const message = messages.find(({ role }) => role === 'user') ?? messages[0]
    // A finished task with persistent interactions is read again all the same, as their state
    // isn't settled by the end of the task.
    const isKnown = isComplete(messages) && !message?.process?.persistentInteractions
    if (!message || loading.has(taskId) || isKnown) return
    const isCurrent = core.visit()
    loading.add(taskId)
    message.processError = false
    // When nobody can be asked, the missing reply ends as a process error on the message.
    const canAsk = core.owner().ready && hooks.online()
    const reply = canAsk ? await hooks.api.task(core.owner(), taskId) : undefined
    // Must come before the `delete`: the reset has emptied the set, and an entry there now belongs
    // to a newer read.
    if (!isCurrent()) return
    const task = reply && readAgentTask(reply, taskId)
    loading.delete(taskId)
    if (!task) {
      message.processError = true
      return
    }
    reportTaskResult(task)
    // Shown at once, and again when the interactions are there, since `isAsking` reads their rows.
    // For the current task the second call takes `state.task`, which may have moved on during the
    // wait.
    syncTaskProcess(task)
    if (await loadAsked(task, reply.data))
      syncTaskProcess(task.id === state.task?.id ? undefined : task)
  }

  /** What the task wants to know of the user. False when it asks nothing, or nobody looks any more. */
  async function loadAsked(task: AgentTask, taskData: unknown): Promise<boolean> {
    const isCurrent = core.visit()
    interactions.syncLegacy(task.id, taskData)
    if (!task.persistentInteractions && !task.steps?.some(isAskUserWaiting)) return false
    await interactions.load(task.id)
    return isCurrent()
  }

  /** Of messages that have come without. */
  async function loadMissingProcesses() {
    const isCurrent = core.visit()
    const wanted = state.messages.filter((message) => message.taskId && !isComplete([message]))
    // Question and answer share a task, which needs to be read only once.
    const taskIds = [...new Set(wanted.map(({ taskId }) => taskId))]
    const work = async () => {
      // Three loops empty one list. `shift` runs without a wait in between, so no two get the same
      // task.
      while (isCurrent()) {
        const taskId = taskIds.shift()
        if (!taskId) return
        await loadProcess(taskId)
      }
    }
    await Promise.all(Array.from({ length: workers }, work))
  }

  return { syncTaskProcess, loadProcess, loadAsked, loadMissingProcesses }
}

/** Screens need not follow what is inside, but for the files: previews of them come later. */
function snapshotOf(task: AgentTask): AgentTask {
  // The copy keeps later changes to the task's own fields out of the message.
  return markRaw({ ...task, ...(task.artifacts && { artifacts: reactive([...task.artifacts]) }) })
}

/** Nothing more will be told of their task. */
function isComplete(messages: readonly AgentMessage[]): boolean {
  // A question needs a process that is over, an answer needs citations, even an empty list of
  // them.
  return messages.every(({ role, process, citations }) =>
    role === 'user' ? process && isAgentTaskTerminal(process) : citations,
  )
}
