/*
 * Answers whether the chat may act right now, and whether it is still the same chat after a wait.
 * It has to be set up within a component, whose unmounting ends isMounted and isUp for good.
 */
import { onBeforeUnmount } from 'vue'
import { showAppToast } from '@/common/toast'
import { readAgentOwner } from '@/store/agent/agentOwner'
import type { ChatGate, ChatView } from '../chat'

export function useChatGate(view: ChatView, login: () => void): ChatGate {
  let isThere = true
  onBeforeUnmount(() => (isThere = false))

  const isMounted = () => isThere
  const isUp = () => isThere && view.active

  // Asks for the login and then reports the state as it is, so a caller goes on only if the user
  // is signed in by then.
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

  const owner = () => readAgentOwner().key
  const moment = () => `${owner()} ${view.session.state.conversationId}`

  // Call it before a wait and the returned function after it: that turns false once the session,
  // the account or the conversation has changed, or the chat isn't up.
  function watchChat() {
    const { session } = view
    const begun = moment()
    return () => isUp() && session === view.session && begun === moment()
  }

  return { isMounted, isUp, requireLogin, checkSendAllowed, owner, moment, watchChat }
}
