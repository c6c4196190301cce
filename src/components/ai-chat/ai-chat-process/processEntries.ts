import type { AgentInteraction } from '@/common/agent/agentInteractions'
import type { AgentStep } from '@/common/agent/agentRecords'
import { byIndex } from '@/common/agent/agentTasks'
import { idOf, uniqueBy } from '@/common/agent/agentValues'
import { byCreation } from '@/common/agent/interactionRules'
import { parseTime } from '@/common/time'

/** What stands below each other on the way to an answer. */
type ProcessEntry = StepsEntry | InteractionEntry

type StepsEntry =
  /** What the assistant tells of its work. */
  | { kind: 'thought'; id: string; steps: readonly AgentStep[]; text: string }
  /** Steps in a row, that count as one. */
  | { kind: 'tools'; id: string; steps: readonly AgentStep[] }

interface InteractionEntry {
  kind: 'interaction'
  id: string
  row: AgentInteraction
}

export function buildProcessEntries(
  steps: readonly AgentStep[],
  interactions: readonly AgentInteraction[] = [],
): ProcessEntry[] {
  const entries = groupSteps(steps, interactions)
  const placed = interactions
    .toSorted(byCreation)
    .map((row) => ({ place: placeOf(row, entries), row }))
  const asked = (place: number): InteractionEntry[] =>
    placed
      .filter((one) => one.place === place)
      .map(({ row }) => ({ kind: 'interaction', id: `interaction:${row.id}`, row }))
  return [...entries.flatMap((entry, at) => [...asked(at), entry]), ...asked(entries.length)]
}

function groupSteps(steps: readonly AgentStep[], interactions: readonly AgentInteraction[]) {
  const entries: StepsEntry[] = []
  const isAlone = (step: AgentStep) =>
    needsUser(step) || interactions.some((row) => belongsTo(row, step))

  for (const step of uniqueBy(steps, idOf).toSorted(byPlace)) {
    const { id, kind, body } = step
    const last = entries.at(-1)
    if (kind === 'observation') {
      const text = body?.kind === 'commentary' ? body.text : ''
      if (text.trim()) entries.push({ kind: 'thought', id, steps: [step], text })
    } else if (last?.kind === 'tools' && ![step, ...last.steps].some(isAlone)) {
      entries[entries.length - 1] = { ...last, steps: [...last.steps, step] }
    } else entries.push({ kind: 'tools', id, steps: [step] })
  }
  return entries
}

/** Steps that began together keep their places, whichever of them the service has told of last. */
const byPlace = (one: AgentStep, other: AgentStep) =>
  byIndex(one, other) || one.id.localeCompare(other.id)

const tellingTools = ['ask_user', 'folder_plan', 'recording_rename']
const changingRequest = /"method"\s*:\s*"(?:POST|PUT|PATCH|DELETE)"/i

/** The user is asked, or something of theirs changes: such a step is seen by itself. */
const needsUser = ({ status, calls }: AgentStep) =>
  status === 'waiting_user' ||
  calls.some(
    (call) =>
      call.status === 'waiting_user' ||
      tellingTools.includes(call.name) ||
      (call.name === 'api_call' && changingRequest.test(call.argumentsText)),
  )

const belongsTo = ({ stepId, toolCallId }: AgentInteraction, { id, calls }: AgentStep) =>
  stepId === id || calls.some((call) => call.id === toolCallId)

/** Before which entry: after that of its step, else where it came up. */
function placeOf(row: AgentInteraction, entries: readonly StepsEntry[]): number {
  const own = entries.findIndex(({ steps }) => steps.some((step) => belongsTo(row, step)))
  if (own >= 0) return own + 1
  const createdAt = parseTime(row.createdAt) ?? Infinity
  const later = entries.findIndex(({ steps }) =>
    steps.some((step) => (parseTime(step.startedAt || step.finishedAt) ?? 0) > createdAt),
  )
  return later < 0 ? entries.length : later
}
