import { agentTasks, type AgentTask } from './agentTasks.ts'
import type { World } from '../world.ts'

/** Something that happens while the assistant works. Its place in the order is its id. */
export type Beat = { at: number } & (
  | { kind: 'begin' | 'end' }
  | { kind: 'step'; step: number; isOver: boolean }
  | { kind: 'answer'; text: string }
)

/** How a task stands at some moment. */
export interface Progress {
  status: 'pending' | 'running' | 'success' | 'failed' | 'cancelled'
  steps: { startedAt: number; finishedAt?: number }[]
  answer: string
  finishedAt?: number
}

/** In milliseconds. */
const waiting = 300
const pace = 30
/** However long it is, an answer is written in some six seconds. */
const mostPieces = 200
const shortestPiece = 8

/** A task's row is replaced whenever it changes. */
const known = new WeakMap<AgentTask, Beat[]>()

/**
 * All that happens of a task, as far as it is settled. It follows from saved moments and the time, so
 * that a new start of the service changes neither what comes nor its ids.
 */
export function beatsOf(task: AgentTask): Beat[] {
  const beats = known.get(task) ?? stopped(task, allBeats(task))
  known.set(task, beats)
  return beats
}

function allBeats({ startedAt, work }: AgentTask): Beat[] {
  const begin: Beat = { kind: 'begin', at: startedAt + waiting }
  if (!work) return [begin]
  let at = Math.max(work.startedAt, begin.at)
  const steps = work.steps.flatMap(({ lasts }, step): Beat[] => {
    const start = at
    at += lasts
    return [
      { kind: 'step', at: start, step, isOver: false },
      { kind: 'step', at, step, isOver: true },
    ]
  })
  const answer = piecesOf(work.answer).map((text): Beat => ({
    kind: 'answer',
    at: (at += pace),
    text,
  }))
  return [begin, ...steps, ...answer, { kind: 'end', at: at + pace }]
}

function stopped({ stoppedAt }: AgentTask, beats: Beat[]): Beat[] {
  if (stoppedAt === undefined) return beats
  return [...beats.filter(({ at }) => at <= stoppedAt), { kind: 'end', at: stoppedAt }]
}

function piecesOf(answer: string) {
  const letters = [...answer]
  const length = Math.max(shortestPiece, Math.ceil(letters.length / mostPieces))
  return Array.from({ length: Math.ceil(letters.length / length) }, (_, index) =>
    letters.slice(index * length, (index + 1) * length).join(''),
  )
}

/** The time by which a task is to be seen. When the clock was set back, all is done. */
export function timeOf({ startedAt }: AgentTask) {
  const now = Date.now()
  return now < startedAt ? Infinity : now
}

export function progressAt(task: AgentTask, time = timeOf(task)): Progress {
  const progress: Progress = { status: 'pending', steps: [], answer: '' }
  for (const beat of beatsOf(task)) {
    if (beat.at > time) break
    if (beat.kind === 'begin') progress.status = 'running'
    if (beat.kind === 'answer') progress.answer += beat.text
    if (beat.kind === 'step') {
      const startedAt = progress.steps[beat.step]?.startedAt ?? beat.at
      progress.steps[beat.step] = { startedAt, ...(beat.isOver && { finishedAt: beat.at }) }
    }
    if (beat.kind !== 'end') continue
    progress.finishedAt = beat.at
    progress.status = task.work?.failure ? 'failed' : 'success'
    if (task.stoppedAt !== undefined) progress.status = 'cancelled'
  }
  return progress
}

export function hasEnded(task: AgentTask) {
  return progressAt(task).finishedAt !== undefined
}

/** What is over already can't be stopped any more, and needn't be. */
export function stopTask(world: World, task: AgentTask) {
  if (!hasEnded(task)) agentTasks(world).put({ ...task, stoppedAt: Date.now() })
}
