import { computed, reactive, type ComputedRef } from 'vue'
import { arrivingAnswer } from '@/common/agent/agentMessages'
import type { AgentMessage } from '@/common/agent/agentRecords'
import type { AgentSessionState } from '@/store/agent/agentSessionState'

/** A question or an answer on the screen. */
export interface ChatRow {
  /**
   * Stays with a question from the tap on "send" on, and with an answer from its first word on, so that
   * nothing is drawn anew when the service has stored them.
   */
  readonly key: string
  readonly message: AgentMessage
  /** The answer is still coming in. */
  readonly streaming: boolean
}

export interface ChatContent {
  readonly rows: readonly ChatRow[]
  readonly conversationId: string
  /** Another one for another conversation; the first question only gives the empty one its id. */
  readonly visit: number
}

const nothing: ChatContent = { rows: [], conversationId: '', visit: 0 }

/** What a chat shows. While it isn't active, that stays as it was. */
export function useChatContent(
  state: () => AgentSessionState,
  isActive: () => boolean,
): ComputedRef<ChatContent> {
  const arriving = useArrivingAnswer(state)
  return computed<ChatContent>((before = nothing) => {
    if (!isActive()) return before
    const { conversationId, messages, optimistic } = state()
    const shown = [...messages, arriving.value, optimistic].filter((message) => message !== null)
    const rows = rowsOf(shown, before.rows, arriving.value)
    const isSame =
      rows.length === before.rows.length && rows.every((row, at) => row === before.rows[at])
    if (isSame && conversationId === before.conversationId) return before
    const goesOn =
      conversationId === before.conversationId ||
      (!before.conversationId && before.rows.some(({ key }) => key === rows[0]?.key))
    return {
      rows: isSame ? before.rows : rows,
      conversationId,
      visit: before.visit + (goesOn ? 0 : 1),
    }
  })
}

/** Null once the answer is among the messages. Its text grows without another row. */
function useArrivingAnswer(state: () => AgentSessionState) {
  const taskId = computed(() => {
    const { answer, task, messages } = state()
    if (!answer || !task) return ''
    const isStored = messages.some(
      (message) => message.role === 'assistant' && message.taskId === task.id,
    )
    return isStored ? '' : task.id
  })
  return computed<AgentMessage | null>(() => {
    const id = taskId.value
    if (!id) return null
    return reactive<AgentMessage>({
      ...arrivingAnswer(id),
      get content() {
        return state().answer
      },
      get citations() {
        return state().task?.citations
      },
    })
  })
}

function rowsOf(
  messages: readonly AgentMessage[],
  before: readonly ChatRow[],
  arriving: AgentMessage | null,
): readonly ChatRow[] {
  const byMessage = new Map(before.map((row) => [row.message, row]))
  const byKey = new Map(before.map((row) => [row.key, row]))
  const keys = new Set<string>()

  return messages.map((message) => {
    const known = byMessage.get(message)
    const wanted = known?.key ?? keyOf(message, before)
    const key = keys.has(wanted) ? `message-${message.id}` : wanted
    keys.add(key)
    const streaming = message === arriving
    const row = byKey.get(key)
    return row?.message === message && row.streaming === streaming
      ? row
      : { key, message, streaming }
  })
}

function keyOf({ id, taskId, role, createdAt }: AgentMessage, before: readonly ChatRow[]): string {
  if (role === 'assistant') return taskId ? `answer-${taskId}` : `message-${id}`
  // A question that was sent a moment ago now has the service's id.
  const sent = before.findLast(({ message }) => !message.taskId && message.createdAt === createdAt)
  return sent?.key ?? `message-${id}`
}
