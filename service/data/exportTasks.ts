import { inspect } from 'node:util'
import type { Text } from '../../src/texts.ts'
import { refusals } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import type { AppAccount } from './connectedApps.ts'
import type { ExportContent } from './exportContent.ts'
import type { ExportFormat } from './exportedDocument.ts'
import { taskStatusOf, type Status, type Task } from './progress.ts'
import { newNumber, onRecordEnd } from './records.ts'
import { troubleIn } from './troubles.ts'

/** Something that somebody takes out of the app: a file, or a document for a connected app. */
export interface ExportTask extends Task {
  /** "exp_" and a number. */
  id: string
  account: string
  record: string
  content: ExportContent
  target: { format: ExportFormat } | { app: AppAccount; place: string }
  /** How it ended; missing as long as the service works on it. */
  end?: 'done' | { problem: Text }
}

type ExportOrder = Pick<ExportTask, 'account' | 'record' | 'content' | 'target'>

/** A file has its contents; what went to an app has none. */
export type Outcome = { problem: Text } | { file?: Buffer }
type Run = (task: ExportTask) => Promise<Outcome>

export const exportTasks = table<ExportTask>('exportTasks')

/** By the task. After a new start, whoever asks for the outcome sets the service to work again. */
const works = new Map<string, { begunAt: number; outcome: Promise<Outcome> }>()
const kept = 10 * 60 * 1000
const day = 24 * 60 * 60 * 1000

/** The same order once more, while the service still works on it, is no second one. */
export function orderExport(world: World, order: ExportOrder, run: Run): ExportTask {
  const tasks = exportTasks(world)
  tasks.removeWhere(({ startedAt }) => Math.abs(Date.now() - startedAt) > day)
  const isSame = (task: ExportTask) =>
    JSON.stringify({ ...task, ...order }) === JSON.stringify(task)
  const isUnderWay = (task: ExportTask) => !['success', 'failed'].includes(statusOf(task).status)
  const same = tasks.all().find((task) => isSame(task) && isUnderWay(task))
  if (same) return same

  const isFailure = troubleIn(world).kind === 'fail'
  const task = { id: `exp_${newNumber()}`, ...order, startedAt: Date.now(), isFailure }
  tasks.put(task)
  if (!isFailure) void outcomeOf(world, task, run)
  return task
}

/** How far a task is, and what went wrong. */
export function exportStatus(world: World, task: ExportTask, run: Run) {
  const now = statusOf(task)
  if (now.status === 'processing' && !task.isFailure) void outcomeOf(world, task, run)
  return now
}

function statusOf(task: ExportTask): { status: Status; problem?: Text } {
  const status = taskStatusOf(task)
  if (status === 'failed') return { status, problem: refusals.failed.message }
  if (status !== 'success' || task.end === 'done') return { status }
  return task.end ? { status: 'failed', problem: task.end.problem } : { status: 'processing' }
}

/** What comes of a task. The service begins with it unless it has. */
export function outcomeOf(world: World, task: ExportTask, run: Run): Promise<Outcome> {
  for (const [id, { begunAt }] of works) if (Date.now() - begunAt > kept) works.delete(id)
  const known = works.get(task.id)
  if (known) return known.outcome
  const outcome = work(world, task, run)
  works.set(task.id, { begunAt: Date.now(), outcome })
  return outcome
}

async function work(world: World, task: ExportTask, run: Run): Promise<Outcome> {
  const outcome = await run(task).catch((error): Outcome => {
    world.tell(inspect(error))
    return { problem: refusals.failed.message }
  })
  const isWanted = exportTasks(world).get(task.id)
  const end = 'problem' in outcome ? { problem: outcome.problem } : 'done'
  if (isWanted) exportTasks(world).put({ ...task, end })
  return outcome
}

onRecordEnd((world, ended) => exportTasks(world).removeWhere(({ record }) => ended.has(record)))

onAccountEnd((world, { id }) => exportTasks(world).removeWhere(({ account }) => account === id))
