/*
 * Turns a proposal of the answer sheet into the flags and texts with which it is reviewed.
 * Everything is derived anew from the row, the draft and the sheet's own state, and nothing is
 * kept between calls. Whether the row is executing is worked out once and handed on to the notice
 * and the settled flag. The notice looks up the badge again, so that an outcome already on the
 * badge isn't told twice.
 */
import type { AgentInteraction, InteractionReply } from '@/common/agent/agentInteractions'
import { isRevisionValid } from '@/common/agent/interactionReplies'
import {
  isInteractionActionAllowed,
  isInteractionExecuting,
  isSummaryContentValid,
} from '@/common/agent/interactionRules'
import type { InteractionCopy } from '@/common/agent/interactionTexts'
import type { AnswerSheetProps } from '../answerSheet'
import { reviewOf, type ChangeReview } from './changeReview'

export type ReviewState = ReturnType<typeof reviewStateOf>

/** What can be done with a proposal, and what is to be said of it. */
export function reviewStateOf(proposal: AnswerSheetProps) {
  const { visible, row, draft, disabled, uncertain, copy } = proposal
  const review = reviewOf(row)
  const allows = (action: string) => isInteractionActionAllowed(row, action)
  const isPending = row.status === 'pending'
  const isExecuting = isInteractionExecuting(row)
  // Here this blocks only sending and approving: canReject and canRevise can be true while the
  // sheet is hidden or disabled.
  const isLocked = !visible || disabled || uncertain !== undefined || !isPending || isExecuting
  const canRevise = allows('revise') && !uncertain
  const isSound = review.kind !== 'summary' || isSummaryContentValid(row.after)
  return {
    review,
    isLocked,
    isOutdated: allows('retry_generation'),
    canReject: allows('reject') && !uncertain,
    canRevise,
    canSendRevision: canRevise && !isLocked && isRevisionValid(draft.text),
    showsApproval: !uncertain && (allows('approve') || isWithoutPreview(review)),
    canApprove: !isLocked && allows('approve') && isSound,
    approvalText: review.isDeletion ? copy.confirmDeleteTodo : copy.summaryApply,
    badge: badgeOf(row, copy),
    notice: noticeOf(proposal, isExecuting),
    isSettled: isSettled(row, isExecuting, uncertain),
  }
}

/** It can't be approved; the button stays to say so. */
const isWithoutPreview = ({ kind, row }: ChangeReview) =>
  ['todos', 'mindmap', 'comments'].includes(kind) &&
  row.status === 'pending' &&
  row.actions.includes('approve')

function badgeOf({ status, execution, receipt }: AgentInteraction, copy: InteractionCopy) {
  if (status === 'superseded') return { tone: 'default', text: copy.superseded } as const
  // Without a receipt a success gets no badge, and an answered row then shows the text of its
  // status as notice.
  if (execution === 'succeeded' && receipt) {
    return { tone: 'success', text: copy.succeeded } as const
  }
  return status === 'cancelled' ? ({ tone: 'default', text: copy.cancelled } as const) : undefined
}

function noticeOf({ row, uncertain, error, copy }: AnswerSheetProps, isExecuting: boolean): string {
  if (uncertain) return copy.unknown
  // With a badge the error is returned even when empty, so a superseded row without one has no
  // notice.
  if (error || badgeOf(row, copy)) return error
  if (row.execution === 'failed') return copy.failedHint
  if (isExecuting) return copy.applyingHint
  return row.status === 'pending' ? '' : copy[row.status]
}

/** Nothing is left to decide, so that the sheet can be swept away. */
function isSettled(
  { status, execution }: AgentInteraction,
  isExecuting: boolean,
  uncertain?: InteractionReply,
): boolean {
  // Comes before the lists below, since a requested cancellation whose execution has failed would
  // otherwise count as done.
  if (isExecuting || status === 'cancel_requested') return false
  const isEnded = ['cancelled', 'expired', 'stale', 'superseded', 'failed'].includes(status)
  const isDone = ['succeeded', 'failed', 'stale', 'expired', 'cancelled'].includes(execution)
  // An uncertain reply holds back only an answered row; one that has expired is settled
  // regardless.
  return isEnded || isDone || (status === 'answered' && execution !== 'unknown' && !uncertain)
}
