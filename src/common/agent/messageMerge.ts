import { isChartResource } from './agentFileTypes'
import type { AgentMessage, AgentResource } from './agentRecords'
import { idOf, isSameValue, uniqueBy } from './agentValues'

/**
 * The messages as the service has them by now. Those that are known stay the same objects, and a list
 * that holds the same messages stays the same list: what is on screen is not drawn again.
 */
export function reconcileMessages(
  current: AgentMessage[],
  wanted: readonly AgentMessage[],
): AgentMessage[] {
  const byId = new Map(current.map((message) => [message.id, message]))
  const questions = current.filter(({ role, taskId }) => role === 'user' && taskId)
  const byTask = new Map(questions.map((message) => [message.taskId, message]))
  const messages = uniqueBy(wanted, idOf).map((message) => {
    const known = byId.get(message.id) ?? (message.role === 'user' && byTask.get(message.taskId))
    if (known && known !== message) mergeMessage(known, message)
    return known || message
  })
  const isSame =
    messages.length === current.length && messages.every((message, at) => message === current[at])
  return isSame ? current : messages
}

export function mergeMessage(target: AgentMessage, source: AgentMessage) {
  const { id, taskId, role, messageType, content, createdAt } = source
  const feedback = target.feedbackPending ? target.feedback : source.feedback
  assignChanged(target, { id, taskId, role, messageType, content, createdAt, feedback })
  // What the user has attached is on the phone, where the service's copy is not needed.
  const keepsOwn = target.role === 'user' && target.resources.length > 0
  const resources = source.resources.map((resource) => mergeResource(target.resources, resource))
  assignChanged(target, { questions: source.questions, ...(!keepsOwn && { resources }) })
}

function assignChanged<Target extends object>(target: Target, changes: Partial<Target>) {
  for (const key in changes) {
    const value = changes[key]
    if (value !== undefined && !isSameValue(target[key], value)) target[key] = value
  }
}

const fileKinds = ['image', 'document', 'artifact']

/** What was found out about a file since the message came is kept. */
function mergeResource(known: readonly AgentResource[], source: AgentResource): AgentResource {
  const isFile = fileKinds.includes(source.kind)
  const target = known.find(
    ({ id, kind }) =>
      id === source.id && (kind === source.kind || (isFile && fileKinds.includes(kind))),
  )
  if (!target) return source
  const isSameVersion =
    source.fileVersion === undefined || source.fileVersion === target.fileVersion
  const isKnownChart = isChartResource(target) && !isChartResource(source) && isSameVersion
  const { artifactType, contentType } = isKnownChart ? target : { ...target, ...source }
  return {
    ...target,
    ...source,
    artifactType,
    contentType,
    kind: target.kind === 'image' && source.kind === 'document' ? 'image' : source.kind,
    title: source.title || target.title,
    previewUrl: source.previewUrl || target.previewUrl,
  }
}
