import type { ApiRequest } from '../api.ts'
import { findConversation, type AgentConversation } from '../data/agentConversations.ts'
import { agentTasks, type AgentTask } from '../data/agentTasks.ts'
import type { Asker } from '../data/tokens.ts'

export interface Asked {
  conversation: AgentConversation
  task: AgentTask
}

/** The task that a path names, for whoever asked it. */
export function findAgentTask({
  world,
  asker,
  params,
}: ApiRequest<':id', Asker>): Asked | undefined {
  const task = agentTasks(world).get(params.id)
  const conversation = task && findConversation(world, asker, task.conversation)
  return conversation && { task, conversation }
}
