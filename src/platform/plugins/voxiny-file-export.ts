/*
 * Reads a file by its path and hands it to saveFile under the given name; a failure is logged and
 * becomes 'failed', so callers need no catch.
 */
import { asFailure } from '../failure'
import { readFile } from '../files/files'
import { logFor } from '../log'
import { saveFile } from '../saveFile'

const { warn } = logFor('platform/plugins/voxiny-file-export')

/** Saves a local file where the user finds it. */
export async function savePreviewFile(path: string, name: string): Promise<'saved' | 'failed'> {
  try {
    saveFile(await readFile(path), name)
    return 'saved'
  } catch (reason) {
    warn('the file was not saved:', asFailure(reason).errMsg)
    return 'failed'
  }
}
