import { FileManager } from '@/common/fileManager'
import { translate } from '@/common/i18n'
import { safeFileName } from '@/common/paths'
import { showAppToast } from '@/common/toast'
import { shareExportedFile } from '@/hooks/shareExportedFile'

/** Keeps a file that a web page made, as Base64 or a data URL, and offers it to other apps. */
export async function shareMadeFile(path: string, data: string) {
  const contents = data.slice(data.indexOf(',') + 1)
  try {
    await FileManager.writeText(path, contents, 'base64')
  } catch {
    showAppToast({ title: translate('export.writeTempFileFailed') })
    return
  }
  void shareExportedFile(path)
}

/** A title as the first part of a file's name. */
export function titleForFile(title: string, fallback: string): string {
  return safeFileName(title.replaceAll('%', '_'), '', fallback)
}
