/*
 * Holds the answering logic of the sheet. `form` is computed from the asked row and draft, and
 * each choice or keystroke goes out as a draft patch and comes back through `asked`, so apart from
 * `message` no answer state is kept here. A question among several moves by changing
 * `currentQuestionId`, a lone one through actions.step. Every reply passes canReply, and the sheet
 * submits only when no other question is left invalid.
 */
import { computed, ref, watch } from 'vue'
import type { InteractionDraft } from '@/common/agent/agentInteractions'
import { validateInteractionAnswer } from '@/common/agent/interactionAnswers'
import { isInteractionActionAllowed } from '@/common/agent/interactionRules'
import { hideKeyboard } from '@/platform/keyboard'
import { ignoreSecondTap } from '@/platform/secondTap'
import { fillIn } from '@/texts'
import type { AnswerSheetProps } from '../answerSheet'
import { answerOf, currentForm, needsText, takesTextBeside } from './questionForm'

export interface AskedQuestion extends AnswerSheetProps {
  /** Among the questions of the task that came one by one, and their number. */
  index: number
  count: number
}

interface Actions {
  draft: (patch: Partial<InteractionDraft>) => void
  reply: (action: string) => void
  /** To the next question that came by itself, or back. */
  step: (by: 1 | -1) => void
}

/** Choosing, typing and going from question to question. The answers stand in the draft. */
export function useAnswering(asked: AskedQuestion, actions: Actions) {
  const message = ref('')

  // `asked` must stay a reactive object that is read inside the computeds; values copied out of it
  // would no longer follow the draft.
  const form = computed(() => currentForm(asked.row, asked.draft))
  const questions = computed(() => asked.row.questions ?? [])
  const isOneOfSeveral = computed(() => form.value.id !== undefined)
  const position = computed(() =>
    isOneOfSeveral.value
      ? questions.value.findIndex(({ id }) => id === form.value.id)
      : asked.index,
  )
  const steps = computed(() => (isOneOfSeveral.value ? questions.value.length : asked.count))

  const canReply = (action: string) =>
    asked.visible && !asked.disabled && isInteractionActionAllowed(asked.row, action)
  // An `uncertain` value stops editing and moving even where submitting is allowed. reply()
  // doesn't look at it, so other actions still depend on canReply alone.
  const isLocked = computed(() => asked.uncertain !== undefined || !canReply('submit'))
  const canGoBack = computed(() => !isLocked.value && position.value > 0)
  const hasNext = computed(() => position.value + 1 < steps.value)
  const canGoOn = computed(() => !isLocked.value && hasNext.value)

  const isValidAnswer = (optionIds: readonly string[], text: string) =>
    validateInteractionAnswer(form.value.spec, optionIds, text) !== null
  const isValid = computed(
    () => !isLocked.value && isValidAnswer(form.value.optionIds, form.value.text),
  )

  const mostChoices = computed(() => form.value.spec?.max ?? 0)
  // At the maximum, a chosen option stays enabled so that it can be taken back. Single choice has
  // no limit, because a new choice replaces the old one.
  const isEnabled = (id: string) => {
    const { spec, optionIds } = form.value
    return (
      spec?.mode !== 'multiple' || optionIds.includes(id) || optionIds.length < mostChoices.value
    )
  }

  // Clears the message, so a caller that wants to show one must set it afterwards.
  function record(optionIds: readonly string[], text: string) {
    message.value = ''
    const { id } = form.value
    if (id === undefined) return actions.draft({ optionIds, text })
    // Removing the old entry first keeps one answer per question.
    const others = asked.draft.questionAnswers.filter(({ question_id }) => question_id !== id)
    actions.draft({
      questionAnswers: [...others, { question_id: id, option_ids: optionIds, text }],
    })
  }

  function choose(id: string) {
    if (isLocked.value || !isEnabled(id)) return
    const { spec, optionIds, text } = form.value
    const isSingle = spec?.mode === 'single'
    const others = optionIds.filter((chosen) => chosen !== id)
    // A shorter `others` means that the option was chosen, so the tap removes it: with a and b
    // chosen, b leaves a, while c gives a, b and c.
    const chosen = isSingle ? [id] : others.length < optionIds.length ? others : [...optionIds, id]
    // Typed text belongs to "other" and goes when that is not chosen.
    record(chosen, chosen.includes('other') ? text : '')
    // Several choices need a send, and "other" still needs its text, so neither moves on by
    // itself.
    if (!isSingle || id === 'other') return
    // One tap is the whole answer.
    if (!isOneOfSeveral.value) reply('submit')
    else if (isValidAnswer(chosen, '')) goOn()
  }

  function type(text: string) {
    if (isLocked.value) return
    const { optionIds } = form.value
    if (!takesTextBeside(form.value)) return record(optionIds, text)
    // Here "other" follows the text: blank text takes it out, anything else puts it in.
    const chosen = optionIds.filter((id) => id !== 'other')
    if (text.trim()) chosen.push('other')
    record(chosen, text)
    // Typing isn't held back by the limit: with a maximum of 2 and two options chosen, text makes
    // three, and the range is shown.
    if (chosen.length > mostChoices.value) message.value = choiceRange.value
  }

  const choiceRange = computed(() => {
    const { min = 0, max = 0 } = form.value.spec ?? {}
    return fillIn(asked.copy.choiceRange, { min, max })
  })

  function send() {
    if (isLocked.value) return
    if (isValid.value) goOn()
    else message.value = asked.copy.invalidAnswer
  }

  /** To the next question, or with all answers to the assistant. */
  function goOn() {
    // Goes through the questions in order first; only from the last one does it look for gaps.
    if (isOneOfSeveral.value && canGoOn.value) return showQuestion(position.value + 1)
    const open = questions.value.findIndex(({ id, input }) => {
      const { optionIds, text } = answerOf(asked.draft, id)
      // The current question is left out because the callers have already checked its answer. A
      // lone question has no list, so nothing is found and it is submitted.
      return id !== form.value.id && !validateInteractionAnswer(input, optionIds, text)
    })
    if (open < 0) return reply('submit')
    showQuestion(open)
    // Must follow showQuestion, which clears the message.
    message.value = asked.copy.completeAll
  }

  function showQuestion(at: number) {
    hideKeyboard()
    message.value = ''
    const question = questions.value[at]
    if (question) actions.draft({ currentQuestionId: question.id })
  }

  function step(by: 1 | -1) {
    // Going back needs no valid answer; going on among several questions does, as checked below.
    if (by < 0 ? !canGoBack.value : !canGoOn.value) return
    if (!isOneOfSeveral.value) {
      message.value = ''
      hideKeyboard()
      actions.step(by)
    } else if (by > 0 && !isValid.value) message.value = asked.copy.invalidAnswer
    else showQuestion(position.value + by)
  }

  // Checked again here, since callers other than the guarded steps can pass any action.
  function reply(action: string) {
    if (!canReply(action)) return
    hideKeyboard()
    actions.reply(action)
  }

  watch(
    () => asked.visible,
    () => (message.value = ''),
  )
  // It would answer the next question, which nobody has read.
  watch([() => asked.row.id, () => form.value.id], ignoreSecondTap)

  return {
    message,
    form,
    isOneOfSeveral,
    position,
    steps,
    isLocked,
    canGoBack,
    canGoOn,
    hasNext,
    isValid,
    isEnabled,
    choiceRange,
    hasText: computed(() => needsText(form.value)),
    choose,
    type,
    send,
    step,
    reply,
  }
}
