import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { deleteFile } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { readWithin } from '@/platform/saveFile'
import { shareFile } from '@/platform/shareSheet'
import { hideLoading } from '@/platform/surfaces/loading'
import { checkSharedFiles } from './useShareExtension'

const { log } = logFor('hooks/shareExportedFile', '[导出文件]')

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
  const end = await shareFile(path)
  hideLoading()
  // The other app may have been this one.
  if (end === 'shared') checkSharedFiles()
  onDone(end === 'failed')
}

/** For a copy that was made to be shared: it goes once the other app has read it. */
export async function shareCopy(path: string) {
  await shareExportedFile(path)
  setTimeout(() => deleteFile(path), readWithin)
}

function explain(failed: boolean) {
  if (failed) showAppToast({ title: translate('components.convert.shareFailed') })
}
