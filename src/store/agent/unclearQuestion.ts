import { noFailure, type AgentResource } from '@/common/agent/agentRecords'
import { withoutResources } from './questionBody'
import type { SessionCore } from './sessionCore'

/** In ms. A question that hasn't arrived by then never will. */
const latestArrival = 30_000

interface SentQuestion {
  text: string
  resources: readonly AgentResource[]
  /** It was asked again: the composer holds something else. */
  isAgain: boolean
}

export type UnclearQuestion = ReturnType<typeof createUnclearQuestion>

/** A question of which nobody knows whether it arrived. It is never sent twice. */
export function createUnclearQuestion({ state, whenReset }: SessionCore) {
  let question: SentQuestion | null = null
  /** The last message before it. */
  let previousId = ''
  let unclearSince = 0
  whenReset(() => (question = null))

  /** To be called when it goes out. */
  function note(sent: SentQuestion) {
    question = sent
    previousId = state.messages.at(-1)?.id ?? ''
  }

  /** To be called when no clear answer came. */
  function begin() {
    state.uncertain = true
    unclearSince = Date.now()
  }

  /** To be called with the messages that the service had at that time, or later. */
  function settle(readAt: number) {
    if (!state.uncertain || !question) return
    const { text, resources, isAgain } = question
    const known = state.messages.findIndex(({ id }) => id === previousId)
    const hasArrived = state.messages
      .slice(known + 1)
      .some(({ role, content }) => role === 'user' && content.trim() === text)
    if (!hasArrived && readAt - unclearSince <= latestArrival) return
    if (hasArrived && !isAgain) {
      // What has been written since is another question.
      if (state.draft.trim() === text) state.draft = ''
      state.resources = withoutResources(state.resources, resources)
    }
    question = null
    Object.assign(state, { uncertain: false, error: noFailure })
  }

  return { note, begin, settle }
}
