import type { AgentFailure } from './agentRecords'

// What the assistant asks of the user while it works, as far as every chat has to know it.

export type InteractionStatus =
  | 'pending'
  | 'answered'
  | 'cancelled'
  | 'expired'
  | 'stale'
  | 'superseded'
  | 'failed'
  | 'cancel_requested'

/** A question, or a change that waits for the user's word. */
export interface AgentInteraction {
  id: string
  taskId: string
  /** Where it arose; each may be "". */
  stepId: string
  toolCallId: string
  createdAt: string
  kind: 'confirm' | 'input' | 'auth' | 'docs'
  status: InteractionStatus
  title: string
}

/** Lists and flags by task, drafts by interaction. */
export interface InteractionState {
  rows: Record<string, readonly AgentInteraction[]>
  loading: Record<string, boolean>
  errors: Record<string, AgentFailure>
  drafts: Record<string, unknown>
  /** Id of the interaction whose answer is on its way, or "". */
  submitting: string
  /** Answers that may have arrived, by interaction. */
  uncertain: Record<string, unknown>
}

export const freshInteractions = (): InteractionState => ({
  rows: {},
  loading: {},
  errors: {},
  drafts: {},
  submitting: '',
  uncertain: {},
})
