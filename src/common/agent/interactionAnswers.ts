import type { AgentInteraction, InteractionInputSpec } from './agentInteractions'
import { codePointsIn } from './agentValues'

/** In code points, of an answer and of a request for changes. */
export const longestAnswer = 4000

/** Is sent for an optional question that was left empty. The service knows it by these words. */
export const optionalAnswerFiller = '（选填，用户未填写）'

const optionalMark =
  /[（(【[]\s*(?:选填|選填|非必填|可选|可選|任意|optional)\s*[）)】\]]|(?:选填|選填|非必填|任意|\boptional)$/i

export const isOptionalQuestion = (title: string): boolean => optionalMark.test(title.trim())

/** What is sent for the answer; null while it can't be. */
export function validateInteractionAnswer(
  spec: InteractionInputSpec | undefined,
  optionIds: readonly string[],
  text: string,
): { option_ids: string[]; text?: string } | { text: string } | null {
  if (!spec || codePointsIn(text) > longestAnswer) return null
  const { mode, options, min, max, allowOther, optionalText } = spec
  if (mode === 'text') {
    if (optionIds.length) return null
    if (text.trim()) return { text }
    return optionalText ? { text: optionalAnswerFiller } : null
  }
  const count = optionIds.length
  const isKnown = (id: string) =>
    (allowOther && id === 'other') || options.some((option) => option.id === id)
  const isSound =
    new Set(optionIds).size === count &&
    count >= min &&
    count <= max &&
    (mode === 'multiple' || count === 1) &&
    optionIds.every(isKnown)
  const isOther = optionIds.includes('other')
  if (!isSound || (isOther && !text.trim())) return null
  const option_ids = optionIds.toSorted((one, other) => (one < other ? -1 : 1))
  return isOther ? { option_ids, text } : { option_ids }
}

/** Each question with what the user has answered, in their words. */
export function summariseInteractionAnswers({
  title,
  input,
  questions,
  answeredQuestions = [],
  answeredOptionIds,
  answeredText,
}: AgentInteraction): { title: string; answer: string }[] {
  if (!questions) return [{ title, answer: answerOf(input, answeredOptionIds, answeredText) }]
  return questions.map((question) => {
    const given = answeredQuestions.find(({ question_id }) => question_id === question.id)
    const answer = given ? answerOf(question.input, given.option_ids, given.text) : ''
    return { title: question.title, answer }
  })
}

function answerOf(
  input: InteractionInputSpec | undefined,
  optionIds: readonly string[],
  text: string,
): string {
  const own = text.trim()
  const labelOf = (id: string) =>
    id === 'other' ? own : (input?.options.find((option) => option.id === id)?.label ?? '')
  const parts = [...optionIds.map(labelOf), optionIds.includes('other') ? '' : own]
  return parts.filter(Boolean).join('、')
}
