import type { AgentSessionState } from './agentSessionState'
import { withoutResources } from './questionBody'
import type { SessionCore } from './sessionCore'

type UnsentQuestion = Pick<AgentSessionState, 'draft' | 'resources'>

export type UnsentQuestions = ReturnType<typeof createUnsentQuestions>

/** What the user was writing when they went to another conversation; that of a new one is "". */
export function createUnsentQuestions({ state, whenReset }: SessionCore) {
  const left = new Map<string, UnsentQuestion>()
  whenReset((keepLists) => keepLists || left.clear())

  /** What is being written now. Undefined when that is nothing: what is on its way doesn't count. */
  function written(): UnsentQuestion | undefined {
    const { draft, optimistic } = state
    const resources = withoutResources(state.resources, optimistic?.resources ?? [])
    return draft || resources.length ? { draft, resources } : undefined
  }

  return {
    written,
    leave(conversationId: string, question: UnsentQuestion) {
      left.set(conversationId, question)
    },
    /** It was sent, and didn't arrive. What has been written since counts more. */
    giveBack(conversationId: string, question: UnsentQuestion) {
      if (conversationId === state.conversationId && !written()) Object.assign(state, question)
      else if (!left.has(conversationId)) left.set(conversationId, question)
    },
    take(conversationId: string): UnsentQuestion {
      const question = left.get(conversationId) ?? { draft: '', resources: [] }
      left.delete(conversationId)
      return question
    },
  }
}
