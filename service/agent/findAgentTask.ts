import type { ApiRequest } from '../api.ts'
import { findConversation } from '../data/agentConversations.ts'
import { agentTasks } from '../data/agentTasks.ts'
import type { Asker } from '../data/tokens.ts'

/** The task that a path names, for whoever asked it. */
export function findAgentTask({ world, asker, params }: ApiRequest<':id', Asker>) {
  const task = agentTasks(world).get(params.id)
  const conversation = task && findConversation(world, asker, task.conversation)
  return conversation && { task, conversation }
}
