/*
 * Turns what the user has filled in into the reply that goes out, or into null while something is
 * lacking. buildInteractionReply answers a plain decision at once and leaves the others to
 * payloadOf, which picks a check by the action: answers, a wish for changes, or an edited
 * proposal. Null from a check travels up as it is, so one bad answer holds back the whole reply.
 */
import type {
  AgentInteraction,
  InteractionDraft,
  InteractionReply,
  QuestionAnswer,
} from './agentInteractions'
import { codePointsIn } from './agentValues'
import { longestAnswer, validateInteractionAnswer } from './interactionAnswers'
import { isEditableMindmapChange, isSummaryApply, isSummaryContentValid } from './interactionRules'
import { applyModulePatch } from './modulePatches'

type Payload = Record<string, unknown>

/** What is sent for the draft; null while it can't be. */
export function buildInteractionReply(
  interaction: AgentInteraction,
  draft: InteractionDraft,
  action: string,
): InteractionReply | null {
  if (['approve', 'reject', 'skip', 'retry_generation'].includes(action)) return { action }
  const payload = payloadOf(interaction, draft, action)
  return payload && { action, payload }
}

function payloadOf(
  interaction: AgentInteraction,
  draft: InteractionDraft,
  action: string,
): Payload | null {
  switch (action) {
    case 'submit':
      return interaction.questions
        ? answersPayload(interaction.questions, draft.questionAnswers)
        : validateInteractionAnswer(interaction.input, draft.optionIds, draft.text)
    case 'revise':
      // The limit counts the spaces around the words, too, though they are cut off before sending.
      return isRevisionValid(draft.text) ? { text: draft.text.trim() } : null
    case 'edit_and_approve':
      return editedPayload(interaction, draft)
    default:
      return null
  }
}

export const isRevisionValid = (text: string): boolean =>
  text.trim() !== '' && codePointsIn(text) <= longestAnswer

function answersPayload(
  questions: NonNullable<AgentInteraction['questions']>,
  given: readonly QuestionAnswer[],
): Payload | null {
  // Two answers to one question leave one entry here, so the size falls below given.length and the
  // reply is refused.
  const byQuestion = new Map(given.map((answer) => [answer.question_id, answer]))
  const answers = questions.map(({ id, input }) => {
    const { option_ids = [], text = '' } = byQuestion.get(id) ?? {}
    const valid = validateInteractionAnswer(input, option_ids, text)
    return valid && { question_id: id, ...valid }
  })
  const isToKnown = given.every(({ question_id }) => questions.some(({ id }) => id === question_id))
  const isSound = isToKnown && byQuestion.size === given.length && answers.every(Boolean)
  return isSound ? { answers } : null
}

function editedPayload(
  interaction: AgentInteraction,
  { patch = interaction.module?.patch, content }: InteractionDraft,
): Payload | null {
  // While the draft holds no patch of its own, the proposed one is checked and sent.
  if (isEditableMindmapChange(interaction)) {
    return applyModulePatch(interaction, patch)?.valid ? { patch } : null
  }
  return isSummaryApply(interaction) && isSummaryContentValid(content) ? { content } : null
}
