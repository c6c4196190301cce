import { PathGenerator } from '@/common/fileManager'
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { deleteFile, deleteFolder } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { readWithin } from '@/platform/saveFile'
import { shareFile } from '@/platform/shareSheet'
import { hideLoading } from '@/platform/surfaces/loading'
import { checkSharedFiles } from './useShareExtension'

const { log } = logFor('hooks/shareExportedFile', '[导出文件]')

/** Nothing else is written there. */
const exportFolder = PathGenerator.getConvertFilePath('')

/**
 * Lets the user send a local file to another app or save it. Callers need not wait; `onDone` hears
 * whether it failed, which closing the share sheet is not. Without it, the user is told here.
 */
export async function shareExportedFile(path: string, onDone = explain) {
  if (!path) {
    log('路径为空，跳过分享')
    onDone(true)
    return
  }
  // The same name may have been exported a while ago.
  clearTimeout(deletions.get(path))
  const end = await shareFile(path)
  if (path.startsWith(exportFolder)) deleteOnceRead(path)
  hideLoading()
  // The other app may have been this one.
  if (end === 'shared') checkSharedFiles()
  onDone(end === 'failed')
}

/** For a copy that was made to be shared. */
export async function shareCopy(path: string) {
  await shareExportedFile(path)
  deleteOnceRead(path)
}

const deletions = new Map<string, number>()

function deleteOnceRead(path: string) {
  clearTimeout(deletions.get(path))
  const timer = setTimeout(() => {
    deletions.delete(path)
    deleteFile(path)
  }, readWithin)
  deletions.set(path, timer)
}

/** At the start of the app: it may have ended before the other app had read them. */
export function dropExportedFiles() {
  deleteFolder(exportFolder)
}

function explain(failed: boolean) {
  if (failed) showAppToast({ title: translate('components.convert.shareFailed') })
}
