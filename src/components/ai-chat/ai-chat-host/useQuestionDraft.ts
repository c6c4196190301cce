import { watch } from 'vue'
import type { AgentSession } from '@/store/agent/agentSession'
import type { AgentSessionState } from '@/store/agent/agentSessionState'
import {
  adoptDraftText,
  draftKey,
  keepDraftText,
  readDraftText,
  type DraftPlace,
} from '@/store/drafts'

/** What the user is about to ask stays until it has arrived, also when the page closes or the app ends. */
export function useQuestionDraft(session: () => AgentSession, place: () => DraftPlace) {
  /** Left from another time, for as long as the user leaves it as it is. */
  let restored = ''
  watch(
    [
      session,
      () => draftKey(place()),
      () => unsentText(session().state),
      () => latestQuestion(session().state),
    ] as const,
    ([{ state }, key, text, asked], [before, keyBefore]) => {
      const isSame = before?.state === state && key === keyBefore
      if (isSame) {
        keepDraftText(place(), text)
        if (text !== restored) restored = ''
      } else {
        adoptDraftText(place())
        restored = readDraftText(place())
        state.draft ||= restored
      }
      // It had arrived, although nobody was there to hear of it.
      if (restored && state.draft === restored && asked === restored.trim()) state.draft = ''
    },
    { immediate: true },
  )
}

const unsentText = ({ draft, optimistic }: AgentSessionState) => draft || optimistic?.content || ''

const latestQuestion = ({ messages }: AgentSessionState) =>
  messages.findLast(({ role }) => role === 'user')?.content.trim()
