/*
 * Reads the messages of a conversation in pages and joins them with what the chat already shows.
 * `loadMessages` refreshes the whole list or puts an older page before it, while
 * `loadTaskMessages` touches one task only and leaves the paging alone. Both read through
 * `readMessages` and drop the result when the user has moved on. An answer lives in `state.answer`
 * while it arrives and is cleared there once a stored message holds it.
 */
import { arrivingAnswer, isArriving, parseAgentMessage } from '@/common/agent/agentMessages'
import { noFailure, type AgentFailure, type AgentMessage } from '@/common/agent/agentRecords'
import { readAgentPageItems } from '@/common/agent/agentValues'
import { mergeMessage, reconcileMessages } from '@/common/agent/messageMerge'
import { latestRun } from '@/common/latestRun'
import type { ResourceHydrator } from './resourceHydrator'
import {
  findAnswer,
  findMessage,
  findQuestion,
  messagesOfTask,
  type SessionCore,
} from './sessionCore'
import type { SessionProcesses } from './sessionProcesses'

/**
 * Also the least that `loadTaskMessages` asks for.
 */
const pageSize = 10
/** Up to here, all that is shown is read again at once. */
const pagesAtOnce = 10

export type SessionMessages = ReturnType<typeof createSessionMessages>

/** The messages of the conversation. They come in pages, the newest first. */
export function createSessionMessages(
  core: SessionCore,
  { syncTaskProcess, loadMissingProcesses }: SessionProcesses,
  hydrator: ResourceHydrator,
) {
  const { state, context, hooks } = core
  const loads = latestRun(core.moment)
  // How many pages are shown. It starts at 1 so that the first load asks for one.
  let pages = 1
  core.whenReset(() => (pages = 1))

  /** Whether they are there now. */
  async function loadMessages(more = false): Promise<boolean> {
    // A recording is found by its own id, so its messages can be read before there is a
    // conversation id.
    const hasPlace =
      context.kind === 'recording' ? context.recordingSessionId : state.conversationId
    if (!hasPlace || !core.canAct()) return false
    if (state.loading || state.loadingMore) return false
    if (more && !(state.ready && state.hasMore)) return false

    const isCurrent = loads.start()
    Object.assign(state, { loading: !more, loadingMore: more })
    // With 3 pages shown, a refresh asks once for page 1 with 30 messages. With 12 it reads pages
    // 1 to 12 with 10 each. Reading on asks for page 4 or 13 alone.
    const atOnce = !more && pages <= pagesAtOnce
    const first = more ? pages + 1 : 1
    const last = more || atOnce ? first : pages
    const found = await readMessages(first, last, atOnce ? pageSize * pages : pageSize, isCurrent)
    // The loading flags are left alone here: after a reset they belong to the next conversation.
    if (!isCurrent()) return false
    Object.assign(state, { loading: false, loadingMore: false })
    if ('kind' in found) {
      state.error = found
      return false
    }
    state.messages = reconcileMessages(state.messages, wantedMessages(found.messages, more))
    state.hasMore = found.hasMore
    // A refresh at once reads a single large page, whose number 1 says nothing about how many are
    // shown.
    if (!atOnce) pages = found.page
    if (state.task && findAnswer(state, state.task.id)) state.answer = ''
    if (!state.uncertain) state.error = noFailure
    syncTaskProcess()
    hydrateMessageResources()
    if (more) void loadMissingProcesses()
    return true
  }

  /**
   * Those of one task, whose answer may be a message by now. The chat goes on meanwhile, and maybe to the
   * next question. Resolves with the reason when they can't be read.
   */
  async function loadTaskMessages(taskId: string): Promise<AgentFailure> {
    const isHere = core.visit()
    // Counts from the first message of the task to the end, and one more is asked for in case the
    // answer is new. With 25 messages and the task at index 10 that is 15 + 1 = 16. An unknown
    // task gives index -1 and so 27; the size stays between 10 and 100.
    const later = state.messages.length - state.messages.findIndex((one) => one.taskId === taskId)
    const size = Math.min(Math.max(pageSize, later + 1), pageSize * pagesAtOnce)
    const found = await readMessages(1, 1, size, isHere)
    if ('kind' in found) return found
    if (!isHere()) return noFailure
    addMessages(found.messages.filter((message) => message.taskId === taskId))
    if (taskId === state.task?.id && findAnswer(state, taskId)) state.answer = ''
    hydrateMessageResources()
    return noFailure
  }

  /** Or why they can't be read. */
  async function readMessages(
    first: number,
    last: number,
    size: number,
    isCurrent: () => boolean,
  ): Promise<{ messages: AgentMessage[]; hasMore: boolean; page: number } | AgentFailure> {
    let messages: AgentMessage[] = []
    for (let page = first; ; page++) {
      const { conversationId } = state
      const reply = await hooks.api.messages(core.owner(), context, conversationId, page, size)
      // An outdated read ends here as a failure too, but `loadMessages` checks `isCurrent` first
      // and doesn't show it.
      if (reply.code !== 200 || !isCurrent()) return core.failureOf(reply)
      try {
        const items = readAgentPageItems(reply.data)
        const read = items.map(parseAgentMessage).filter((message) => message !== null)
        // Later pages hold older messages, so they go in front.
        messages = [...read, ...messages]
        // Counts what came, including items that couldn't be parsed. A full last page still says
        // that there is more, and the next one then comes back empty.
        const hasMore = items.length >= size
        if (page >= last || !hasMore) return { messages, hasMore, page }
      } catch {
        return core.failureOf()
      }
    }
  }

  /** The service may not list yet what was asked a moment ago. */
  function wantedMessages(read: AgentMessage[], more: boolean): AgentMessage[] {
    if (more) return [...read, ...state.messages]
    const asked = state.task && findQuestion(state, state.task.id)
    // Without this the question just asked would vanish from the chat on a refresh and come back
    // later.
    const isListed = read.some(({ role, taskId }) => role === 'user' && taskId === asked?.taskId)
    return asked && !isListed ? [...read, asked] : read
  }

  /** Each behind the others of its task. */
  function addMessages(found: readonly AgentMessage[]) {
    for (const message of found) {
      const { id, taskId, role } = message
      // A question or an arriving answer made here may have another id than the stored one, so
      // task and role are tried next. A stored answer matches by id alone: a second one of the
      // same task is added, not merged into the first.
      const known =
        findMessage(state, id) ??
        messagesOfTask(state, taskId).find(
          (one) => one.role === role && (role === 'user' || isArriving(one)),
        )
      const last = state.messages.findLastIndex((one) => one.taskId === taskId)
      if (known) mergeMessage(known, message)
      else if (last < 0) state.messages = [...state.messages, message]
      else state.messages = state.messages.toSpliced(last + 1, 0, message)
    }
  }

  /** What has come of an answer stays when the next question is asked before it is a message. */
  function keepAnswer() {
    const { task, answer: content } = state
    if (!task || !content || findAnswer(state, task.id)) return
    // Goes in as an arriving message, so the stored answer can later be merged into it by
    // `addMessages`.
    addMessages([{ ...arrivingAnswer(task.id), content }])
    syncTaskProcess()
  }

  function hydrateMessageResources() {
    const resources = state.messages.flatMap((message) => message.resources)
    void hydrator.hydrate(resources, state.conversationId)
  }

  return { loadMessages, loadTaskMessages, keepAnswer, hydrateMessageResources }
}
