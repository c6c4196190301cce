/*
 * Turns an interaction and its draft into one QuestionForm, whether the question came alone or
 * among several, and derives from it what to show: options, text field and placeholder. An
 * undefined `id` marks the lone question, and several rules depend on it. Everything is computed
 * from the arguments; nothing is stored here.
 */
import type {
  AgentInteraction,
  InteractionDraft,
  InteractionInputSpec,
} from '@/common/agent/agentInteractions'
import type { InteractionCopy } from '@/common/agent/interactionTexts'

/** One question of the assistant, with what the user has answered so far. */
interface QuestionForm {
  /** Undefined for a question that came alone. */
  id?: string
  title: string
  spec?: InteractionInputSpec
  optionIds: readonly string[]
  text: string
}

/** The one in front, of several. */
export function currentForm(row: AgentInteraction, draft: InteractionDraft): QuestionForm {
  const { questions, title } = row
  const chosen = questions?.find(({ id }) => id === draft.currentQuestionId)
  // An unknown or missing current id falls back to the first question. An empty list counts as a
  // lone question, whose answer stands directly in the draft.
  const question = chosen ?? questions?.[0]
  if (!question) return { title, spec: row.input, optionIds: draft.optionIds, text: draft.text }
  const { id, title: ownTitle, input: spec } = question
  return { id, title: ownTitle || title, spec, ...answerOf(draft, id) }
}

/**
 * A question without an entry gives no options and "", so callers needn't tell unanswered from
 * empty.
 */
export function answerOf({ questionAnswers }: InteractionDraft, questionId: string) {
  const answer = questionAnswers.find(({ question_id }) => question_id === questionId)
  return { optionIds: answer?.option_ids ?? [], text: answer?.text ?? '' }
}

/** Among several questions, another choice is simply typed below the others. */
export const takesTextBeside = ({ id, spec }: QuestionForm): boolean =>
  id !== undefined && spec?.mode === 'multiple' && spec.allowOther

/**
 * True for a pure text question, for text beside several choices, or once "other" is chosen.
 */
export const needsText = (form: QuestionForm): boolean =>
  form.spec?.mode === 'text' || takesTextBeside(form) || form.optionIds.includes('other')

export function shownOptions(form: QuestionForm, copy: InteractionCopy) {
  const { spec } = form
  if (!spec || spec.mode === 'text') return []
  // An "other" among the given options is dropped first, so it can't appear twice; it returns
  // last, with the local label, only if the spec allows it and no text field stands beside the
  // options.
  const options = spec.options.filter(({ id }) => id !== 'other')
  const other = { id: 'other', label: copy.other, recommended: false }
  return spec.allowOther && !takesTextBeside(form) ? [...options, other] : options
}

export const isFileNameQuestion = ({ id, title, spec }: QuestionForm): boolean =>
  id !== undefined &&
  spec?.mode === 'text' &&
  (/^file[-_]?name$/i.test(id) ||
    /文件名|檔名|檔案名稱|ファイル名|文件起[个個]名字|file ?name/i.test(title))

/**
 * The id must match as a whole, while a title needs only the word: "Any notes?" fits, "Notebook"
 * doesn't.
 */
const asksForNotes = ({ id = '', title }: QuestionForm) =>
  /^(?:notes?|remarks?)$/i.test(id) || /备注|備註|備考|メモ|\b(?:notes?|remarks?)\b/i.test(title)

const asksForFormat = ({ id = '', title }: QuestionForm) =>
  /^(?:file[-_]?)?format$/i.test(id) || /格式|形式|\bformat\b/i.test(title)

/**
 * The order matters: a placeholder from the spec wins, and a file name question is also a text
 * question, so it must be tested before the general text case.
 */
export function placeholderOf(form: QuestionForm, copy: InteractionCopy): string {
  const { mode, placeholder } = form.spec ?? {}
  if (placeholder) return placeholder
  if (isFileNameQuestion(form)) return copy.fileNamePlaceholder
  if (takesTextBeside(form)) return copy.otherContentPlaceholder
  if (mode === 'text') return asksForNotes(form) ? copy.notesPlaceholder : copy.answer
  return mode === 'single' && asksForFormat(form)
    ? copy.formatOtherPlaceholder
    : copy.otherPlaceholder
}
