/*
 * Decides which sheet is open for the user to answer the assistant, and passes what is entered
 * there on to the session. The sheets keep only a target, by task and interaction; rows, drafts
 * and errors are read from the session each time, so watchers can close or advance a sheet when
 * its row changes. Whatever is due opens by itself through the same open as a tap on its card, and
 * seen keeps that from happening twice. Closing has two steps, close and then left, so the content
 * stays while the sheet moves out.
 */
import { computed, reactive, watch } from 'vue'
import { buildInteractionTrackProps } from '@/common/agent/agentAnalytics'
import type { AgentInteraction, InteractionDraft } from '@/common/agent/agentInteractions'
import { isAgentTaskTerminal } from '@/common/agent/agentRecords'
import { agentErrorText } from '@/common/agent/agentTexts'
import { byCreation, hasChangePreview, isAnswerable } from '@/common/agent/interactionRules'
import { interactionErrorText } from '@/common/agent/interactionTexts'
import { hideKeyboard } from '@/platform/keyboard'
import type { Chat, InteractionTarget } from '../chat'

interface Sheet {
  /**
   * Outlives close, until left is called.
   */
  target?: InteractionTarget
  isOpen: boolean
  /** On its way out. */
  isLeaving: boolean
  /**
   * Of this sheet alone, shown ahead of what the session has to say about the task.
   */
  error: string
}

/**
 * A new object each time, as the sheets must not share one. The target is spelled out so that
 * Object.assign clears an old one.
 */
const closedSheet = (): Sheet => ({
  target: undefined,
  isOpen: false,
  isLeaving: false,
  error: '',
})

/**
 * The sheets on which the user answers the assistant. What the current task asks opens by itself, once;
 * after that its card opens it.
 */
export function useInteractionSheets(
  { view, gate }: Pick<Chat, 'view' | 'gate'>,
  isInFront: () => boolean,
) {
  const sheets = reactive({
    question: closedSheet(),
    review: closedSheet(),
    details: closedSheet(),
  })
  const { question, review } = sheets
  type Name = keyof typeof sheets
  /** By interaction, of this conversation. */
  const seen = reactive(new Set<string>())

  const state = computed(() => view.session.state)
  const interactions = computed(() => state.value.interactions)
  const rowsOf = (taskId = '') => interactions.value.rows[taskId] ?? []
  // Holds for all sheets at once: while one answer is being submitted, no other can be edited or
  // sent.
  const isDisabled = computed(() => {
    const { stopping } = state.value
    return !view.active || !view.loggedIn || stopping || interactions.value.submitting !== ''
  })

  /** What a sheet shows. */
  function shownOn(name: Name) {
    const { target, error } = sheets[name]
    const row = target && rowsOf(target.taskId).find(({ id }) => id === target.interactionId)
    const draft = row && interactions.value.drafts[row.id]
    // A row without a draft counts as gone, which closes a review or details sheet.
    if (!row || !draft) return undefined
    const failure = interactions.value.errors[row.taskId]
    const { interactionCopy, copy } = view
    return {
      row,
      draft,
      uncertain: interactions.value.uncertain[row.id],
      error: error || interactionErrorText(failure, interactionCopy, copy),
    }
  }
  const shown = {
    question: computed(() => shownOn('question')),
    review: computed(() => shownOn('review')),
    details: computed(() => shownOn('details')),
  }

  function track(
    event: 'interactionShown' | 'interactionView',
    row: AgentInteraction,
    action?: string,
  ) {
    if (view.active) view.session.track(event, { ...buildInteractionTrackProps(row), action })
  }

  // Puts a row on a sheet, or swaps the row of one that is already open. It is marked as seen
  // here, so one opened from its card won't open by itself later.
  function show(name: Name, row: AgentInteraction) {
    hideKeyboard()
    const target = { taskId: row.taskId, interactionId: row.id }
    Object.assign(sheets[name], { target, isOpen: true, isLeaving: false, error: '' })
    seen.add(row.id)
    track('interactionShown', row)
    track('interactionView', row, 'open')
  }

  // A question may take the place of another one, which stepping relies on. A review or details
  // sheet has to wait until no question is open and the review has fully left.
  function open(row: AgentInteraction) {
    if (!gate.isUp()) return
    if (row.kind === 'input') {
      if (isAnswerable(row, interactions.value)) show('question', row)
      return
    }
    const isBusy = review.isOpen || review.isLeaving || question.isOpen
    if (!view.loggedIn || isBusy || !interactions.value.drafts[row.id]) return
    show(hasChangePreview(row) ? 'review' : 'details', row)
  }

  function close(name: Name) {
    const sheet = sheets[name]
    if (!sheet.isOpen) return
    const { row } = shown[name].value ?? {}
    if (row) track('interactionView', row, 'close')
    // With no row there is nothing to show on the way out, so the sheet isn't marked as leaving
    // and can't hold up the next review.
    Object.assign(sheet, { isOpen: false, isLeaving: row !== undefined, error: '' })
  }

  function left(name: Name) {
    sheets[name].isLeaving = false
    // If the sheet was opened again while it was leaving, it already has a new target, which must
    // stay.
    if (!sheets[name].isOpen) sheets[name].target = undefined
  }

  const isTaskOver = computed(() => !state.value.task || isAgentTaskTerminal(state.value.task))

  const nextQuestion = computed(() => {
    if (interactions.value.submitting || state.value.stopping || isTaskOver.value) return undefined
    return rowsOf(state.value.task?.id).find((row) => isAnswerable(row, interactions.value))
  })
  // Unlike a question, a proposal is still offered after its task has ended. Those already seen
  // are passed over to find the next.
  const nextReview = computed(() => {
    if (interactions.value.submitting) return undefined
    return rowsOf(state.value.task?.id).find(
      (row) =>
        row.status === 'pending' &&
        hasChangePreview(row) &&
        interactions.value.drafts[row.id] &&
        !seen.has(row.id),
    )
  })

  /** One at a time, and a question first: the proposal may depend on its answer. */
  const due = computed(() => {
    const isFree = !question.isOpen && !review.isOpen && !review.isLeaving && !sheets.details.isOpen
    if (!isInFront() || !view.loggedIn || view.sendBlockedText || !isFree) return undefined
    const { value: asked } = nextQuestion
    return asked && !seen.has(asked.id) ? asked : nextReview.value
  })
  // Runs at once for what is already due, and otherwise after the page is drawn. Opening fills a
  // sheet and marks the row as seen, so it is no longer due and can't open in a loop.
  watch(due, (row) => row && open(row), { immediate: true, flush: 'post' })

  /** Those of one task that came one by one, in that order. */
  const openQuestions = computed(() =>
    rowsOf(question.target?.taskId)
      .filter((row) => isAnswerable(row, interactions.value))
      .toSorted(byCreation),
  )
  // -1 once the question on the sheet can no longer be answered.
  const questionAt = computed(() =>
    openQuestions.value.findIndex(({ id }) => id === question.target?.interactionId),
  )

  function stepQuestion(by: 1 | -1) {
    // Past either end there is no row and nothing happens: from the first question, a step of -1
    // looks up index -1.
    const next = openQuestions.value[questionAt.value + by]
    if (next && question.isOpen && !isDisabled.value) open(next)
  }

  // Moves on when the question shown is no longer pending or has vanished: to the first one still
  // open in the same task, or else closes. Stepping between two pending questions doesn't change
  // the status and so doesn't come here.
  watch(
    () => shown.question.value?.row.status,
    (status) => {
      if (!question.isOpen || status === 'pending') return
      const isCurrent = question.target?.taskId === state.value.task?.id
      const hasEnded = isCurrent && (state.value.stopping || isTaskOver.value)
      // The answered row has already dropped out of this list, so the first entry is another
      // question.
      const [next] = openQuestions.value
      if (next && !hasEnded) open(next)
      else close('question')
    },
  )

  watch(
    () => shown.review.value?.row,
    (row, before) => {
      if (!review.isOpen || !before) return
      if (!row) return close('review')
      // Another row on the sheet is no change of status, so it must not be closed for that.
      if (row.id !== before.id || row.status === before.status) return
      const isAnswered = row.status === 'answered' || row.status === 'cancelled'
      const isSettled = before.status === 'pending' && isAnswered
      // From pending to answered or cancelled closes the review, and so does superseded from any
      // status. Other changes leave it open.
      if (isSettled || row.status === 'superseded') close('review')
    },
  )
  watch(
    () => shown.details.value === undefined,
    (isGone) => isGone && close('details'),
  )

  /** The answer isn't worth the wait. */
  async function stopTask() {
    const taskId = question.target?.taskId
    if (!question.isOpen || isDisabled.value) return
    // The stop would hit the current task, so for a question of another or an ended one only the
    // sheet is closed.
    if (taskId !== state.value.task?.id || isTaskOver.value) return close('question')
    question.error = ''
    const isHere = gate.watchChat()
    const isStopped = await view.session.stop()
    // During the wait the user may have closed the sheet or left the conversation, and then
    // neither the close nor the error belongs here.
    if (!isHere() || !question.isOpen || question.target?.taskId !== taskId) return
    if (isStopped) close('question')
    else question.error = agentErrorText(state.value.error, view.copy) || view.copy.failed
  }

  // Does nothing on a sheet that is closed or disabled. The check for a block comes last, as it
  // shows a message to the user.
  function reply(name: Name, action: string) {
    const { target, isOpen } = sheets[name]
    if (!target || !isOpen || isDisabled.value || !gate.isUp() || !gate.checkSendAllowed()) return
    void view.session.replyInteraction(target.taskId, target.interactionId, action)
  }

  function updateDraft(name: Name, patch: Partial<InteractionDraft>) {
    const { target, isOpen } = sheets[name]
    const { row } = shown[name].value ?? {}
    if (!target || !row || !isOpen || isDisabled.value) return
    // Only the start is tracked: a patch that sets editing to false passes without an event.
    if (patch.editing || patch.revising) {
      view.session.track('interactionEdit', { ...buildInteractionTrackProps(row), action: 'start' })
    }
    view.session.updateInteractionDraft({ ...target, patch })
  }

  function refresh(name: Name) {
    const { target } = sheets[name]
    if (target && gate.isUp()) void view.session.loadInteractions(target.taskId)
  }

  // Runs whether the chat becomes active or inactive. An open review stays.
  watch(
    () => view.active,
    () => {
      close('question')
      close('details')
    },
  )
  // What was open belongs to the conversation of before.
  watch(gate.moment, () => {
    seen.clear()
    // Reset directly rather than through close, so nothing is tracked and no sheet is left waiting
    // to move out.
    for (const sheet of Object.values(sheets)) Object.assign(sheet, closedSheet())
  })

  return {
    sheets,
    shown,
    isDisabled,
    openQuestions,
    questionAt,
    open,
    close,
    left,
    stepQuestion,
    stopTask,
    reply,
    updateDraft,
    refresh,
  }
}
