import { showAppWith } from './appLife'
import { reportRefusedWrite } from './diskSpace'
import { asFailure } from './failure'
import { adoptFile, fileExists } from './files/files'
import { inTurn } from './files/inTurn'
import { logFor } from './log'
import { readStorage, removeStorage, writeStorage } from './storage'
import { temporaryPath } from './temporaryFiles'

// Other apps share files by posting a form to this one. The service worker takes it and leaves the
// files in a folder, where they outlive whatever happens until the app has made records of them.

const { warn } = logFor('platform/sharedFiles')

/** Both are known to the service worker. */
const inboxName = 'shared'
const arrivals = new BroadcastChannel('voxiny-shared')
const failureMark = '#share-failed'

const listKey = 'shared_files'

/** Runs before the app loads, which asks for the files as soon as it shows. */
export async function receiveSharedFiles(): Promise<void> {
  if (location.hash === failureMark) {
    history.replaceState(history.state, '', location.pathname)
    reportRefusedWrite(new DOMException('a shared file was not kept', 'QuotaExceededError'))
  }
  // One share may come while another is still taken in.
  await inTurn(inboxName, emptyInbox).catch(waitForNextStart)
}

async function emptyInbox() {
  const root = await navigator.storage.getDirectory()
  const inbox = await root.getDirectoryHandle(inboxName, { create: true })
  for (const [name, file] of await filesOf(inbox)) {
    await takeFile(inbox, name, file).catch(waitForNextStart)
  }
}

function waitForNextStart(reason: unknown) {
  warn('shared files wait for the next start:', asFailure(reason).errMsg)
}

/** What the browser has of a file that isn't whole lies beside it, under this ending. */
const unfinished = '.crswap'

async function takeFile(
  inbox: FileSystemDirectoryHandle,
  name: string,
  file: FileSystemFileHandle,
) {
  const { size } = await file.getFile()
  if (size === 0 || name.endsWith(unfinished)) {
    // The service worker has ended before it was written. While it still writes, this is refused.
    await inbox.removeEntry(name)
    return
  }
  const others = sharedFiles().filter(({ arrivedAs }) => arrivedAs !== name)
  const known = rememberedFiles().find(({ arrivedAs }) => arrivedAs === name)
  const path = known?.path ?? temporaryPath(name.replace(/^\S+ /, ''))
  const [share = ''] = name.split('-')
  // Remembered first: what nobody remembers is cleared away.
  writeStorage(listKey, [...others, { path, share, arrivedAs: name }])
  await adoptFile(path, file)
}

/** While the app records, a share must not load its page anew: it hears of the files where it is. */
export function hearOfSharedFiles() {
  arrivals.addEventListener('message', async () => {
    await receiveSharedFiles()
    showAppWith('')
  })
}

/** In the order in which they were shared. */
async function filesOf(inbox: FileSystemDirectoryHandle) {
  const files: [name: string, file: FileSystemFileHandle][] = []
  for await (const [name, file] of inbox) {
    if (file instanceof FileSystemFileHandle) files.push([name, file])
  }
  return files.toSorted(([a], [b]) => (a < b ? -1 : 1))
}

interface SharedFile {
  path: string
  /** The same for all that were shared together. */
  share: string
  /** Its name in the inbox: the last start may have ended while it took the file in. */
  arrivedAs?: string
}

function sharedFiles(): SharedFile[] {
  return rememberedFiles().filter(({ path }) => fileExists(path))
}

/** With the one that is just coming in. */
function rememberedFiles(): SharedFile[] {
  const files = readStorage(listKey)
  return Array.isArray(files) ? files.map(readSharedFile) : []
}

/** Earlier versions kept the path alone. */
function readSharedFile(file: SharedFile | string): SharedFile {
  return typeof file === 'string' ? { path: file, share: '' } : file
}

/**
 * The files that another app shared and that are still to be imported: JSON, [{ filePath }]. Those of
 * the next share come once these are forgotten.
 */
export function getLastSharedFiles(): string {
  const files = sharedFiles()
  const together = files.filter(({ share }) => share === files[0]?.share)
  return JSON.stringify(together.map(({ path }) => ({ filePath: path })))
}

export function clearLastSharedFiles(paths: readonly string[]) {
  const left = rememberedFiles().filter(({ path }) => !paths.includes(path))
  if (left.length) writeStorage(listKey, left)
  else removeStorage(listKey)
}
