/*
 * Reads what a task asks and sends the user's replies, with state.interactions as the shared place
 * for rows, drafts, errors and unclear replies. A load reads all pages, or the task's own record
 * when a legacy row is known, and files rows only if nothing has overtaken it. A reply is checked
 * against its row, built from the draft, sent, and followed by a fresh load and afterReply. The
 * entry in loads tells a read whether it still counts, so a reply removes it to make an older read
 * worthless.
 */
import { markRaw } from 'vue'
import { buildInteractionTrackProps } from '@/common/agent/agentAnalytics'
import type { AgentInteraction, InteractionReply } from '@/common/agent/agentInteractions'
import type { AgentFailure } from '@/common/agent/agentRecords'
import { readAgentTask } from '@/common/agent/agentTasks'
import { parseAgentInteraction } from '@/common/agent/interactionReader'
import { buildInteractionReply } from '@/common/agent/interactionReplies'
import { isInteractionActionAllowed } from '@/common/agent/interactionRules'
import { isUnclear } from '@/common/failureText'
import { coerceObject } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import { createInteractionRows } from './interactionRows'
import type { SessionCore } from './sessionCore'

export type InteractionController = ReturnType<typeof createInteractionController>

const failed: AgentFailure = { kind: 'failed', message: '' }

/**
 * What the assistant asks, and the user's replies. A reply that may have arrived is only ever sent again
 * as it was: the service counts it once.
 */
export function createInteractionController(
  core: SessionCore,
  /** The task may go on. */
  afterReply: (taskId: string) => Promise<unknown>,
) {
  const { state, hooks } = core
  const rows = createInteractionRows(core)
  /** By task. One that is no longer here has been overtaken by a reply, and counts for nothing. */
  const loads = new Map<string, { done: Promise<boolean> }>()
  /** By task: why the last reply was refused, which its row still allows. */
  const refusals = new Map<string, { id: string; action: string; failure: AgentFailure }>()
  core.whenReset(() => {
    loads.clear()
    refusals.clear()
  })

  function setError(taskId: string, failure?: AgentFailure) {
    const { errors } = state.interactions
    if (failure) errors[taskId] = failure
    else delete errors[taskId]
  }

  /** Until the user tries again; loads come every few seconds. */
  function lastRefusal(taskId: string): AgentFailure | undefined {
    const refusal = refusals.get(taskId)
    const row = refusal && rows.findRow(taskId, refusal.id)
    // It may have arrived all the same, or was answered elsewhere.
    return row && isInteractionActionAllowed(row, refusal.action) ? refusal.failure : undefined
  }

  // Login goes before the network: somebody who is logged out and offline is told to log in.
  function whyNotAsked(): AgentFailure | undefined {
    const { loggedIn, ready } = hooks.owner()
    if (!loggedIn || !ready) return { kind: 'login', message: '' }
    return hooks.online() ? undefined : { kind: 'offline', message: '' }
  }

  /** Whether it is known what the task asks. Who asks meanwhile gets the same answer. */
  function load(taskId: string): Promise<boolean> {
    const underway = loads.get(taskId)
    if (underway) return underway.done
    const isHere = core.visit()
    const own = { done: Promise.resolve(false) }
    // The entry must be there before read starts. When the user is offline, read runs to its end
    // without waiting and removes the entry itself; set afterwards, it would stay and hand its
    // false to later loads.
    loads.set(taskId, own)
    own.done = read(taskId, () => isHere() && loads.get(taskId) === own)
    return own.done
  }

  async function read(taskId: string, isCurrent: () => boolean): Promise<boolean> {
    // The last failure stays until more is known: this runs every few seconds.
    state.interactions.loading[taskId] = true
    const failure =
      whyNotAsked() ??
      (await (rows.rowsOf(taskId).some(({ legacy }) => legacy)
        ? readLegacy(taskId, isCurrent)
        : readPages(taskId, isCurrent)))
    // An overtaken read leaves loading and errors alone, since a newer load may own them.
    if (!isCurrent()) return false
    loads.delete(taskId)
    state.interactions.loading[taskId] = false
    setError(taskId, failure ?? lastRefusal(taskId))
    return !failure
  }

  async function readLegacy(taskId: string, isCurrent: () => boolean) {
    const answer = await hooks.api.task(core.owner(), taskId)
    if (!readAgentTask(answer, taskId)) {
      return core.failureOf(answer.code === 200 ? undefined : answer)
    }
    if (isCurrent()) rows.syncLegacy(taskId, answer.data)
    return undefined
  }

  async function readPages(taskId: string, isCurrent: () => boolean) {
    const found: AgentInteraction[] = []
    // The cursor of the first request is in from the start. A page that claims more but is empty,
    // or ends with an id already used, is a failure here instead of an endless loop.
    const cursors = new Set([''])
    let before = ''
    for (;;) {
      const answer = await hooks.api.interactions(core.owner(), taskId, before)
      if (!isCurrent()) return undefined
      if (answer.code !== 200) return core.failureOf(answer)
      const page = readPage(answer.data, taskId)
      if (!page) return core.failureOf()
      found.push(...page.rows)
      if (!page.hasMore) break
      before = page.rows.at(-1)?.id ?? ''
      if (cursors.has(before)) return core.failureOf()
      cursors.add(before)
    }
    // Only now, with all pages read: known rows that are not among those found are dropped,
    // together with what was typed for them.
    rows.fileRows(taskId, found, true)
    return undefined
  }

  async function reply(taskId: string, interactionId: string, action: string) {
    const { submitting, drafts, uncertain } = state.interactions
    const row = rows.findRow(taskId, interactionId)
    const draft = drafts[interactionId]
    const unclear = uncertain[interactionId]
    if (submitting || !row || !draft) return
    // With an unclear submit kept, a tap on skip is judged and sent as submit.
    if (!isInteractionActionAllowed(row, unclear?.action ?? action)) return
    const body = unclear ?? buildInteractionReply(row, draft, action)
    const refusal = whyNotAsked() ?? (body ? undefined : failed)
    // Before the new try, or the next load would put the old refusal back.
    refusals.delete(taskId)
    setError(taskId, refusal)
    if (body && !refusal) await send(row, markRaw(body))
  }

  /** What the user has confirmed is sent also when its page closes meanwhile. */
  async function send(row: AgentInteraction, body: InteractionReply) {
    const { id, taskId } = row
    const isCurrent = core.visit()
    // Taken before any wait, so the request is made for the owner who confirmed, whoever is there
    // later.
    const owner = core.owner()
    const properties = { ...buildInteractionTrackProps(row), action: body.action }
    let isOut = false
    let failure: AgentFailure | undefined
    // Set before the first wait, so a second tap finds it and does nothing. It stays until the
    // load and afterReply below are through, when the row tells what is still allowed.
    state.interactions.submitting = id
    try {
      const answer = await core.writeQuestion(async () => {
        // Once the visit is over the rows may have been cleared, and the comparison would then
        // stop a reply that the user has confirmed.
        if (isCurrent() && !isAsSeen(row, body)) return null
        isOut = true
        // A read begun before the reply could still show the row as pending.
        loads.delete(taskId)
        trackReply(properties)
        return row.legacy && ['approve', 'reject'].includes(body.action)
          ? hooks.api.confirmLegacy(owner, taskId, id, body.action)
          : hooks.api.replyInteraction(owner, taskId, id, body)
      })
      if (answer && isCurrent()) failure = take(answer, row, body, properties)
    } catch (refusal) {
      const message = refusal instanceof Error ? refusal.message : ''
      failure = { ...core.failureOf(), message }
    }
    if (isCurrent() && isOut) {
      await load(taskId)
      if (isCurrent()) await afterReply(taskId)
    }
    if (!isCurrent()) return
    // Noted only after the load, so that fresh rows decide. If the answer to approve got lost and
    // the row now reads answered, approve is no longer allowed and lastRefusal gives nothing; if
    // the row is still pending and allows it, the error stands.
    if (failure) refusals.set(taskId, { id, action: body.action, failure })
    const refusal = lastRefusal(taskId)
    if (refusal) setError(taskId, refusal)
    state.interactions.submitting = ''
  }

  /** Nobody agrees to what they have not seen. */
  function isAsSeen({ taskId, id, before, after }: AgentInteraction, { action }: InteractionReply) {
    const latest = rows.findRow(taskId, id)
    if (latest?.before !== before || latest.after !== after) return false
    return isInteractionActionAllowed(latest, action)
  }

  function trackReply(properties: { action: string }) {
    // These two are tracked twice: once as an edit under the action submit, then under their own
    // name.
    const isEdit = ['edit_and_approve', 'revise'].includes(properties.action)
    if (isEdit) core.track('interactionEdit', { ...properties, action: 'submit' })
    core.track('interactionAction', properties)
  }

  /** Undefined when the service has taken the reply. */
  function take(
    answer: ApiResponse,
    row: AgentInteraction,
    body: InteractionReply,
    properties: Record<string, unknown>,
  ): AgentFailure | undefined {
    const { id, taskId, legacy } = row
    const { uncertain } = state.interactions
    const isTaken = answer.code === 200
    const isApproval = ['approve', 'edit_and_approve'].includes(body.action)
    const answered = parseAgentInteraction(coerceObject(answer.data).interaction, taskId)
    const isSame = legacy || answered?.id === id
    // A 200 proves little when the row that comes back is unreadable or another one: a reply to
    // "summary" that is answered with the row "newer" stays uncertain. Legacy replies are spared
    // this comparison.
    const isUncertain = isUnclear(answer) || answer.code === 0 || (isTaken && !isSame)
    loads.delete(taskId)
    core.track('interactionResult', {
      ...properties,
      result: isTaken ? 'success' : 'failed',
      error_type: isTaken ? undefined : String(answer.code),
    })
    // Before the row is filed below, because filing reports an outcome that the row already
    // carries, and does so only for awaited changes.
    if (isTaken && isApproval && !legacy) rows.awaitExecution(row, properties)
    if (isUncertain) uncertain[id] = body
    else delete uncertain[id]
    if (answered?.id === id) rows.fileRows(taskId, [answered])
    return isTaken && (legacy || answered)
      ? undefined
      : core.failureOf(isTaken ? undefined : answer, isUncertain)
  }

  return { load, reply, updateDraft: rows.updateDraft, syncLegacy: rows.syncLegacy }
}

/** Null when any of it can't be read: what the assistant waits for must not go unseen. */
function readPage(data: unknown, taskId: string) {
  const { enabled, items, has_more } = coerceObject(data)
  // On a first page this counts as a complete, empty list, so rows known for the task are dropped
  // too.
  if (enabled === false) return { rows: [], hasMore: false }
  if (!Array.isArray(items)) return null
  const parsed = items.map((item) => parseAgentInteraction(item, taskId))
  const rows = parsed.filter((row) => row !== null)
  return rows.length === parsed.length ? { rows, hasMore: has_more === true } : null
}
