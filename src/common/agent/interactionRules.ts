import type { AgentInteraction, InteractionState } from './agentInteractions'
import { applyModulePatch } from './modulePatches'

type Target = Pick<AgentInteraction, 'operation' | 'resourceRef'>

export const isCommentsResource = ({ resourceRef }: Pick<Target, 'resourceRef'>): boolean =>
  /^audio:[^:]+:comments$/.test(resourceRef)

export const isTranscriptUpdate = ({ operation, resourceRef }: Target): boolean =>
  operation === 'update_sentences' && resourceRef.endsWith(':transcript')

export const isSummaryApply = ({ capability }: Pick<AgentInteraction, 'capability'>): boolean =>
  capability === 'system_summary_apply'

/** The user may word the node before approving it. */
export const isEditableMindmapChange = ({ module, operation }: AgentInteraction): boolean =>
  module?.kind === 'mindmap' && (operation === 'add_node' || operation === 'rename_node')

/** It is reviewed on a sheet of its own. */
export const hasChangePreview = (interaction: AgentInteraction): boolean =>
  isSummaryApply(interaction) ||
  isCommentsResource(interaction) ||
  isTranscriptUpdate(interaction) ||
  interaction.module !== undefined

/** A question that waits for its answer, and can be answered here. */
export const isAnswerable = (
  { id, kind, status, input, questions }: AgentInteraction,
  { drafts }: Pick<InteractionState, 'drafts'>,
): boolean =>
  kind === 'input' &&
  status === 'pending' &&
  (input !== undefined || questions !== undefined) &&
  drafts[id] !== undefined

/** Oldest first. */
export const byCreation = (one: AgentInteraction, other: AgentInteraction): number =>
  compare(one.createdAt, other.createdAt) || compare(one.id, other.id)

const compare = (one: string, other: string) => (one < other ? -1 : Number(one > other))

/** An approved change is being written. */
export const isInteractionExecuting = ({ execution }: Pick<AgentInteraction, 'execution'>) =>
  ['queued', 'running', 'applying', 'projecting', 'enqueue_pending'].includes(execution)

/** It can be regenerated, whatever it offers. */
const isOutdated = ({ status }: AgentInteraction) => status === 'stale' || status === 'superseded'

/** Nobody can approve what they can't see. */
export function isInteractionActionAllowed(interaction: AgentInteraction, action: string): boolean {
  const { kind, status, actions, module, canRegenerate } = interaction
  if (action === 'retry_generation') return canRegenerate && isOutdated(interaction)
  if (status !== 'pending' || !actions.includes(action)) return false
  if (kind === 'auth' || kind === 'docs') return action === 'reject' || action === 'skip'
  const isEdit = action === 'edit_and_approve'
  if (!isEdit && action !== 'approve') return true
  if (isCommentsResource(interaction)) return !isEdit && interaction.comment !== undefined
  if (isTranscriptUpdate(interaction)) return !isEdit && interaction.transcript !== undefined
  if (isEdit && module?.kind === 'todos') return false
  if (module) return applyModulePatch(interaction)?.valid === true
  return isEdit || interaction.after !== ''
}

/** In bytes of UTF-8. */
const longestSummary = 1_048_576

export const isSummaryContentValid = (text: string): boolean =>
  text.trim() !== '' && new TextEncoder().encode(text).length <= longestSummary

/** Of a record, as the assistant can change them. */
export const changedModules = [
  'title',
  'summary',
  'todos',
  'transcript',
  'mindmap',
  'comments',
] as const
export type ChangedModule = (typeof changedModules)[number]

/** What the assistant proposes to change. A title is reviewed as a summary is. */
export function changeKindOf(interaction: AgentInteraction): Exclude<ChangedModule, 'title'> {
  if (isCommentsResource(interaction)) return 'comments'
  if (interaction.module) return interaction.module.kind
  return isTranscriptUpdate(interaction) ? 'transcript' : 'summary'
}
