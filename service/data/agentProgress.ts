import type { World } from '../world.ts'
import { agentTasks, worksOf, type AgentTask, type Work } from './agentTasks.ts'

/** Something that happens while the assistant works. Its place in the order is its id. */
export type Beat = { at: number } & (
  | { kind: 'begin' | 'wait' }
  | { kind: 'end'; status: 'success' | 'failed' | 'cancelled'; failure?: Work['failure'] }
  | { kind: 'step'; step: number; isOver: boolean }
  | { kind: 'answer'; text: string }
)

/** How a task stands at some moment. */
export interface Progress {
  status: 'pending' | 'running' | 'waiting_user' | 'success' | 'failed' | 'cancelled'
  steps: { startedAt: number; finishedAt?: number }[]
  answer: string
  finishedAt?: number
  failure?: Work['failure']
}

/** In milliseconds. */
const waiting = 300
const pace = 30
/** However long it is, an answer is written in some six seconds. */
const mostPieces = 200
const shortestPiece = 8

/** When the assistant does each part of its work, as soon as it is settled. */
function timetableOf(task: AgentTask) {
  let free = task.startedAt + waiting
  return worksOf(task).map((work) => {
    // A clock that was set back meanwhile changes nothing in the order.
    const start = Math.max(work.startedAt, free)
    const asked = work.waits ? work.steps.slice(0, -1) : work.steps
    const answer = asked.reduce((time, { lasts }) => time + lasts, start)
    const { length } = work.answer
    const pieceLength = Math.max(shortestPiece, Math.ceil(length / mostPieces))
    const pieces = Math.ceil(length / pieceLength)
    free = work.waits ? answer : answer + (pieces + 1) * pace
    return { work, start, answer, pieceLength, pieces, end: free }
  })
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
  const beats: Beat[] = [{ kind: 'begin', at: task.startedAt + waiting }]
  let step = 0
  let asking: number | undefined
  for (const { work, start, answer, pieceLength, pieces, end } of timetableOf(task)) {
    let at = start
    if (work !== task.work) {
      if (asking !== undefined) beats.push({ kind: 'step', at, step: asking, isOver: true })
      beats.push({ kind: 'begin', at })
      asking = undefined
    }
    for (const [place, { lasts }] of work.steps.entries()) {
      beats.push({ kind: 'step', at, step, isOver: false })
      if (work.waits && place === work.steps.length - 1) asking = step
      else beats.push({ kind: 'step', at: (at += lasts), step, isOver: true })
      step++
    }
    const cut = (piece: number) => letterAt(work.answer, piece * pieceLength)
    for (let piece = 0; piece < pieces; piece++) {
      const text = work.answer.slice(cut(piece), cut(piece + 1))
      beats.push({ kind: 'answer', at: answer + (piece + 1) * pace, text })
    }
    const { failure } = work
    if (work.waits) beats.push({ kind: 'wait', at: end })
    else beats.push({ kind: 'end', at: end, status: failure ? 'failed' : 'success', failure })
  }
  return beats
}

/** Some letters take two places: nothing may come between them. */
function letterAt(text: string, place: number) {
  return /[\uDC00-\uDFFF]/.test(text[place] ?? '') ? place + 1 : place
}

function stopped({ stoppedAt }: AgentTask, beats: Beat[]): Beat[] {
  if (stoppedAt === undefined) return beats
  return [
    ...beats.filter(({ at }) => at <= stoppedAt),
    { kind: 'end', at: stoppedAt, status: 'cancelled' },
  ]
}

/** The time by which a task is to be seen. When the clock was set back, all is done. */
export function timeOf({ startedAt }: AgentTask) {
  const now = Date.now()
  return now < startedAt ? Infinity : now
}

export function progressAt(task: AgentTask, time = timeOf(task)): Progress {
  let progress: Progress = { status: 'pending', steps: [], answer: '' }
  for (const beat of beatsOf(task)) {
    if (beat.at > time) break
    // After a reply, also what had failed goes on.
    if (beat.kind === 'begin') {
      progress = { status: 'running', steps: progress.steps, answer: progress.answer }
    }
    if (beat.kind === 'wait') progress.status = 'waiting_user'
    if (beat.kind === 'answer') progress.answer += beat.text
    if (beat.kind === 'step') {
      const startedAt = progress.steps[beat.step]?.startedAt ?? beat.at
      progress.steps[beat.step] = { startedAt, ...(beat.isOver && { finishedAt: beat.at }) }
    }
    if (beat.kind !== 'end') continue
    progress.finishedAt = beat.at
    progress.status = beat.status
    progress.failure = beat.failure
  }
  return progress
}

/** Nothing more comes of it, unless somebody replies to what has failed. */
export function isSettled(task: AgentTask) {
  const last = worksOf(task).at(-1)
  return task.stoppedAt !== undefined || (last !== undefined && !last.waits)
}

function hasEnded(task: AgentTask) {
  const end = task.stoppedAt ?? timetableOf(task).at(-1)?.end
  return isSettled(task) && end !== undefined && end <= timeOf(task)
}

/** It is kept as a message once all is over, as far as it came. */
export function isAnswered(task: AgentTask) {
  if (!hasEnded(task)) return false
  if (task.stoppedAt !== undefined) return progressAt(task).answer !== ''
  return worksOf(task).some(({ answer }) => answer !== '')
}

/** What is over already can't be stopped any more, and needn't be. */
export function stopTask(world: World, task: AgentTask) {
  if (!hasEnded(task)) agentTasks(world).put({ ...task, stoppedAt: Date.now() })
}
