import { isAgentTaskTerminal } from '@/common/agent/agentRecords'
import { sleep } from '@/platform/sleep'
import { findQuestion, type SessionCore } from './sessionCore'
import type { SessionMessages } from './sessionMessages'
import type { SessionProcesses } from './sessionProcesses'

/** In ms. */
const period = 5000

export type EarlierTasks = ReturnType<typeof createEarlierTasks>

/** Questions before the latest one whose tasks go on: after a reply, or on another phone. */
export function createEarlierTasks(
  core: SessionCore,
  { loadProcess }: SessionProcesses,
  { loadTaskMessages }: SessionMessages,
) {
  const { state } = core
  const followed = new Set<string>()
  core.whenReset(() => followed.clear())

  function isUnderWay(taskId: string): boolean {
    const process = findQuestion(state, taskId)?.process
    return process !== undefined && taskId !== state.task?.id && !isAgentTaskTerminal(process)
  }

  /** Reads the task until it has ended, and then its answer. */
  async function follow(taskId: string) {
    if (followed.has(taskId)) return loadProcess(taskId)
    const isHere = core.visit()
    followed.add(taskId)
    await loadProcess(taskId)
    while (isHere() && core.isActive() && isUnderWay(taskId)) {
      await sleep(period)
      if (isHere() && core.isActive()) await loadProcess(taskId)
    }
    if (!isHere()) return
    followed.delete(taskId)
    if (core.isActive()) await loadTaskMessages(taskId)
  }

  return {
    follow,
    followAll() {
      for (const { taskId } of state.messages) if (isUnderWay(taskId)) void follow(taskId)
    },
  }
}
