import type { AgentFailure } from './agentRecords'
import type { ModulePreviewBase } from './modulePatches'

// What the assistant asks of the user while it works. `interactionReader.ts` makes these records.

export type InteractionStatus =
  | 'pending'
  | 'answered'
  | 'cancelled'
  | 'expired'
  | 'stale'
  | 'superseded'
  | 'failed'
  | 'cancel_requested'

/** How a question is answered. */
export interface InteractionInputSpec {
  mode: 'single' | 'multiple' | 'text'
  options: readonly { id: string; label: string; recommended: boolean }[]
  /** Of choices. */
  min: number
  max: number
  /** The option "other" stands for a text of the user's own. */
  allowOther: boolean
  /** The text may stay empty. */
  optionalText: boolean
  placeholder: string
}

export interface InteractionQuestion {
  id: string
  title: string
  input: InteractionInputSpec
}

/** In the service's own names: it is sent as it is. */
export interface QuestionAnswer {
  question_id: string
  option_ids: readonly string[]
  text: string
}

/** The service has begun to write an approved change. */
export interface InteractionReceipt {
  operationId: string
  /** Such as "audio:aud_1:summary". */
  resourceRef: string
  previousRevision: string
  revision: string
}

export interface CommentPreview {
  /** "" for a new comment. */
  before: string
  after: string
  /** Of the comment that it replies to. */
  parentContent?: string
  /** In ms, of the place in the recording that it belongs to. */
  markTime?: number
}

export interface TranscriptPreview {
  channelId: number
  sentences: readonly { id: number; before: string; after: string }[]
  /** The whole transcript, around them. */
  context: readonly TranscriptContextSentence[]
}

export interface TranscriptContextSentence {
  key: string
  id: number
  channelId: number
  /** Their name, or "". */
  speaker: string
  speakerId?: number
  /** Such as "62:03", or "". */
  time: string
  text: string
}

/** A question, or a change that waits for the user's word. */
export interface AgentInteraction {
  id: string
  taskId: string
  /** Where it arose; each may be "". */
  stepId: string
  toolCallId: string
  createdAt: string
  /** "auth" and "docs" can only be done on the web. */
  kind: 'confirm' | 'input' | 'auth' | 'docs'
  status: InteractionStatus
  /** How far an approved change is, such as "applying"; "" while nothing runs. */
  execution: string
  title: string
  /** Such as "system_summary_apply". */
  capability: string
  /** Such as "rename_node". */
  operation: string
  operationId?: string
  /** What would change, such as "audio:aud_1:summary". */
  resourceRef: string
  /** Offered by the service; `isInteractionActionAllowed` knows which of them make sense. */
  actions: readonly string[]
  before: string
  after: string
  comment?: CommentPreview
  transcript?: TranscriptPreview
  module?: ModulePreviewBase
  canRegenerate: boolean
  answeredText: string
  answeredOptionIds: readonly string[]
  /** Either one form or several questions. */
  input?: InteractionInputSpec
  questions?: readonly InteractionQuestion[]
  answeredQuestions?: readonly QuestionAnswer[]
  receipt?: InteractionReceipt
  /** A confirmation of a task that has no interactions yet. */
  legacy?: boolean
}

/** What the user has typed and chosen so far. */
export interface InteractionDraft {
  /** An answer, or what another version should do better. */
  text: string
  optionIds: readonly string[]
  questionAnswers: readonly QuestionAnswer[]
  /** The question that is in front, of several. */
  currentQuestionId?: string
  /** Of a proposed summary. */
  content: string
  /** Of a proposed mind map or to-do. */
  patch?: Record<string, unknown>
  editing: boolean
  revising: boolean
}

export interface InteractionReply {
  action: string
  payload?: Record<string, unknown>
}

/** Lists and flags by task, drafts by interaction. */
export interface InteractionState {
  rows: Record<string, readonly AgentInteraction[]>
  loading: Record<string, boolean>
  errors: Record<string, AgentFailure>
  drafts: Record<string, InteractionDraft>
  /** Id of the interaction whose answer is on its way, or "". */
  submitting: string
  /** Answers that may have arrived, by interaction. They are only ever sent again as they were. */
  uncertain: Record<string, InteractionReply>
}

export const freshInteractions = (): InteractionState => ({
  rows: {},
  loading: {},
  errors: {},
  drafts: {},
  submitting: '',
  uncertain: {},
})
