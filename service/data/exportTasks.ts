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
}

export type ExportOrder = Pick<ExportTask, 'account' | 'record' | 'content' | 'target'>

/** A file has its contents; what went to an app has none. */
export type Outcome = { problem: Text } | { file?: Buffer }

export const exportTasks = table<ExportTask>('exportTasks')

interface Work {
  begunAt: number
  outcome?: Outcome
  done: Promise<Outcome>
}

/** By the task. A service that started anew begins again when somebody asks for the outcome. */
const works = new Map<string, Work>()
const kept = 10 * 60 * 1000
const day = 24 * 60 * 60 * 1000

/** The same order once more, while the service still works on it, is no second one. */
export function orderExport(
  world: World,
  order: ExportOrder,
  run: (task: ExportTask) => Promise<Outcome>,
): ExportTask {
  const tasks = exportTasks(world)
  for (const { id, startedAt } of tasks.all()) {
    if (Math.abs(Date.now() - startedAt) > day) tasks.remove(id)
  }
  const isSame = (task: ExportTask) =>
    JSON.stringify({ ...task, ...order }) === JSON.stringify(task)
  const isUnderWay = (task: ExportTask) => ['pending', 'processing'].includes(taskStatusOf(task))
  const same = tasks.all().find((task) => isSame(task) && isUnderWay(task))
  if (same) return same

  const isFailure = troubleIn(world).kind === 'fail'
  const task = { id: `exp_${newNumber()}`, ...order, startedAt: Date.now(), isFailure }
  tasks.put(task)
  if (!isFailure) void workOn(task, run)
  return task
}

/** How far a task is, and what went wrong. */
export function exportStatus(
  task: ExportTask,
  run: (task: ExportTask) => Promise<Outcome>,
): { status: Status; problem?: Text } {
  const status = taskStatusOf(task)
  if (status === 'failed') return { status, problem: refusals.failed.message }
  if (status !== 'success') return { status }
  const { outcome } = workOn(task, run)
  if (!outcome) return { status: 'processing' }
  return 'problem' in outcome ? { status: 'failed', problem: outcome.problem } : { status }
}

/** The work on a task, which begins unless it has. */
export function workOn(task: ExportTask, run: (task: ExportTask) => Promise<Outcome>): Work {
  for (const [id, { begunAt }] of works) if (Date.now() - begunAt > kept) works.delete(id)
  const known = works.get(task.id)
  if (known) return known
  const done = run(task).catch((error): Outcome => {
    console.error(error)
    return { problem: refusals.failed.message }
  })
  const work: Work = { begunAt: Date.now(), done }
  works.set(task.id, work)
  void done.then((outcome) => (work.outcome = outcome))
  return work
}

onRecordEnd((world, ended) => exportTasks(world).removeWhere(({ record }) => ended.has(record)))

onAccountEnd((world, { id }) => {
  for (const task of exportTasks(world).all()) {
    if (task.account === id) exportTasks(world).remove(task.id)
  }
})
