import type { AgentTaskBody } from '@/common/agent/agentApi'
import { parseAgentConversation } from '@/common/agent/agentMessages'
import { pageItemsOf } from '@/common/agent/agentValues'
import { notWritten, written } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'
import type { SessionCore } from './sessionCore'

type Place = Pick<AgentTaskBody, 'conversation_id' | 'recording_session_id'>

export type ConversationPlace = ReturnType<typeof createConversationPlace>

/** Where the next question goes. The first one begins a conversation. */
export function createConversationPlace(core: SessionCore) {
  const { state, context, hooks } = core
  let isNewWanted = false
  /** Grows with each conversation that the user begins or opens. */
  let visits = 0
  core.whenReset(() => {
    isNewWanted = false
    visits++
  })

  /**
   * To be called when the user asks. The answer finds the place, also when the page has closed by then;
   * null when there is none, and the chat says why.
   */
  function prepare(question: string, title: string): () => Promise<Place | null> {
    const { conversationId } = state
    const isCurrent = core.visit()
    const isNew = isNewWanted
    const name = `agentConversation:new:${visits}`
    return async () => {
      if (context.kind === 'recording') return { recording_session_id: context.recordingSessionId }
      if (conversationId) return { conversation_id: conversationId }
      return begin(question, title, { name, isNew }, isCurrent)
    }
  }

  async function begin(
    question: string,
    title: string,
    { name, isNew }: { name: string; isNew: boolean },
    isCurrent: () => boolean,
  ): Promise<Place | null> {
    const isOfRecord = context.kind === 'audio'
    const record = isOfRecord ? context.audioPublicId : ''
    const send = () =>
      isOfRecord
        ? hooks.api.singleAudio(core.owner(), record, isNew)
        : hooks.api.create(core.owner(), title)
    const write = { name: `${name}:${record}`, isNew: true, find: findUnused }
    const reply = await (isOfRecord && !isNew ? send() : core.write(write, send))
    const conversation = reply?.code === 200 ? parseAgentConversation(reply.data) : null
    if (!isCurrent()) return conversation && { conversation_id: conversation.id }
    if (!conversation) {
      const error_type = String(reply?.code ?? 'conversation_unavailable')
      core.track('taskCreated', { result: 'failed', error_type })
      state.error = core.failureOf(reply ?? undefined)
      if (reply?.code === 403) await hooks.denied()
      return null
    }
    state.conversationId = conversation.id
    state.title = isOfRecord && question ? title : conversation.title || title
    if (!isOfRecord || isNew) {
      const creation_method = isOfRecord ? 'explicit_new' : 'first_send'
      core.track('conversationCreated', { creation_method })
    }
    return { conversation_id: conversation.id }
  }

  /** The latest one, as long as nobody has said anything there: its beginning went unanswered. */
  async function findUnused(): Promise<ApiResponse | null> {
    const owner = core.owner()
    const list = pageItemsOf((await hooks.api.conversations(owner, context, 1)).data)
    const latest = parseAgentConversation(list?.[0])
    if (!latest) return list && notWritten
    const said = pageItemsOf((await hooks.api.messages(owner, context, latest.id, 1, 1)).data)
    return said && (said.length ? notWritten : written(list?.[0]))
  }

  async function isDeleted(): Promise<boolean> {
    const { conversationId } = state
    if (!conversationId || context.kind === 'recording') return false
    return (await hooks.api.messages(core.owner(), context, conversationId, 1, 1)).code === 404
  }

  return {
    prepare,
    isDeleted,
    /** The next question begins another conversation, also about the same record. */
    wantNew: () => void (isNewWanted = true),
  }
}
