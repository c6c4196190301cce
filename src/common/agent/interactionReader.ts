/*
 * Reads a request that the assistant puts to the user, such as a confirmation or a form, into one
 * AgentInteraction. parseAgentInteraction settles id, kind and status first, then derives the form
 * or the questions, the texts before and after, and the previews for comments, transcripts and
 * modules. What the user has already answered is read against that form, so the form has to be
 * parsed before the answers. Parts that can't be read are left out by withoutGaps.
 */
import { coerceObject, coerceString, isJsonObject, oneOf, trimmedString } from '../json'
import type {
  AgentInteraction,
  InteractionInputSpec,
  InteractionQuestion,
  InteractionReceipt,
  QuestionAnswer,
} from './agentInteractions'
import { uniqueBy, withoutGaps, idOf } from './agentValues'
import { previewComment, previewTranscript } from './changePreviews'
import { isOptionalQuestion, optionalAnswerFiller } from './interactionAnswers'
import { isCommentsResource, isTranscriptUpdate } from './interactionRules'
import { buildModulePreviewBase } from './modulePatches'
import { formatRedactedJson } from './redactedJson'

const readKind = oneOf(['confirm', 'input', 'auth', 'docs'], null)
const readStatus = oneOf(
  [
    'pending',
    'answered',
    'cancelled',
    'expired',
    'stale',
    'superseded',
    'failed',
    'cancel_requested',
  ],
  null,
)
const readMode = oneOf(['single', 'multiple', 'text'], null)

const mostQuestions = 8

/** Null without an id, for another task, and for what nobody knows how to answer. */
export function parseAgentInteraction(value: unknown, taskId: string): AgentInteraction | null {
  const source = coerceObject(value)
  const payload = coerceObject(source.payload)
  const answer = coerceObject(source.answer)
  const execution = coerceObject(source.execution)
  const id = trimmedString(source.interaction_id)
  // A payload of kind 'system_input' is a form, whatever the record itself says.
  const kind = payload.kind === 'system_input' ? 'input' : readKind(source.kind)
  const status = readStatus(source.status)
  // A record that names no task is accepted and gets the taskId that was passed in.
  const isOfTask = !source.task_id || source.task_id === taskId
  if (!id || !isOfTask || !kind || !status) return null

  const params = coerceObject(payload.params)
  const ownTitle = coerceString(payload.title)
  const title = ownTitle || (kind === 'input' ? coerceString(params.field_label) : '')
  const capability = coerceString(payload.kind) || coerceString(payload.capability)
  const operation = coerceString(payload.operation)
  const resourceRef = coerceString(payload.resource_ref)
  // Once it is answered, what the user has made of it counts.
  const patch = coerceObject((status !== 'pending' && answer.patch) || payload.patch)
  const target = { operation, resourceRef }
  const isComment = isCommentsResource(target)
  const comment = isComment ? previewComment(payload.before_data, operation, patch) : undefined
  // A payload has either one form or several questions. With both keys present, even if one holds
  // null, neither is read, and the interaction has nothing to fill in.
  const input = Object.hasOwn(payload, 'questions')
    ? undefined
    : parseInteractionInput(payload.input, title, coerceString(params.placeholder))
  const questions = Object.hasOwn(payload, 'input') ? undefined : parseQuestions(payload.questions)

  function texts() {
    // A comment shows the same texts as its preview. Without a preview both are empty.
    if (isComment) return { before: comment?.before ?? '', after: comment?.after ?? '' }
    if (capability === 'system_summary_apply') {
      return {
        before: coerceString(payload.before ?? payload.before_data),
        after: coerceString(answer.content ?? payload.content),
      }
    }
    // The order matters: content goes before a patch, and within each the user's version before
    // the proposed one. An empty content still counts, as ?? passes over null and undefined alone.
    const proposed =
      answer.content ?? payload.content ?? answer.patch ?? payload.patch ?? payload.params
    return {
      before: formatRedactedJson(payload.before_data ?? payload.before),
      after: formatRedactedJson(proposed),
    }
  }

  return withoutGaps({
    id,
    taskId,
    stepId: coerceString(source.step_id),
    toolCallId: coerceString(source.tool_call_id),
    createdAt: coerceString(source.created_at),
    kind,
    status,
    execution: coerceString(execution.status),
    title,
    capability,
    operation,
    operationId: coerceString(payload.operation_id) || undefined,
    resourceRef,
    actions: stringsOf(source.actions),
    ...texts(),
    comment,
    transcript: isTranscriptUpdate(target)
      ? previewTranscript(payload.before_data, patch)
      : undefined,
    module: buildModulePreviewBase(resourceRef, payload.before_data, patch, operation),
    canRegenerate: source.can_regenerate === true,
    answeredText: readAnswerText(answer.text, input),
    answeredOptionIds: stringsOf(answer.option_ids),
    input,
    questions,
    answeredQuestions: questions && parseAnswers(answer.answers, questions),
    receipt: parseReceipt(execution.receipt),
  })
}

/**
 * Entries that aren't strings are dropped, and what isn't a list gives an empty one.
 */
export const stringsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry) => typeof entry === 'string') : []

/** Undefined for a form that can't be filled in. */
export function parseInteractionInput(
  value: unknown,
  title: string,
  placeholder = '',
): InteractionInputSpec | undefined {
  const source = coerceObject(value)
  const mode = readMode(source.mode)
  const { min_choices, max_choices, options } = source
  const min = typeof min_choices === 'number' ? min_choices : 0
  const max = typeof max_choices === 'number' ? max_choices : 1
  // Without limits a form takes 0 to 1 choices. A min_choices of 2 without max_choices fails here,
  // as 1 < 2. Undefined then keeps validateInteractionAnswer from letting an answer through.
  if (!mode || !Number.isInteger(min) || !Number.isInteger(max) || min < 0 || max < min) {
    return undefined
  }
  // An option without a text id and label is dropped while the form stays. Whether a text may be
  // left empty is read from the wording of the title: "Note (optional)" allows it.
  return {
    mode,
    options: (Array.isArray(options) ? options : []).map(coerceObject).flatMap((option) => {
      const { option_id: id, label, recommended } = option
      const isSound = typeof id === 'string' && typeof label === 'string'
      return isSound ? { id, label, recommended: recommended === true } : []
    }),
    min,
    max,
    allowOther: source.allow_other === true,
    optionalText: mode === 'text' && isOptionalQuestion(title),
    placeholder,
  }
}

/** All of them or none: an answer to some would be refused. */
function parseQuestions(value: unknown): InteractionQuestion[] | undefined {
  if (!Array.isArray(value) || !value.length || value.length > mostQuestions) return undefined
  const questions = value.map(coerceObject).flatMap((question) => {
    const { question_id: id, title } = question
    if (typeof id !== 'string' || typeof title !== 'string') return []
    const input = parseInteractionInput(question.input, title)
    return input && id.trim() && title.trim() ? { id, title, input } : []
  })
  // One comparison catches both faults: questions dropped above and ids used twice. Of 3 entries
  // where two share an id, 2 are left, and 2 !== 3.
  return uniqueBy(questions, idOf).length === value.length ? questions : undefined
}

function parseAnswers(value: unknown, questions: readonly InteractionQuestion[]): QuestionAnswer[] {
  const answers = Array.isArray(value) ? value.filter(isJsonObject) : []
  // Goes by the questions, so the answers come in their order, and answers to unknown questions
  // are ignored. A question without an answer has no entry here; summariseInteractionAnswers shows
  // it with "".
  return questions.flatMap(({ id, input }) => {
    const answer = answers.find(({ question_id }) => question_id === id)
    if (!answer) return []
    const option_ids = stringsOf(answer.option_ids)
    return { question_id: id, option_ids, text: readAnswerText(answer.text, input) }
  })
}

/** What stands for no answer is not shown as one. */
function readAnswerText(value: unknown, input?: InteractionInputSpec): string {
  const text = coerceString(value)
  // The filler is hidden just where the form allows an empty text. In another field the same words
  // count as typed by the user.
  return input?.optionalText && text === optionalAnswerFiller ? '' : text
}

function parseReceipt(value: unknown): InteractionReceipt | undefined {
  const { operation_id, resource_ref, previous_revision, revision } = coerceObject(value)
  // A receipt has to name its operation and its resource. The revisions may be missing and are
  // then "".
  if (typeof operation_id !== 'string' || typeof resource_ref !== 'string') return undefined
  return {
    operationId: operation_id,
    resourceRef: resource_ref,
    previousRevision: coerceString(previous_revision),
    revision: coerceString(revision),
  }
}
