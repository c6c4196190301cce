import { setTimeout as pause } from 'node:timers/promises'
import { inspect } from 'node:util'
import { textIn } from '../../src/texts.ts'
import { agentConversations, type AgentConversation } from '../data/agentConversations.ts'
import { beatsOf, isSettled, progressAt, timeOf, type Beat } from '../data/agentProgress.ts'
import { agentTasks, type AgentTask } from '../data/agentTasks.ts'
import { troubleIn } from '../data/troubles.ts'
import type { ServerEvent } from '../eventStream.ts'
import type { Visit } from '../hosts.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'
import { goOn } from './goOn.ts'
import { performanceFor } from './performance.ts'
import { withChangesNoticed } from './reply.ts'
import { stepItem, taskItem } from './taskItems.ts'

/** Those that the service is looking for, by the id of their task. */
const works = new Map<string, Promise<void>>()

/** After a new start, whoever asks for a task sets the service to work again. */
export function workOn(world: World, task: AgentTask): Promise<void> {
  if (task.work || task.stoppedAt !== undefined) return Promise.resolve()
  const known = works.get(task.id)
  if (known) return known
  const work = settle(world, task).finally(() => works.delete(task.id))
  works.set(task.id, work)
  return work
}

async function settle(world: World, task: AgentTask) {
  const conversation = agentConversations(world).get(task.conversation)
  if (!conversation) return
  const answer = await performanceFor(world, conversation, task).catch((error) => {
    world.tell(inspect(error))
    return { steps: [], answer: '', sources: [], questions: [], failure: failureOf(task) }
  })
  const now = agentTasks(world).get(task.id)
  if (!now || now.stoppedAt !== undefined) return
  const failure = troubleIn(world).kind === 'fail' ? { failure: failureOf(task) } : {}
  agentTasks(world).put(goOn(now, { ...answer, ...failure }))
}

function failureOf({ locale }: AgentTask) {
  return { code: 'internal_error', message: textIn(locale, refusals.failed.message) }
}

/** How often it looks whether somebody has stopped the task or replied, in milliseconds. */
const look = 200
/** The same for whether the recording has changed about which the assistant asks. */
const longLook = 2000

/** What happens of a task, from behind the event with that number, until it ends. */
export async function* follow(
  visit: Visit,
  conversation: AgentConversation,
  id: string,
  after: number,
): AsyncGenerator<ServerEvent> {
  const { world } = visit
  let next = after
  let looked = 0
  for (;;) {
    const task = agentTasks(world).get(id)
    if (!task) return
    void workOn(world, task)
    const beats = beatsOf(task)
    const beat = beats[next]
    if (!beat && isSettled(task)) return
    const wait = beat ? beat.at - timeOf(task) : look
    if (beat && wait <= 0) {
      next++
      yield { id: String(next), ...(await eventOf(visit, conversation, task, beat)) }
      continue
    }
    await pause(Math.min(wait, look))
    if (beat || Math.abs(Date.now() - looked) < longLook) continue
    looked = Date.now()
    await withChangesNoticed(world, { conversation, task })
  }
}

async function eventOf(
  visit: Visit,
  conversation: AgentConversation,
  task: AgentTask,
  beat: Beat,
): Promise<ServerEvent> {
  if (beat.kind === 'answer') return { event: 'answer', data: beat.text }
  if (beat.kind !== 'step') {
    return { event: 'task', data: await taskItem(visit, conversation, task, beat.at) }
  }
  return { event: 'step', data: stepItem(task, beat.step, progressAt(task, beat.at)) ?? {} }
}
