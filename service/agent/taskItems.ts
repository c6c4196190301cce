/*
 * Turns a stored task and its progress at one moment into the objects that the app reads.
 * `progressAt` gives the times of the steps and `worksOf` their contents, and the two are matched
 * by position. `taskItem` sends steps without the results of their calls; `stepItem` adds them
 * when it is called with `hasResults`.
 */
import type { AgentConversation } from '../data/agentConversations.ts'
import { progressAt, timeOf, type Progress } from '../data/agentProgress.ts'
import { worksOf, type AgentTask, type Step, type ToolCall, type Work } from '../data/agentTasks.ts'
import type { Visit } from '../hosts.ts'
import { citationItems } from './citations.ts'
import { confirmationItem, isOldForm } from './interactionItems.ts'
import { artifactItems, questionId, resourceItem, timeText } from './messageItems.ts'

/** A task as it stood at some moment, or stands now. */
export async function taskItem(
  visit: Visit,
  conversation: AgentConversation,
  task: AgentTask,
  time = timeOf(task),
) {
  const progress = progressAt(task, time)
  const works = worksOf(task)
  // The plan and the chosen recording come from the first work alone, while sources and steps are
  // gathered from all works.
  const [work] = works
  const { status, finishedAt, failure } = progress
  const chosen = work?.chosenRecord
  const confirmation = confirmationItem(task, progress)
  // A task that ended without an answer still gets its `result_json`.
  const hasBegun = progress.answer !== '' || finishedAt !== undefined
  return {
    task_id: task.id,
    conversation_id: conversation.id,
    message_id: questionId(task),
    status,
    input_text: task.question,
    resources: [
      ...task.resources.map((resource) => ({
        ...resourceItem(visit.world, resource),
        relation_type: 'input',
      })),
      ...(chosen
        ? [
            {
              resource_type: 'audio',
              relation_type: 'chosen',
              resource_role: 'auto',
              public_id: chosen,
            },
          ]
        : []),
    ],
    error: failure,
    ...(hasInteractions(task) && { persistent_interactions: true }),
    ...(confirmation && { confirmation }),
    created_at: timeText(task.startedAt),
    finished_at: finishedAt && timeText(finishedAt),
    ...(work?.plan && { plan: { steps: planItems(work, work.plan, progress) } }),
    steps: progress.steps.map((_, index) => stepItem(task, index, progress)),
    ...(hasBegun && {
      result_json: {
        citations: await citationItems(
          visit,
          conversation,
          works.flatMap(({ sources }) => sources),
        ),
        artifacts: artifactItems(visit.world, task, progress),
      },
    }),
  }
}

/** An app goes on asking for those, also when a task has ended. */
function hasInteractions({ interactions = [] }: AgentTask) {
  return interactions.some(({ ask }) => !isOldForm(ask))
}

/** Each part but the answer is done with a step. Thoughts do nothing. */
function planItems({ steps }: Work, plan: string[], progress: Progress) {
  const isDone = (step: number) => progress.steps[step]?.finishedAt !== undefined
  // Positions are those in the whole list, thoughts included, because `progress.steps` counts them
  // too; numbering after the filter would look up the wrong times.
  const done = steps.filter(({ kind }, step) => kind !== 'observation' && isDone(step)).length
  // With five parts and two steps done, parts 0 and 1 are completed, 2 is in progress and the rest
  // are pending. Success completes them all, also the answer, which no step stands for.
  const reached = progress.status === 'success' ? plan.length : done
  return plan.map((hint, index) => ({
    index,
    hint,
    status: index < reached ? 'completed' : index === reached ? 'in_progress' : 'pending',
  }))
}

/** Results are long: the app asks for them when somebody opens a step. */
export function stepItem(
  task: AgentTask,
  index: number,
  { steps, finishedAt: end, status: taskStatus }: Progress,
  hasResults = false,
) {
  const step = worksOf(task).flatMap((work) => work.steps)[index]
  const times = steps[index]
  // Undefined for an index beyond the steps, or for a step that has no times yet.
  if (!step || !times) return undefined
  const { kind, purpose, outcome = 'success' } = step
  const { startedAt, finishedAt } = times
  // The task ended in the middle of this step: it shows as skipped, takes the end of the task as
  // its own, and gets no `cost_ms`.
  const isBrokenOff = finishedAt === undefined && end !== undefined
  // Only the last step is one for which somebody has to reply.
  const underWay = taskStatus === 'waiting_user' ? taskStatus : 'running'
  const status = finishedAt !== undefined ? outcome : isBrokenOff ? 'skipped' : underWay
  const isOver = status !== underWay
  return {
    step_id: `${task.id}-${index + 1}`,
    task_id: task.id,
    index,
    kind: kind ?? 'tool',
    status,
    purpose: kind === 'observation' ? '' : purpose,
    ...(kind === 'observation' && { body: { kind: 'commentary', text: purpose } }),
    started_at: timeText(startedAt),
    finished_at: isOver ? timeText(finishedAt ?? end ?? startedAt) : '',
    ...(finishedAt !== undefined && { cost_ms: finishedAt - startedAt }),
    ...(step.calls && {
      tool: { calls: callItems(step, status, `${task.id}-${index + 1}`, hasResults) },
    }),
  }
}

function callItems({ calls = [] }: Step, stepStatus: string, stepId: string, hasResults: boolean) {
  return calls.map((call, index) => {
    const isOver = stepStatus === 'success' || stepStatus === 'failed'
    // In a step that succeeded or failed, the call's own error decides, so one call can fail
    // beside another that succeeded. While a step runs, waits or is skipped, its calls share its
    // status and carry neither error nor result.
    const status = isOver ? (call.error ? 'failed' : 'success') : stepStatus
    return {
      call: {
        id: `${stepId}-${index + 1}`,
        function: { name: call.name, arguments: JSON.stringify(call.arguments) },
      },
      purpose: call.purpose,
      status,
      ...(isOver && call.error && { error: { message: call.error } }),
      ...(isOver && hasResults && { result: resultText(call) }),
    }
  })
}

function resultText({ result = '' }: ToolCall) {
  // Strings go out as they are; JSON would put them in quotes and escape their line breaks.
  return typeof result === 'string' ? result : JSON.stringify(result)
}
