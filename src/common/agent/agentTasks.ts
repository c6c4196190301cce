/*
 * Reads the service's account of a task into the chat's own records. readAgentTask checks the
 * answer and hands its data to parseAgentTask, which goes on to the plan and, through
 * parseAgentStep and parseCalls, to the steps and their tool calls. A task or step without a
 * readable id and status becomes null, and parseSteps leaves such steps out. Other fields get a
 * default or are dropped by withoutGaps. parseTaskInput stands apart: it recovers the question.
 */
import { coerceObject, coerceString, isJsonObject, oneOf, trimmedString } from '../json'
import type { ApiResponse } from '../request'
import { parseAgentCitations } from './agentCitations'
import type {
  AgentPlanItem,
  AgentStep,
  AgentStepBody,
  AgentStepStatus,
  AgentTask,
  AgentToolCall,
} from './agentRecords'
import { parseAgentArtifacts } from './agentResources'
import { parseAgentToolCall } from './agentToolCalls'
import { audioIdOfResource, firstText, nonNegativeNumber, withoutGaps } from './agentValues'

/**
 * A step can be skipped but not cancelled, a task the other way round. A step that says
 * 'cancelled' is therefore left out of its task.
 */
const readStepStatus = oneOf(
  ['pending', 'running', 'waiting_user', 'success', 'failed', 'skipped'],
  null,
)
const readTaskStatus = oneOf(
  ['pending', 'running', 'waiting_user', 'success', 'failed', 'cancelled'],
  null,
)
const readKind = oneOf(['skill', 'observation'], 'tool' as const)
const readBodyKind = oneOf(['pending', 'commentary', 'final'], null)
const readPlanStatus = oneOf(['completed', 'in_progress'], 'pending' as const)

/** Null without an id, or in a state that nobody knows. */
export function parseAgentStep(value: unknown): AgentStep | null {
  const source = coerceObject(value)
  const id = trimmedString(source.step_id)
  const status = readStepStatus(source.status)
  if (!id || !status) return null
  const calls = parseCalls(source.tool, id, status)
  // The capability is the name of the first call, else that of the skill. An unreadable body or
  // cost leaves no field behind.
  return withoutGaps({
    id,
    index: nonNegativeNumber(source.index) ?? 0,
    status,
    title: coerceString(source.purpose),
    error: coerceString(coerceObject(source.error).message),
    kind: readKind(source.kind),
    body: parseBody(source.body),
    startedAt: coerceString(source.started_at),
    finishedAt: coerceString(source.finished_at),
    capability: calls[0]?.name || coerceString(coerceObject(source.skill).name),
    costMs: nonNegativeNumber(source.cost_ms),
    calls,
  })
}

function parseBody(value: unknown): AgentStepBody | undefined {
  const { kind, text } = coerceObject(value)
  const known = readBodyKind(kind)
  return known ? { kind: known, text: coerceString(text) } : undefined
}

function parseCalls(tool: unknown, stepId: string, status: AgentStepStatus): AgentToolCall[] {
  const { calls } = coerceObject(tool)
  // The tool is either a record with a list of calls or itself the one call, which then falls back
  // on the step's id. In a list the place is added: the second call of step s1 becomes s1:1.
  if (!Array.isArray(calls)) return tool ? [parseAgentToolCall(tool, stepId, status)] : []
  return calls.map((call, at) => {
    const own = readStepStatus(coerceObject(call).status)
    return parseAgentToolCall(call, `${stepId}:${at}`, own ?? status)
  })
}

/** Null without an id, or in a state that nobody knows. */
export function parseAgentTask(value: unknown): AgentTask | null {
  const source = coerceObject(value)
  const id = trimmedString(source.task_id)
  const status = readTaskStatus(source.status)
  if (!id || !status) return null
  const error = coerceObject(source.error)
  const result = coerceObject(source.result_json)
  return withoutGaps({
    id,
    conversationId: coerceString(source.conversation_id),
    status,
    persistentInteractions: source.persistent_interactions === true,
    error: coerceString(error.message),
    errorCode: coerceString(error.code),
    createdAt: coerceString(source.created_at),
    finishedAt: coerceString(source.finished_at),
    totalTokens: nonNegativeNumber(source.total_tokens),
    autoAudioRef: autoAudioOf(source.resources),
    artifacts: parseAgentArtifacts(result.artifacts),
    citations: Array.isArray(result.citations)
      ? parseAgentCitations(result.citations, id)
      : undefined,
    plan: parsePlan(source.plan),
    steps: parseSteps(source.steps),
  })
}

/** The task that was asked for. Null for another one, and for what can't be read. */
export function readAgentTask({ code, data }: ApiResponse, taskId: string): AgentTask | null {
  try {
    const task = code === 200 ? parseAgentTask(data) : null
    // The empty list gives way to the task's own citations. This relies on withoutGaps: a
    // citations field left in as undefined would overwrite the list.
    return task?.id === taskId ? { citations: [], ...task } : null
  } catch {
    return null
  }
}

/**
 * The first entry whose role starts with 'auto' decides. If it names no recording, the answer is
 * "" and later entries aren't tried.
 */
function autoAudioOf(resources: unknown): string {
  if (!Array.isArray(resources)) return ''
  const isChosen = (entry: unknown) =>
    coerceString(coerceObject(entry).resource_role).startsWith('auto')
  return audioIdOfResource(resources.find(isChosen))
}

function parsePlan(value: unknown): AgentPlanItem[] | undefined {
  const { steps } = coerceObject(value)
  if (!Array.isArray(steps)) return undefined
  return steps.map(coerceObject).map(({ index, hint, status }, at) => ({
    index: nonNegativeNumber(index) ?? at,
    title: coerceString(hint),
    status: readPlanStatus(status),
  }))
}

function parseSteps(value: unknown): AgentStep[] | undefined {
  if (!Array.isArray(value)) return undefined
  // A step without a usable index counts as 0. The sort is stable, so equal indexes stay in the
  // order they came: 2, none, 1 becomes none, 1, 2.
  return value
    .map(parseAgentStep)
    .filter((step) => step !== null)
    .toSorted(byIndex)
}

export const byIndex = (one: AgentStep, other: AgentStep): number => one.index - other.index

/** The assistant has asked something, and goes on once the user has answered. */
export function isAskUserWaiting({ status, capability, calls }: AgentStep): boolean {
  if (status === 'waiting_user' && capability === 'ask_user') return true
  // The capability tells of the first call alone. A running step whose second call is a waiting
  // ask_user is found here.
  return calls.some((call) => call.name === 'ask_user' && call.status === 'waiting_user')
}

/** What was put in with a question, to ask the same again. Null when it can't be read. */
export function parseTaskInput(value: unknown) {
  const { input_text, resources } = coerceObject(value)
  if (!Array.isArray(resources)) return null
  // An entry without a relation_type counts as an input.
  const inputs = resources
    .filter(isJsonObject)
    .filter(({ relation_type }) => (relation_type ?? 'input') === 'input')
    .map(parseInputResource)
  const text = trimmedString(input_text)
  const known = inputs.filter((resource) => resource !== null)
  // One unreadable input makes the whole null, as the question would be another without it: with 2
  // of 3 known, the lengths differ. Either the text or the resources may be empty, but not both.
  return known.length === inputs.length && (text || known.length)
    ? { text, resources: known }
    : null
}

const readInputKind = oneOf(['audio', 'document', 'image', 'artifact', 'card', 'note'], null)

function parseInputResource(entry: Record<string, unknown>) {
  const kind = readInputKind(entry.resource_type)
  const named = [entry.resource_public_id, entry.public_id, entry.resource_ref]
  // A recording needs an id that starts with 'aud_'. Other kinds take the first of the three names
  // that isn't empty.
  const id = kind === 'audio' ? audioIdOfResource(entry) : firstText(named.map(trimmedString))
  if (!kind || !id) return null
  return { id, kind, title: coerceString(entry.title), primary: entry.is_primary === true }
}
