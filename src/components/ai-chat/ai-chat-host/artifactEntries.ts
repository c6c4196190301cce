/*
 * Gathers files from the conversation itself and from its messages into one list, without
 * recordings, charts or repeated ids.
 */
import { isChartResource } from '@/common/agent/agentFileTypes'
import type { AgentMessage } from '@/common/agent/agentRecords'
import { uniqueBy } from '@/common/agent/agentValues'
import type { MessageResource } from '@/store/agent/agentSession'
import type { AgentSessionState } from '@/store/agent/agentSessionState'

/** The files that a conversation has brought about, but for charts: its answers show those. */
export function listArtifacts(
  state: Pick<AgentSessionState, 'artifactItems' | 'messages'>,
): MessageResource[] {
  // These come first and so win over the same file in a message; the empty messageId says that
  // they belong to no single message.
  const ofConversation = state.artifactItems.map((resource) => ({ messageId: '', resource }))
  const all = [...ofConversation, ...state.messages.flatMap(filesOf)]
  // Collected by id from all copies, since only one of them may be marked as a chart.
  const charts = new Set(
    all.filter(({ resource }) => isChartResource(resource)).map(({ resource }) => resource.id),
  )
  const files = all.filter(({ resource: { id, kind } }) => kind !== 'audio' && !charts.has(id))
  return uniqueBy(files, ({ resource }) => resource.id, 'first')
}

/**
 * The resources of a user's message are what the user attached, so only what its process has
 * produced counts there.
 */
function filesOf({ id: messageId, role, resources, process }: AgentMessage): MessageResource[] {
  const files = role === 'assistant' ? resources : (process?.artifacts ?? [])
  return files.map((resource) => ({ messageId, resource }))
}
