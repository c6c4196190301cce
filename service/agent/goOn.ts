import type { Ask, Interaction } from '../data/agentInteractions.ts'
import { worksOf, type AgentTask, type Work } from '../data/agentTasks.ts'
import { newNumber } from '../data/records.ts'

/** What the assistant does next, and what it asks at the end of that. */
export type Answer = Omit<Work, 'startedAt' | 'waits'> & { asks?: Ask[] }

/** What it does when it has only something to say. */
export function saying(answer: string): Answer {
  return { steps: [], answer, sources: [], questions: [] }
}

/** The task with more work to do. All that was asked is saved with it at once. */
export function goOn(
  task: AgentTask,
  { asks = [], ...work }: Answer,
  startedAt = Date.now(),
): AgentTask {
  const step = worksOf(task).reduce((count, { steps }) => count + steps.length, work.steps.length)
  const next: Work = { ...work, startedAt }
  if (asks.length > 0) {
    const calls = asks.map((ask) => ({ name: 'ask_user', purpose: ask.title, arguments: {} }))
    next.steps = [...work.steps, { purpose: '', calls, lasts: 0 }]
    next.waits = true
  }
  const interactions = asks.map((ask, call): Interaction => {
    const createdAt = startedAt + call
    return { id: `int_${newNumber()}`, step, call, createdAt, status: 'pending', ask, replies: [] }
  })
  return {
    ...task,
    ...(task.work ? { later: [...(task.later ?? []), next] } : { work: next }),
    interactions: [...(task.interactions ?? []), ...interactions],
  }
}
