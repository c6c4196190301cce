import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { FileManager } from '../fileManager'

const { warn } = logFor('common/recordingFileCleanup', '[RecordingFileCleanup]')

/** A file that can't be deleted keeps no other from it. */
export async function deleteRecordingFiles(paths: readonly string[]) {
  for (const path of new Set(paths)) {
    if (!path || !FileManager.fileExistsSync(path)) continue
    await FileManager.deleteFile(path).catch((reason) => warn(path, asFailure(reason).errMsg))
  }
}
