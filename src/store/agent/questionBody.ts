import type { AgentTaskBody, AudioReference, FileReference } from '@/common/agent/agentApi'
import type { AgentResource } from '@/common/agent/agentRecords'
import { resourceKey, toAudioPublicId, uniqueBy } from '@/common/agent/agentValues'
import { cutText } from '@/common/textLength'
import type { SessionCore } from './sessionCore'

/** In code units. */
export const longestQuestion = 4000
const longestTitle = 40

/** On a record's page every question is about that record above all. */
export function withOwnRecord(
  { context }: SessionCore,
  resources: readonly AgentResource[],
): AgentResource[] {
  if (context.kind !== 'audio') return uniqueBy(resources, resourceKey)
  const { audioPublicId: id, title } = context
  const others = resources.filter((resource) => resource.kind !== 'audio' || resource.id !== id)
  return uniqueBy([{ id, title, kind: 'audio', primary: true }, ...others], resourceKey)
}

/** What a conversation is called that begins with this question. */
export function titleOfQuestion(text: string, [first]: readonly AgentResource[]): string {
  return cutText(text || first?.title || first?.id || '', longestTitle)
}

/** Throws when a recording can't be named to the service. */
export function referencesTo(resources: readonly AgentResource[]): AgentTaskBody['resources'] {
  const recordings = resources.filter(({ kind }) => kind === 'audio')
  const primary = recordings.find((recording) => recording.primary) ?? recordings[0]
  return resources.map((resource): AudioReference | FileReference => {
    const { id, kind, title } = resource
    if (kind !== 'audio') return { resource_type: kind, resource_ref: id, title }
    const resource_public_ref = toAudioPublicId(id)
    if (!resource_public_ref) throw new Error('Missing audio public ID')
    const is_primary = resource === primary
    return { resource_type: 'audio', resource_public_ref, title, is_primary }
  })
}

/** What remains for the next question. */
export function withoutResources(
  resources: readonly AgentResource[],
  sent: readonly AgentResource[],
): AgentResource[] {
  const keys = new Set(sent.map(resourceKey))
  return resources.filter((resource) => !keys.has(resourceKey(resource)))
}
