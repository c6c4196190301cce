import type { World } from '../world.ts'
import { agentTasks, type AgentTask } from './agentTasks.ts'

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

/** Settled as soon as the service has found what to answer. */
function scheduleOf({ startedAt, work }: AgentTask) {
  if (!work) return undefined
  const start = Math.max(work.startedAt, startedAt + waiting)
  const answer = work.steps.reduce((time, { lasts }) => time + lasts, start)
  const { length } = work.answer
  const pieceLength = Math.max(shortestPiece, Math.ceil(length / mostPieces))
  const pieces = Math.ceil(length / pieceLength)
  return { start, answer, pieceLength, pieces, end: answer + (pieces + 1) * pace }
}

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

function allBeats(task: AgentTask): Beat[] {
  const { startedAt, work } = task
  const schedule = scheduleOf(task)
  const begin: Beat = { kind: 'begin', at: startedAt + waiting }
  if (!work || !schedule) return [begin]
  let at = schedule.start
  const steps = work.steps.flatMap(({ lasts }, step): Beat[] => [
    { kind: 'step', at, step, isOver: false },
    { kind: 'step', at: (at += lasts), step, isOver: true },
  ])
  const cut = (piece: number) => letterAt(work.answer, piece * schedule.pieceLength)
  const pieces = Array.from({ length: schedule.pieces }, (_, piece): Beat => {
    const text = work.answer.slice(cut(piece), cut(piece + 1))
    return { kind: 'answer', at: schedule.answer + (piece + 1) * pace, text }
  })
  return [begin, ...steps, ...pieces, { kind: 'end', at: schedule.end }]
}

/** Some letters take two places: nothing may come between them. */
function letterAt(text: string, place: number) {
  return /[\uDC00-\uDFFF]/.test(text[place] ?? '') ? place + 1 : place
}

function stopped({ stoppedAt }: AgentTask, beats: Beat[]): Beat[] {
  if (stoppedAt === undefined) return beats
  return [...beats.filter(({ at }) => at <= stoppedAt), { kind: 'end', at: stoppedAt }]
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
  const end = task.stoppedAt ?? scheduleOf(task)?.end
  return end !== undefined && end <= timeOf(task)
}

/** It is kept as a message once all is over, as far as it came. */
export function isAnswered(task: AgentTask) {
  if (!hasEnded(task)) return false
  return (task.stoppedAt === undefined ? task.work?.answer : progressAt(task).answer) !== ''
}

/** What is over already can't be stopped any more, and needn't be. */
export function stopTask(world: World, task: AgentTask) {
  if (!hasEnded(task)) agentTasks(world).put({ ...task, stoppedAt: Date.now() })
}
