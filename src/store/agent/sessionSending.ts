/*
 * Carries a question from the composer to the service and turns the reply into a task that the
 * chat follows. `send` checks what the user typed and calls `ask`, which shows the question as
 * `optimistic` while it is written. A reply with all ids goes to `begin`, any other to `refuse`.
 * `stage` tells how far the question got, which decides after a failure whether its fate is
 * uncertain and whether the text is given back. Ids, owner and visit are taken before the first
 * wait, so a reply is judged by the chat in which the question was asked.
 */
import { markRaw, toRaw } from 'vue'
import type { AgentTaskBody } from '@/common/agent/agentApi'
import {
  isAgentTaskTerminal,
  noFailure,
  type AgentMessage,
  type AgentResource,
  type AgentTask,
} from '@/common/agent/agentRecords'
import { isUnclear } from '@/common/failureText'
import { coerceObject, trimmedString } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import { isTooLong } from '@/common/textLength'
import type { SendType } from './agentSession'
import type { ConversationPlace } from './conversationPlace'
import {
  longestQuestion,
  referencesTo,
  titleOfQuestion,
  withOwnRecord,
  withoutResources,
} from './questionBody'
import type { SessionCore } from './sessionCore'
import type { SessionRecovery } from './sessionRecovery'
import type { TaskParts, TaskRefresh } from './taskRefresh'
import type { TaskStream } from './taskStream'
import type { UnclearQuestion } from './unclearQuestion'
import type { UnsentQuestions } from './unsentQuestions'

export type SessionSending = ReturnType<typeof createSessionSending>

interface Parts extends TaskParts {
  refresh: TaskRefresh
  stream: TaskStream
  unclear: UnclearQuestion
  place: ConversationPlace
  recovery: SessionRecovery
  unsent: UnsentQuestions
}

interface Question {
  text: string
  resources: readonly AgentResource[]
  sendType: SendType
}

/** Questions on their way to the service. */
export function createSessionSending(core: SessionCore, parts: Parts) {
  const { state, hooks } = core
  const { place, reports, messages, refresh, stream, unclear, recovery, unsent } = parts

  function busy(): boolean {
    const { sending, stopping, interactions, task } = state
    const isAnswering = task !== null && !isAgentTaskTerminal(task)
    return sending || stopping || interactions.submitting !== '' || isAnswering
  }

  /** Nothing can be asked before it is known what has been said. */
  const isBlocked = () => state.loading || !state.ready || state.uncertain

  async function send(text = state.draft, sendType: SendType = 'normal') {
    core.syncOwner()
    const question = { text: text.trim(), resources: toRaw(state.resources), sendType }
    const isEmpty = !question.text && !question.resources.length
    // Resources alone make a question: blanks with one file go out with an empty text. The length
    // is that of the text before trimming.
    if (isEmpty || isTooLong(text, longestQuestion)) return
    if (busy() || isBlocked() || !core.canAct()) return
    await ask(question)
  }

  /** What the user has confirmed is sent also when its page closes meanwhile. */
  async function ask({ text, resources: chosen, sendType }: Question) {
    const isAgain = sendType === 'regenerate'
    // `chosen` is kept beside `resources`, because clearing the composer or giving a question back
    // must deal with exactly what the user picked.
    const resources = isAgain ? chosen : withOwnRecord(core, chosen)
    const title = titleOfQuestion(text, resources)
    const isCurrent = core.visit()
    const { conversationId } = state
    const findPlace = place.prepare(text, title)
    const owner = core.owner()
    const sentAt = Date.now()
    const pending = pendingMessage(text, resources)
    Object.assign(state, { sending: true, error: noFailure, optimistic: pending })
    // A suggestion can go out while the user is writing something else.
    if (!isAgain && state.draft.trim() === text) state.draft = ''
    core.track('submit', {
      send_type: sendType,
      model_code: state.modelCode || undefined,
      thinking_strength: state.thinkingStrength,
      web_search_enabled: isWebSearchOn(),
      resource_count: resources.length,
    })
    let stage: 'preparing' | 'sent' | 'taken' = 'preparing'
    try {
      const body = bodyOf(text, resources)
      // Without a place the callback returns null before anything goes out. `stage` is then still
      // 'preparing', and the finally block gives the text back.
      const reply = await core.writeQuestion(async () => {
        const found = await findPlace()
        if (!found) return null
        // Noted before the request, so that `unclear` already has the question when a failure
        // calls `begin` on it.
        if (isCurrent()) unclear.note({ text, resources: chosen, isAgain })
        stage = 'sent'
        return hooks.api.send(owner, { ...found, ...body })
      })
      const ids = reply && readIds(reply)
      // Set before the visit is checked, so that a question the service has taken isn't given back
      // as unsent when the user has left the chat.
      if (ids) stage = 'taken'
      if (!reply || !isCurrent()) return
      if (!ids) return refuse(reply)
      reports.noteSent(ids.taskId, sentAt)
      // Only what went out is removed, and a file that arrived during the wait stays for the next
      // question.
      if (!isAgain) state.resources = withoutResources(state.resources, chosen)
      begin(pending, ids, title)
    } catch (failure) {
      if (!isCurrent()) return
      // Once the request has gone out, a failure doesn't tell whether the service has the
      // question, so it counts as uncertain. Before that, it has surely not been asked.
      const isOut = stage !== 'preparing'
      trackFailure(isOut ? 'network' : 'conversation_unavailable')
      const message = failure instanceof Error ? failure.message : ''
      state.error = { ...core.failureOf(undefined, isOut), message }
      if (isOut) unclear.begin()
    } finally {
      const isLost = stage !== 'taken' && !isAgain
      if (isCurrent()) {
        // The text returns only to an empty composer. If the user has begun another draft
        // meanwhile, that one stays.
        if (isLost) state.draft ||= text
        Object.assign(state, { sending: false, optimistic: null })
        if (state.uncertain) recovery.recoverLater()
      } else if (owner.key === hooks.owner().key) {
        // The user has left this chat but is still the same owner, so the question is kept for the
        // conversation where it was asked.
        if (isLost) unsent.giveBack(conversationId, { draft: text, resources: chosen })
        // The user is back there already.
        if (core.isActive() && state.conversationId === conversationId) void recovery.recover()
      }
    }
  }

  // The id made from the time serves only until `begin` puts the one from the service in its
  // place. The empty task id is replaced there too.
  function pendingMessage(content: string, resources: readonly AgentResource[]): AgentMessage {
    const createdAt = new Date().toISOString()
    const { conversationId } = state
    return {
      id: `pending-${Date.now()}`,
      taskId: '',
      role: 'user',
      content,
      createdAt,
      messageType: '',
      feedback: 0,
      resources: [...resources],
      questions: [],
      process: pendingTask('', conversationId, createdAt),
    }
  }

  const isWebSearchOn = () => state.webSearchAvailable && hooks.webSearchPreference.enabled

  function bodyOf(text: string, resources: readonly AgentResource[]): AgentTaskBody {
    return {
      input_text: text,
      resources: referencesTo(resources),
      mode: 'agent',
      ...(state.modelCode && { model_code: state.modelCode }),
      options: {
        thinking_strength: state.thinkingStrength,
        locale: hooks.locale(),
        module_context: true,
        web_search_enabled: isWebSearchOn(),
      },
    }
  }

  function refuse(reply: ApiResponse) {
    trackFailure(String(reply.code))
    // A reply with code 200 gets here only when `readIds` missed an id, so the question may well
    // have been taken. It counts as uncertain, not as refused.
    const isUncertain = isUnclear(reply) || reply.code === 0 || reply.code === 200
    state.error = core.failureOf(reply, isUncertain)
    if (isUncertain) unclear.begin()
    if (reply.code === 404) void parts.leaveDeleted()
  }

  const trackFailure = (error_type: string) =>
    core.track('taskCreated', { result: 'failed', error_type })

  /** The service is at work on it. */
  function begin(pending: AgentMessage, ids: SentIds, title: string) {
    const { taskId, conversationId, messageId } = ids
    state.conversationId = conversationId
    state.title ||= title
    core.track('taskCreated', { result: 'success', task_id: taskId })
    // The new question moves the conversation on, so the questions offered with earlier messages
    // are cleared.
    for (const message of state.messages) if (message.questions.length) message.questions = []
    state.messages = [...state.messages, { ...pending, id: messageId, taskId }]
    messages.hydrateMessageResources()
    state.revealTaskId = taskId
    const { createdAt } = pending
    // Must precede `refreshTask`, which needs a current task. Until the service answers, this
    // pending one makes `busy` true and holds back further questions.
    stream.adoptTask(pendingTask(taskId, conversationId, createdAt))
    // While the chat is inactive the task is only adopted. The stream is left to `recover`, which
    // `resume` calls.
    if (!core.isActive()) return
    stream.openStream()
    void refresh.refreshTask()
  }

  return { busy, isBlocked, isWebSearchOn, send, ask }
}

/** As the chat shows it until the service tells more. */
const pendingTask = (id: string, conversationId: string, createdAt: string): AgentTask =>
  markRaw({
    id,
    conversationId,
    status: 'pending' as const,
    error: '',
    createdAt,
    sentAt: Date.parse(createdAt),
  })

interface SentIds {
  taskId: string
  conversationId: string
  messageId: string
}

/**
 * All three ids must be there and not blank. A reply with code 200 but no `message_id` gives null,
 * and `ask` passes it to `refuse`.
 */
function readIds({ code, data }: ApiResponse): SentIds | null {
  const { task_id, conversation_id, message_id } = coerceObject(data)
  const taskId = trimmedString(task_id)
  const conversationId = trimmedString(conversation_id)
  const messageId = trimmedString(message_id)
  const isWhole = code === 200 && taskId && conversationId && messageId
  return isWhole ? { taskId, conversationId, messageId } : null
}
