import type { AgentStep, AgentTask, AgentToolCall } from './agentRecords'
import { isAgentTaskTerminal } from './agentRecords'
import { byIndex } from './agentTasks'
import { idOf, isSameValue } from './agentValues'

// The service tells the same things several times, in streams and answers that overtake each other.
// What has not changed stays the same object, so that screens need not look into it again.

export const isStepOver = ({ status }: AgentStep): boolean =>
  ['success', 'failed', 'skipped'].includes(status)

export function mergeAgentStep(older: AgentStep, newer: AgentStep): AgentStep {
  if (older === newer) return older
  const isOver = isStepOver(older) && older.status !== newer.status
  const merged: AgentStep = {
    ...older,
    ...newer,
    ...(isOver && { status: older.status, error: older.error }),
    costMs: newer.costMs ?? older.costMs,
    detailLoaded: newer.detailLoaded ?? older.detailLoaded,
    detailLoading: newer.detailLoading ?? older.detailLoading,
    detailError: newer.detailError ?? older.detailError,
    startedAt: newer.startedAt || older.startedAt,
    finishedAt: newer.finishedAt || older.finishedAt,
    body: mergeBody(older, newer),
    calls: newer.calls.length ? newer.calls.map((call) => mergeCall(older, call)) : older.calls,
  }
  return isSameValue(older, merged) ? older : merged
}

function mergeBody({ body: older }: AgentStep, { body: newer }: AgentStep) {
  if (!older || !newer || newer.kind !== 'pending') return newer ?? older
  return older.kind !== 'pending' || older.text.length > newer.text.length ? older : newer
}

function mergeCall({ calls }: AgentStep, call: AgentToolCall): AgentToolCall {
  const older = calls.find(({ id }) => id === call.id)
  return older?.hasResult && !call.hasResult ? older : call
}

/**
 * What is known of a task after the newer snapshot. One that has ended stays so, unless it may be
 * reopened: its questions to the user can be answered after it has failed.
 */
export function mergeAgentTask(
  older: AgentTask | null | undefined,
  newer: AgentTask,
  reopenAllowed = false,
): AgentTask {
  if (!older || older.id !== newer.id) return newer
  const isReopened =
    reopenAllowed &&
    newer.persistentInteractions === true &&
    older.status === 'failed' &&
    !isAgentTaskTerminal(newer)
  const isOver = isAgentTaskTerminal(older) && newer.status !== older.status && !isReopened
  if (isOver || (older.status === 'running' && newer.status === 'pending')) return older

  const kept = isReopened ? { error: '', errorCode: '', finishedAt: '' } : older
  const merged: AgentTask = {
    ...older,
    ...newer,
    conversationId: newer.conversationId || older.conversationId,
    createdAt: newer.createdAt || older.createdAt,
    autoAudioRef: newer.autoAudioRef || older.autoAudioRef,
    persistentInteractions: older.persistentInteractions || newer.persistentInteractions,
    error: newer.error || kept.error,
    errorCode: newer.errorCode || kept.errorCode,
    finishedAt: newer.finishedAt || kept.finishedAt,
    steps: mergeSteps(older.steps, newer.steps),
  }
  return isSameValue(older, merged) ? older : merged
}

function mergeSteps(older: readonly AgentStep[] = [], newer: readonly AgentStep[] = []) {
  if (older === newer) return older
  const steps = new Map(older.map((step) => [idOf(step), step]))
  for (const step of newer) {
    const known = steps.get(step.id)
    steps.set(step.id, known ? mergeAgentStep(known, step) : step)
  }
  return [...steps.values()].toSorted(byIndex)
}
