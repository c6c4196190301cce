import { watch } from 'vue'
import type { AgentSession } from '@/store/agent/agentSession'
import { draftKey, keepDraftText, readDraftText, type DraftPlace } from '@/store/drafts'

/** What the user is about to ask stays, also when the app ends before it was sent. */
export function useQuestionDraft(session: () => AgentSession, place: () => DraftPlace) {
  watch(
    [session, () => draftKey(place()), () => session().state.draft] as const,
    ([{ state }, key, text], [before, keyBefore]) => {
      const isSame = before?.state === state && key === keyBefore
      if (isSame) keepDraftText(place(), text)
      else state.draft ||= readDraftText(place())
    },
    { immediate: true },
  )
}
