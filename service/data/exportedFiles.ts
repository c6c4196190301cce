import type { Text } from '../../src/texts.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'
import { endingOf, exportedFile, type ExportFormat } from './exportedDocument.ts'
import { exportTasks, outcomeOf, type ExportTask, type Outcome } from './exportTasks.ts'
import { ownRecord } from './shares.ts'

/** Where the file of a task lies in the storage. */
export function exportKey(id: string, format: ExportFormat) {
  return `exports/${id}.${endingOf(format)}`
}

/** Whoever may not see the recording any more gets no file of it either. */
export async function writeExport(world: World, task: ExportTask): Promise<Outcome> {
  const record = ownRecord(world, task.account, task.record)
  if (!record || !('format' in task.target)) return { problem: refusals.notFound.message }
  const file = await exportedFile(world, record, task.content, task.target.format)
  return file ? { file } : { problem: nothingThere }
}

export async function exportAt(world: World, key: string) {
  const task = exportTasks(world).get(/^exports\/(\w+)\./.exec(key)?.[1] ?? '')
  const isSeen = task && ownRecord(world, task.account, task.record)
  const outcome = isSeen && (await outcomeOf(world, task, (one) => writeExport(world, one)))
  return outcome && 'file' in outcome ? outcome.file : undefined
}

export const nothingThere: Text = [
  '这段录音还没有可导出的内容',
  '這段錄音還沒有可匯出的內容',
  'There is nothing to export here yet',
  'エクスポートできる内容がまだありません',
]
