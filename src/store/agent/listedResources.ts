import type { AgentResource } from '@/common/agent/agentRecords'
import { toAgentAudioResource, toAgentDocumentResource } from '@/common/agent/agentResources'
import { audioIdOfResource, firstText, readAgentPageItems } from '@/common/agent/agentValues'
import { coerceObject, trimmedString } from '@/common/json'
import type { ApiResponse } from '@/common/request'

/** A recording or file of a conversation, as the service lists it. */
export interface ListedResource {
  /** How messages refer to it. */
  ref: string
  resource: AgentResource
}

const others = ['video', 'card', 'note']

/** None when the list can't be read: each is then asked for by itself. */
export function readListedResources({ code, data }: ApiResponse): ListedResource[] {
  if (code !== 200) return []
  try {
    const entries = readAgentPageItems(data).map(coerceObject)
    return entries.filter((entry) => !others.includes(typeOf(entry))).map(readEntry)
  } catch {
    return []
  }
}

const typeOf = ({ type, resource_type }: Record<string, unknown>) =>
  firstText([type, resource_type])

function readEntry(entry: Record<string, unknown>): ListedResource {
  const ref = trimmedString(entry.ref)
  if (typeOf(entry) !== 'audio') {
    const base = { id: ref, kind: 'artifact' as const, title: '' }
    return { ref, resource: toAgentDocumentResource(entry, base) }
  }
  const id = audioIdOfResource(entry)
  return { ref: ref || id, resource: toAgentAudioResource(entry, { id, kind: 'audio', title: '' }) }
}
