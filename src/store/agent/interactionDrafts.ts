/*
 * Keeps the typed part of a reply in storage under a key made of task and question, so that a
 * draft can start from it in a new session. Chosen options count as typed too, while the
 * proposal's content and patch are not stored.
 */
import type { AgentInteraction, InteractionDraft } from '@/common/agent/agentInteractions'
import { stringsOf } from '@/common/agent/interactionReader'
import { coerceBoolean, coerceString, listOf, recordOf } from '@/common/json'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { draftKey } from '../drafts'

// What the user has typed for the assistant outlasts the app's end, until it is sent or no longer asked.

type Asked = Pick<AgentInteraction, 'id' | 'taskId'>

const keyOf = ({ id, taskId }: Asked) => draftKey(['interaction', taskId, id])

const readTyped = recordOf({
  text: coerceString,
  optionIds: stringsOf,
  questionAnswers: listOf(
    recordOf({ question_id: coerceString, option_ids: stringsOf, text: coerceString }),
  ),
  revising: coerceBoolean,
})

export const typedBefore = (row: Asked): Partial<InteractionDraft> =>
  readTyped(readStorage(keyOf(row)))

export function keepTyped(row: Asked, draft: InteractionDraft) {
  const { text, optionIds, questionAnswers, revising } = draft
  // A draft with only revising set counts as empty, and anything stored before is removed.
  if (!text && !optionIds.length && !questionAnswers.length) return forgetTyped(row)
  writeStorage(keyOf(row), { text, optionIds, questionAnswers, revising })
}

export function forgetTyped(row: Asked) {
  const key = keyOf(row)
  // Runs for settled rows on each load, so it looks first.
  if (readStorage(key)) removeStorage(key)
}
