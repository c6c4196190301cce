import { PathGenerator } from '@/common/fileManager'
import { fileExtension, safeFileName } from '@/common/paths'
import { shareExportedFile } from '@/hooks/shareExportedFile'
import { download } from '@/platform/http/download'

/**
 * Brings a finished file to the phone and offers it to other apps. Null when that is done, or when nobody
 * wants it any more; else why it failed, as far as there are words for it.
 */
export async function deliverExportFile(
  url: string,
  name: string,
  isWanted: () => boolean,
  signal?: AbortSignal,
): Promise<string | null> {
  const safeName = safeFileName(name, fileExtension(name) || 'txt', 'export')
  const result = await download({ url, path: PathGenerator.getConvertFilePath(safeName), signal })
  if (!isWanted()) return null
  if (!result.answered) return ''
  if (!result.path) return `HTTP ${result.statusCode}`
  void shareExportedFile(result.path)
  return null
}
