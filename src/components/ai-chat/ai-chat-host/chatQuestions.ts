import { watch } from 'vue'
import { withoutCitationMarkers } from '@/common/agent/agentCitations'
import type { AgentMessage } from '@/common/agent/agentRecords'
import { showAppToast } from '@/common/toast'
import { writeClipboard } from '@/platform/clipboard'
import { hideKeyboard } from '@/platform/keyboard'
import { readAgentOwner } from '@/store/agent/agentOwner'
import type { SendType } from '@/store/agent/agentSession'
import type { SuggestedQuestion } from '@/store/agent/suggestedQuestions'
import type { ChatGate, ChatView } from '../chat'

interface Busyness {
  /** A voice question, files or a change of the history are under way. */
  isOccupied: () => boolean
}

/** All ways in which a question gets to the assistant, and what can be done with its answers. */
export function createChatQuestions(
  view: ChatView,
  { isUp, requireLogin, checkSendAllowed, watchChat }: ChatGate,
  { isOccupied }: Busyness,
) {
  const isOfOneRecord = () => view.currentAudioId !== '' || view.recordingMode

  function send(text: string, sendType: SendType = 'normal') {
    const { state } = view.session
    if (isOccupied() || (!text.trim() && !state.resources.length)) return
    if (!requireLogin() || !checkSendAllowed()) return
    hideKeyboard()
    void view.session.send(text, sendType)
  }

  /** The session takes a question at once. */
  function canAsk(): boolean {
    const { state, busy } = view.session
    return isUp() && !isOccupied() && state.ready && !state.loading && !state.uncertain && !busy()
  }

  /** In the composer: a suggestion, below what the user has typed. */
  const prefill = { typed: '', whole: '' }

  /** Where it is clear what the question is about, it goes out at once. What the user has typed stays. */
  function askSuggestion({ prompt }: SuggestedQuestion) {
    if (!canAsk() || !requireLogin() || !checkSendAllowed()) return
    const { session } = view
    session.track('suggestion', { action: isOfOneRecord() ? 'send' : 'prefill' })
    if (isOfOneRecord()) return send(prompt, 'suggestion')
    const { draft } = session.state
    if (draft !== prefill.whole) prefill.typed = draft.trim()
    prefill.whole = [prefill.typed, prompt].filter(Boolean).join('\n')
    session.state.draft = prefill.whole
  }

  function regenerate(messageId: string) {
    if (isOccupied() || !requireLogin() || !checkSendAllowed()) return
    hideKeyboard()
    void view.session.regenerate(messageId)
  }

  /** Also while a voice question or files wait for the network. */
  function refresh() {
    if (requireLogin()) void view.session.recover()
  }

  async function copyAnswer({ content, taskId }: AgentMessage) {
    const { key } = readAgentOwner()
    const isCopied = await writeClipboard(withoutCitationMarkers(content))
    if (isCopied && key === readAgentOwner().key) {
      view.session.track('answerCopied', { task_id: taskId })
    }
    const { copied, copyFailed } = view.copy
    showAppToast({ title: isCopied ? copied : copyFailed })
  }

  async function rateAnswer(rating: { messageId: string; value: 1 | -1 }) {
    if (!requireLogin()) return
    const isHere = watchChat()
    const isSaved = await view.session.rateAnswer(rating)
    if (!isSaved && isHere()) showAppToast({ title: view.copy.feedbackFailed })
  }

  return { send, canAsk, askSuggestion, regenerate, refresh, copyAnswer, rateAnswer }
}

/** A question that the page brings along is asked as soon as the session takes it. */
export function followPendingPrompt(
  { canAsk, send }: ReturnType<typeof createChatQuestions>,
  view: ChatView,
  prompt: () => string,
  consumed: (prompt: string) => void,
) {
  watch(
    () => (canAsk() ? prompt() : ''),
    (text) => {
      if (!text) return
      view.session.state.draft = text
      consumed(text)
      send(text)
    },
    { immediate: true },
  )
}
