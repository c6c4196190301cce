/*
 * Files the rows that loads and replies bring into state.interactions, and keeps the drafts beside
 * them in step. Incoming rows go through fileRows, which merges them with what is known and hands
 * the outcome for each loaded one to noteRow. That one reports a finished change, renews the
 * draft, and clears stored words and unclear replies that no longer apply. Rows and drafts are raw
 * objects that are replaced, not changed in place, so an unchanged row can be told by identity.
 */
import { markRaw } from 'vue'
import type { AgentInteraction, InteractionDraft } from '@/common/agent/agentInteractions'
import { isSameValue } from '@/common/agent/agentValues'
import { parseAgentInteraction } from '@/common/agent/interactionReader'
import { isInteractionActionAllowed } from '@/common/agent/interactionRules'
import { coerceObject, coerceString } from '@/common/json'
import { forgetTyped, keepTyped, typedBefore } from './interactionDrafts'
import type { SessionCore } from './sessionCore'

/** What the assistant asks, with what the user has typed so far. */
export function createInteractionRows({ state, track, whenReset }: SessionCore) {
  /** Approved changes whose outcome will be told once, with what is told of them. */
  const awaited = new Map<string, Record<string, unknown>>()
  const reported = new Set<string>()
  // With the same owner back, an approved change can still be told, and one already told isn't
  // told again.
  whenReset((isSameOwner) => {
    if (isSameOwner) return
    awaited.clear()
    reported.clear()
  })

  const rowsOf = (taskId: string) => state.interactions.rows[taskId] ?? []
  const findRow = (taskId: string, id: string) => rowsOf(taskId).find((row) => row.id === id)

  /** In place of what is known of the task, or beside it. */
  function fileRows(taskId: string, loaded: readonly AgentInteraction[], isAll = false) {
    const before = rowsOf(taskId)
    const rows = new Map(before.map((row) => [row.id, row]))
    for (const row of loaded) rows.set(row.id, newerOf(rows.get(row.id), row))
    const kept = isAll ? new Set(loaded.map(({ id }) => id)) : null
    const after = [...rows.values()].filter(({ id }) => kept?.has(id) ?? true)
    // Known rows [a, b] and a full load of [b, c] give [b, c]; a partial one gives [a, b, c]. An
    // unchanged row is the same object, so a load without news leaves the list in the state
    // untouched.
    const isSame = after.length === before.length && after.every((row, at) => row === before[at])
    if (!isSame) state.interactions.rows[taskId] = after
    for (const row of before) if (kept && !kept.has(row.id)) forgetTyped(row)
    for (const { id } of loaded) {
      const row = rows.get(id)
      if (row) noteRow(row)
    }
  }

  function noteRow(row: AgentInteraction) {
    reportExecution(row)
    const { drafts, uncertain } = state.interactions
    const { id, status } = row
    const draft = draftAfter(row, drafts[id])
    if (!isSameValue(draft, drafts[id])) drafts[id] = markRaw(draft)
    if (status !== 'pending') forgetTyped(row)
    const unclear = uncertain[id]
    const isSettled = status !== 'pending' && unclear
    // An unclear approve is dropped once a stale row no longer allows it. While the row is pending
    // it stays, as the same reply may have to go out again.
    if (isSettled && !isInteractionActionAllowed(row, unclear.action)) delete uncertain[id]
  }

  function awaitExecution({ id }: AgentInteraction, properties: Record<string, unknown>) {
    if (!reported.has(id) && !awaited.has(id)) awaited.set(id, properties)
  }

  function reportExecution({ id, execution, operationId, receipt }: AgentInteraction) {
    // Without the first check, two missing ids would count as a match.
    const isApplied = operationId !== undefined && operationId === receipt?.operationId
    const result = isApplied ? 'succeeded' : execution
    const properties = awaited.get(id)
    if (!properties || (result !== 'succeeded' && result !== 'failed')) return
    awaited.delete(id)
    reported.add(id)
    const operation_id = properties.operation_id ?? receipt?.operationId
    track('executionResult', { ...properties, operation_id, result })
  }

  function updateDraft(change: {
    taskId: string
    interactionId: string
    patch: Partial<InteractionDraft>
  }) {
    const { submitting, uncertain, drafts } = state.interactions
    const { interactionId: id, taskId, patch } = change
    const draft = drafts[id]
    // While a reply is on its way or unclear the draft is locked: what goes out again is the body
    // kept then, not newer words.
    if (submitting || uncertain[id] || !draft) return
    const row = findRow(taskId, id)
    if (row?.status !== 'pending') return
    const changed = markRaw({ ...draft, ...patch })
    drafts[id] = changed
    // Cancelling a revision removes the stored words, while the draft in the state keeps whatever
    // the patch left in it.
    const isCancelled = patch.revising === false
    if (isCancelled) forgetTyped(row)
    else keepTyped(row, changed)
  }

  /** Older tasks carry the one thing that they ask in their own record. */
  function syncLegacy(taskId: string, taskData: unknown) {
    const { confirmation_id, confirm_type, status, title, preview_json } = coerceObject(
      coerceObject(taskData).confirmation,
    )
    if (confirm_type === 'clarify') return
    const isAnswered = ['approved', 'edited', 'rejected'].includes(coerceString(status))
    const row = parseAgentInteraction(
      {
        interaction_id: confirmation_id,
        kind: 'confirm',
        status: isAnswered ? 'answered' : status,
        actions: status === 'pending' ? ['approve', 'reject'] : [],
        payload: { title, params: preview_json },
      },
      taskId,
    )
    // The mark sends later loads to the task's own record, and approve and reject to
    // confirmLegacy.
    if (row) fileRows(taskId, [markRaw({ ...row, legacy: true })])
  }

  return { rowsOf, findRow, fileRows, awaitExecution, updateDraft, syncLegacy }
}

/** What was answered stays so, whatever an older request tells. The same again is the same object. */
function newerOf(known: AgentInteraction | undefined, row: AgentInteraction): AgentInteraction {
  if (!known) return markRaw(row)
  const isOlder = known.status !== 'pending' && row.status === 'pending'
  return isOlder || isSameValue(known, row) ? known : markRaw(row)
}

/** Until it is answered, the user's own words stay. After that, it shows what was answered. */
function draftAfter(row: AgentInteraction, draft?: InteractionDraft): InteractionDraft {
  const isPending = row.status === 'pending'
  // Only a missing patch is filled in from the row; later loads don't overwrite one that is there.
  if (draft && isPending) return { ...draft, patch: draft.patch ?? row.module?.patch }
  // The stored words come last so that they replace the empty defaults, and only for a pending
  // row: an answered one shows its answer even if something is still stored.
  return {
    text: isPending ? '' : row.answeredText,
    optionIds: isPending ? [] : row.answeredOptionIds,
    questionAnswers: row.answeredQuestions ?? [],
    content: row.after,
    patch: row.module?.patch,
    editing: false,
    revising: false,
    ...(isPending && typedBefore(row)),
  }
}
