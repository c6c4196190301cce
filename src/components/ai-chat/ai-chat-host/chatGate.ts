import { onBeforeUnmount } from 'vue'
import { showAppToast } from '@/common/toast'
import { readAgentOwner } from '@/store/agent/agentOwner'
import type { ChatView } from '../chat'

export type ChatGate = ReturnType<typeof useChatGate>

/** What most of the user's actions have to pass. */
export function useChatGate(view: ChatView, login: () => void) {
  let isMounted = true
  onBeforeUnmount(() => (isMounted = false))

  const isUp = () => isMounted && view.active

  function requireLogin(): boolean {
    if (!isUp()) return false
    if (!view.loggedIn) login()
    return view.loggedIn
  }

  function checkSendAllowed(): boolean {
    const { sendBlockedText } = view
    if (sendBlockedText) showAppToast({ title: sendBlockedText })
    return !sendBlockedText
  }

  const moment = () => `${readAgentOwner().key} ${view.session.state.conversationId}`

  /** Take it before waiting: whether the user still looks at the same conversation. */
  function watchChat() {
    const { session } = view
    const begun = moment()
    return () => isUp() && session === view.session && begun === moment()
  }

  return { isUp, requireLogin, checkSendAllowed, watchChat, moment }
}
