/*
 * Chooses the colour and the wording of an interaction's badge. Both functions go through their
 * checks in order and the first match wins, so moving a check changes the result. They share the
 * tests for what is done and what is unclear.
 */
import type { AgentInteraction } from '@/common/agent/agentInteractions'
import { hasChangePreview, isInteractionExecuting } from '@/common/agent/interactionRules'
import type { InteractionCopy } from '@/common/agent/interactionTexts'
import { applyModulePatch } from '@/common/agent/modulePatches'

export type BadgeTone = 'success' | 'failed' | 'editing' | 'pending' | 'default'

/** An approved change is only there once the service has confirmed it. */
const isDone = (row: AgentInteraction) =>
  row.execution === 'succeeded' && (!hasChangePreview(row) || row.receipt !== undefined)

/**
 * Without a patch there is no verdict, and the row doesn't count as unclear.
 */
const isUnclearChange = (row: AgentInteraction) =>
  row.status === 'pending' && applyModulePatch(row)?.valid === false

export function interactionBadgeTone(row: AgentInteraction): BadgeTone {
  if (isDone(row)) return 'success'
  if (row.execution === 'failed' || row.status === 'failed') return 'failed'
  if (isInteractionExecuting(row)) return 'editing'
  if (row.status !== 'pending') return 'default'
  return isUnclearChange(row) ? 'failed' : 'pending'
}

export function interactionStatusText(row: AgentInteraction, copy: InteractionCopy): string {
  const { execution, status } = row
  // Without this check, such a row could end up with the plain text for "pending" in the last
  // line.
  if (isUnclearChange(row)) return copy.needAdjustment
  if (isDone(row)) return copy.succeeded
  if (execution === 'failed' || execution === 'unknown') return copy[execution]
  return isInteractionExecuting(row) ? copy.running : copy[status]
}
