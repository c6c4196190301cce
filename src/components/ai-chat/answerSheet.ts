import type {
  AgentInteraction,
  InteractionDraft,
  InteractionReply,
} from '@/common/agent/agentInteractions'
import type { InteractionCopy } from '@/common/agent/interactionTexts'
import type { WorkspaceTheme } from '@/common/workspaceTheme'

/** What every sheet is given on which the user answers the assistant. */
export interface AnswerSheetProps {
  visible: boolean
  row: AgentInteraction
  draft: InteractionDraft
  disabled: boolean
  /** The reply of which nobody knows whether it has arrived. */
  uncertain?: InteractionReply
  error: string
  /** Of the window, in px. */
  height: number
  theme: WorkspaceTheme
  copy: InteractionCopy
}

export interface AnswerSheetEvents {
  reply: [action: string]
  draft: [patch: Partial<InteractionDraft>]
  refresh: []
  close: []
  afterLeave: []
}
