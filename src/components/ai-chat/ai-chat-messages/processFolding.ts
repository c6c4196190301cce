import { reactive } from 'vue'
import { isAgentTaskTerminal, type AgentTask } from '@/common/agent/agentRecords'

/**
 * Whether it shows how an answer comes about: while it does, unless the user wants it otherwise. Their
 * wish holds until the task has ended.
 */
export function createProcessFolding() {
  const wishes = reactive(new Map<string, { isOver: boolean; isOpen: boolean }>())

  function isOpen(key: string, task: AgentTask): boolean {
    const isOver = isAgentTaskTerminal(task)
    const wish = wishes.get(key)
    return wish?.isOver === isOver ? wish.isOpen : !isOver
  }

  return {
    isOpen,
    toggle(key: string, task: AgentTask) {
      wishes.set(key, { isOver: isAgentTaskTerminal(task), isOpen: !isOpen(key, task) })
    },
  }
}

export type ProcessFolding = ReturnType<typeof createProcessFolding>
