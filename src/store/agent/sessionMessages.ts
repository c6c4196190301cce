import { parseAgentMessage } from '@/common/agent/agentMessages'
import { noFailure, type AgentMessage } from '@/common/agent/agentRecords'
import { readAgentPageItems } from '@/common/agent/agentValues'
import { mergeMessage, reconcileMessages } from '@/common/agent/messageMerge'
import { latestRun } from '@/common/latestRun'
import type { ResourceHydrator } from './resourceHydrator'
import { findMessage, findQuestion, type SessionCore } from './sessionCore'
import type { SessionProcesses } from './sessionProcesses'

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
  let pages = 1
  core.whenReset(() => (pages = 1))

  /** Whether they are there now. With a task, only its own are read. */
  async function loadMessages(more = false, taskId = ''): Promise<boolean> {
    const isOfAnotherTask = taskId !== '' && taskId !== state.task?.id
    const hasPlace =
      context.kind === 'recording' ? context.recordingSessionId : state.conversationId
    if (isOfAnotherTask || !hasPlace || !core.canAct()) return false
    if (state.loading || state.loadingMore) return false
    if (more && !(state.ready && state.hasMore)) return false

    const isLatest = loads.start()
    const isCurrent = () => isLatest() && (!taskId || taskId === state.task?.id)
    Object.assign(state, { loading: !more, loadingMore: more })
    try {
      const found = await readMessages(more, taskId, isCurrent)
      if (!found || !isCurrent()) return false
      if (taskId) addMessages(found.messages.filter((message) => message.taskId === taskId))
      else {
        state.messages = reconcileMessages(state.messages, wantedMessages(found.messages, more))
        Object.assign(state, { hasMore: found.hasMore })
        pages = found.pages
      }
      const { task } = state
      const isAnswer = ({ role, taskId: id }: AgentMessage) =>
        role === 'assistant' && id === task?.id
      if (found.messages.some(isAnswer)) state.answer = ''
      if (!state.uncertain) state.error = noFailure
      syncTaskProcess()
      hydrateMessageResources()
      if (more) void loadMissingProcesses()
      return true
    } catch {
      if (isCurrent()) state.error = core.failureOf()
      return false
    } finally {
      if (isLatest()) Object.assign(state, { loading: false, loadingMore: false })
    }
  }

  /** Undefined when they could not be read; the chat says why. */
  async function readMessages(more: boolean, taskId: string, isCurrent: () => boolean) {
    const isWhole = !more && !taskId
    const atOnce = isWhole && pages <= pagesAtOnce
    const first = more ? pages + 1 : 1
    const last = more ? first : isWhole && !atOnce ? pages : 1
    const size = atOnce ? pageSize * pages : pageSize
    let messages: AgentMessage[] = []
    for (let page = first; ; page++) {
      const { conversationId } = state
      const reply = await hooks.api.messages(core.owner(), context, conversationId, page, size)
      if (!isCurrent()) return undefined
      if (reply.code !== 200) {
        state.error = core.failureOf(reply)
        return undefined
      }
      const items = readAgentPageItems(reply.data)
      messages = [
        ...items.map(parseAgentMessage).filter((message) => message !== null),
        ...messages,
      ]
      const hasMore = items.length >= size
      if (page >= last || !hasMore) return { messages, hasMore, pages: atOnce ? pages : page }
    }
  }

  /** The service may not list yet what was asked a moment ago. */
  function wantedMessages(read: AgentMessage[], more: boolean): AgentMessage[] {
    if (more) return [...read, ...state.messages]
    const asked = state.task && findQuestion(state, state.task.id)
    const isListed = read.some(({ role, taskId }) => role === 'user' && taskId === asked?.taskId)
    return asked && !isListed ? [...read, asked] : read
  }

  function addMessages(found: AgentMessage[]) {
    for (const message of found) {
      const known =
        findMessage(state, message.id) ??
        (message.role === 'user' ? findQuestion(state, message.taskId) : undefined)
      if (known) mergeMessage(known, message)
      else state.messages = [...state.messages, message]
    }
  }

  function hydrateMessageResources() {
    const resources = state.messages.flatMap((message) => message.resources)
    void hydrator.hydrate(resources, state.conversationId)
  }

  return { loadMessages, hydrateMessageResources }
}
