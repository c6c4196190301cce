import { watch } from 'vue'
import { parseAttachments } from '@/common/agent/agentMessages'
import { parseJson } from '@/common/json'
import type { AgentSession } from '@/store/agent/agentSession'
import type { AgentSessionState } from '@/store/agent/agentSessionState'
import { referencesTo } from '@/store/agent/questionBody'
import {
  adoptDraftText,
  draftKey,
  keepDraftText,
  readDraftText,
  type DraftPlace,
} from '@/store/drafts'

/**
 * What the user is about to ask, with the files that they chose for it, stays until it has arrived, also
 * when the page closes or the app ends.
 */
export function useQuestionDraft(session: () => AgentSession, place: () => DraftPlace) {
  const filesPlace = () => [...place(), 'files']
  /** Left from another time, for as long as the user leaves it as it is. */
  let restored = ''
  watch(
    [
      session,
      () => draftKey(place()),
      () => unsentText(session().state),
      () => chosenFiles(session().state),
      () => latestQuestion(session().state),
    ] as const,
    ([{ state }, key, text, files, asked], [before, keyBefore]) => {
      const isSame = before?.state === state && key === keyBefore
      if (isSame) {
        keepDraftText(place(), text)
        keepDraftText(filesPlace(), files)
        if (text !== restored) restored = ''
      } else {
        adoptDraftText(place())
        restored = readDraftText(place())
        // What is on its way isn't written again.
        if (state.optimistic?.content !== restored) state.draft ||= restored
        if (!files) state.resources = parseAttachments(parseJson(readDraftText(filesPlace())))
      }
      // It had arrived, although nobody was there to hear of it.
      if (restored && state.draft === restored && asked === restored.trim()) {
        state.draft = ''
        state.resources = []
      }
    },
    { immediate: true },
  )
}

const unsentText = ({ draft, optimistic }: AgentSessionState) => draft || optimistic?.content || ''

const chosenFiles = ({ resources }: AgentSessionState) =>
  resources.length ? JSON.stringify(referencesTo(resources)) : ''

const latestQuestion = ({ messages }: AgentSessionState) =>
  messages.findLast(({ role }) => role === 'user')?.content.trim()
