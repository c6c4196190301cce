import type { Text } from '../../src/texts.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'
import { exportedFile } from './exportedDocument.ts'
import { exportTasks, workOn, type ExportTask, type Outcome } from './exportTasks.ts'
import { ownRecord } from './shares.ts'

/** Where the file of a task lies in the storage, under its name. */
export function exportKey({ id }: ExportTask, fileName: string) {
  return `exports/${id}/${fileName.replace(/[/\\]/g, '_')}`
}

/** Whoever may not see the recording any more gets no file of it either. */
export async function writeExport(world: World, task: ExportTask): Promise<Outcome> {
  const record = ownRecord(world, task.account, task.record)
  if (!record || !('format' in task.target)) return { problem: refusals.notFound.message }
  const file = await exportedFile(world, record, task.content, task.target.format)
  return file ? { file } : { problem: nothingThere }
}

export async function exportAt(world: World, key: string) {
  const task = exportTasks(world).get(key.split('/')[1] ?? '')
  const isSeen = task && ownRecord(world, task.account, task.record)
  const outcome = isSeen && (await workOn(task, (one) => writeExport(world, one)).done)
  return outcome && 'file' in outcome ? outcome.file : undefined
}

export const nothingThere: Text = [
  '这段录音还没有可导出的内容',
  '這段錄音還沒有可匯出的內容',
  'There is nothing to export here yet',
  'エクスポートできる内容がまだありません',
]
