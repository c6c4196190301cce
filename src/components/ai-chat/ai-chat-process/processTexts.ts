import type { AgentStep, AgentStepStatus, AgentTask } from '@/common/agent/agentRecords'
import type { AgentTexts } from '@/common/agent/agentTexts'
import { parseTime } from '@/common/time'
import { fillIn } from '@/texts'
import { buildStepTitle, toolGlyphName } from './stepTitles'

/** What counts most comes first: of a running task, what it does; of one that is over, what went wrong. */
const weights: Record<'live' | 'over', readonly AgentStepStatus[]> = {
  live: ['waiting_user', 'running', 'pending', 'failed', 'skipped'],
  over: ['failed', 'running', 'pending', 'waiting_user', 'skipped'],
}

/** Of steps that are shown as one. Where something came of them, their failures don't count. */
export function processGroupStatus(steps: readonly AgentStep[], isLive: boolean): AgentStepStatus {
  const found = steps.flatMap(({ calls, status }) =>
    calls.length ? calls.map((call) => call.status) : [status],
  )
  const isMissed = (status: AgentStepStatus) => status === 'failed' || status === 'skipped'
  const counted = found.includes('success') ? found.filter((status) => !isMissed(status)) : found
  const order = weights[isLive ? 'live' : 'over']
  return order.find((status) => counted.includes(status)) ?? 'success'
}

const statusTexts = {
  failed: 'processStatusFailed',
  pending: 'processStatusPending',
  running: 'processStatusRunning',
  waiting_user: 'processStatusWaiting',
  skipped: 'processStatusSkipped',
} as const

/** Nothing happens any more once the task is over. */
const endedTexts = {
  ...statusTexts,
  pending: 'processStatusSkipped',
  running: 'processInterrupted',
  waiting_user: 'processStatusSkipped',
} as const

export function processGroupTitle(
  steps: readonly AgentStep[],
  isLive: boolean,
  copy: AgentTexts,
): string {
  const count = steps.reduce((sum, { calls }) => sum + Math.max(1, calls.length), 0)
  const [first] = steps
  const action =
    count > 1 || !first
      ? fillIn(copy.processGroupSteps, { count })
      : buildStepTitle(first, copy, first.calls[0], toolGlyphName(steps) !== '')
  const status = processGroupStatus(steps, isLive)
  if (status === 'success') return action
  return fillIn(copy[(isLive ? statusTexts : endedTexts)[status]], { action })
}

/** "42s" or "2m5s"; "" when nobody can tell. */
export function elapsedText(task: AgentTask, now: number) {
  const { status, createdAt, sentAt, finishedAt = '' } = task
  const isUnderWay = status === 'pending' || status === 'running'
  const finish = parseTime(finishedAt)
  // The service's clock is not that of the phone.
  const start = (finish === null && sentAt) || parseTime(createdAt)
  const end = finish ?? (isUnderWay ? now : null)
  if (start === null || end === null) return ''
  const seconds = Math.round(Math.max(0, end - start) / 1000)
  return seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m${seconds % 60}s`
}

/** The call that runs now, or what comes after it; "" while something else tells that it goes on. */
export function currentActionText(
  steps: readonly AgentStep[],
  copy: AgentTexts,
  hasAnswer: boolean,
): string {
  for (const step of steps.toReversed()) {
    if (step.kind === 'observation') continue
    const call = step.calls.findLast(({ status }) => status === 'running')
    if (!call && (step.calls.length || step.status !== 'running')) continue
    return fillIn(copy.processStatusRunning, { action: buildStepTitle(step, copy, call) })
  }
  const last = steps.at(-1)
  const isTelling =
    last?.kind === 'observation' &&
    last.status === 'running' &&
    last.body?.kind === 'commentary' &&
    last.body.text.trim() !== ''
  return hasAnswer || isTelling ? '' : copy.processContinuing
}

export function failureText({ errorCode = '' }: AgentTask, copy: AgentTexts): string {
  if (errorCode === 'unsupported_intent') return copy.processUnsupported
  if (errorCode === 'missing_resource') return copy.processMissingResource
  return errorCode ? `${copy.processFailure}（${errorCode}）` : copy.processFailure
}

/** "999", "1.5k", "12k" */
export function formatTokenCount(count: number): string {
  return count < 1000 ? String(count) : `${(count / 1000).toFixed(count < 10_000 ? 1 : 0)}k`
}
