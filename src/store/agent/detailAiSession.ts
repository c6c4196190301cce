import { readonly, ref } from 'vue'
import { readAgentOwner } from './agentOwner'
import type { AgentContext, AgentSession } from './agentSession'
import { createAgentSession } from './createAgentSession'

/** What the assistant has to know of the record that it is asked about. */
interface AskedRecord {
  id: string
  title: string
}

interface Page {
  record: () => AskedRecord
  /** Why nothing can be asked at the moment; "" while something can. */
  blockedText: () => string
}

interface Chat {
  /** Of `readAgentOwner`. */
  owner: string
  id: string
  page: Page
  session: AgentSession
}

/** Its page has closed while a question was on its way: who comes back to the record goes on there. */
let left: Chat | undefined

function openChat(page: Page): Chat {
  const chat = left
  left = undefined
  const { id } = page.record()
  const owner = readAgentOwner().key
  if (chat?.id === id && chat.owner === owner) return Object.assign(chat, { page })
  chat?.session.reset()
  return beginChat({ id, owner, page })
}

function beginChat(begun: Omit<Chat, 'session'>): Chat {
  const context: AgentContext = {
    kind: 'audio',
    audioPublicId: begun.id,
    get title() {
      return chat.page.record().title
    },
  }
  const session = createAgentSession(context, {
    beforeAuthorize() {
      const reason = chat.page.blockedText()
      if (reason) throw new Error(reason)
    },
  })
  const chat = Object.assign(begun, { session })
  return chat
}

/** The assistant on the page of one record, for who looks at it when it is made. */
export function createDetailAiSession(record: Page['record'], blockedText: Page['blockedText']) {
  const chat = openChat({ record, blockedText })
  const { session } = chat

  /** The latest conversation about the record is open, if there is one. */
  const isReady = ref(session.state.messages.length > 0 || session.state.optimistic !== null)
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
    if (!session.state.optimistic) return session.reset()
    left?.session.reset()
    left = chat
  }

  return { session, isReady: readonly(isReady), start, dispose }
}
