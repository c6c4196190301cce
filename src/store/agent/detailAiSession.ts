import { readonly, ref } from 'vue'
import type { AgentContext } from './agentSession'
import { createAgentSession } from './createAgentSession'

/** What the assistant has to know of the record that it is asked about. */
interface AskedRecord {
  id: string
  title: string
}

/**
 * The assistant on the page of one record, for who looks at it when it is made. `blockedText` says why
 * nothing can be asked at the moment; "" while something can.
 */
export function createDetailAiSession(record: () => AskedRecord, blockedText: () => string) {
  const context: AgentContext = {
    kind: 'audio',
    audioPublicId: record().id,
    get title() {
      return record().title
    },
  }
  const session = createAgentSession(context, {
    beforeAuthorize() {
      if (blockedText()) throw new Error(blockedText())
    },
  })

  /** The latest conversation about the record is open, if there is one. */
  const isReady = ref(false)
  let isStarting = false
  let isOver = false

  /** To be called whenever the page comes into view, and to try again. */
  async function start() {
    await session.resume()
    if (isReady.value || isStarting || isOver) return
    isStarting = true
    await openLatest()
    isStarting = false
  }

  async function openLatest() {
    await session.loadHistory()
    const { historyError, conversations } = session.state
    if (isOver || historyError.kind) return
    const [latest] = conversations
    if (latest) await session.selectConversation(latest.id)
    isReady.value = !isOver
  }

  function dispose() {
    isOver = true
    session.pause()
    session.reset()
  }

  return { session, isReady: readonly(isReady), start, dispose }
}
