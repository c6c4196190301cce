import { showAppWith } from './appLife'
import { reportRefusedWrite } from './diskSpace'
import { asFailure } from './failure'
import { adoptFile, fileExists, writeFile } from './files/files'
import { inTurn } from './files/inTurn'
import { isInstalled } from './installed'
import { logFor } from './log'
import { readStorage, removeStorage, writeStorage } from './storage'
import { temporaryPath } from './temporaryFiles'

// Other apps share files by posting a form to this one. The service worker takes it and leaves the
// files in a folder, where they outlive whatever happens until the app has made records of them.

const { warn } = logFor('platform/sharedFiles')

/** Both are known to the service worker, as are the marks by which it tells what has come. */
const inboxName = 'shared'
const arrivals = new BroadcastChannel('voxiny-shared')
const fullDisk = '#disk-full'
const shareMark = /^#shared=(\d+)$/

const listKey = 'shared_files'

/** Runs before the app loads, which asks for the files as soon as it shows. */
export async function receiveSharedFiles(): Promise<void> {
  const { hash, pathname } = location
  await takeFiles(hash)
  const isMark = hash === fullDisk || shareMark.test(hash)
  if (isMark) history.replaceState(history.state, '', pathname)
}

async function takeFiles(mark: string) {
  if (mark === fullDisk) {
    reportRefusedWrite(new DOMException('the shared files were not kept', 'QuotaExceededError'))
  }
  // Any website can post files here, but only the phone brings the installed app to the front with them.
  const isFromPhone = isInstalled() && document.visibilityState === 'visible'
  const ownShare = isFromPhone ? shareMark.exec(mark)?.[1] : undefined
  // One share may come while another is still taken in.
  await inTurn(inboxName, () => emptyInbox(ownShare)).catch(waitForNextStart)
}

async function emptyInbox(ownShare?: string) {
  const root = await navigator.storage.getDirectory()
  const inbox = await root.getDirectoryHandle(inboxName, { create: true })
  for (const file of await filesOf(inbox)) {
    await takeFile(inbox, file, ownShare).catch(waitForNextStart)
  }
}

function waitForNextStart(reason: unknown) {
  warn('shared files wait for the next start:', asFailure(reason).errMsg)
}

/** What the browser has of a file that isn't whole lies beside it, under this ending. */
const unfinished = '.crswap'

async function takeFile(
  inbox: FileSystemDirectoryHandle,
  file: FileSystemFileHandle,
  ownShare?: string,
) {
  const { name } = file
  const { size } = await file.getFile()
  const isRemnant = name.endsWith(unfinished)
  // While the service worker still writes it, this is refused.
  if (size === 0 || isRemnant) await inbox.removeEntry(name)
  if (isRemnant) return
  const others = sharedFiles().filter(({ arrivedAs }) => arrivedAs !== name)
  const [share = ''] = name.split('-')
  const entry = rememberedFiles().find(({ arrivedAs }) => arrivedAs === name) ?? {
    path: temporaryPath(name.replace(/^\S+ /, '')),
    share,
    isFromPhone: share === ownShare,
    arrivedAs: name,
  }
  // Remembered first: what nobody remembers is cleared away.
  writeStorage(listKey, [...others, entry])
  // An empty one comes in, too: the user is told that it can't be imported.
  await (size ? adoptFile(entry.path, file) : writeFile(entry.path, ''))
}

/** While the app records, a share must not load its page anew: it hears of the files where it is. */
export function hearOfSharedFiles() {
  arrivals.addEventListener('message', async ({ data }: MessageEvent<string>) => {
    await takeFiles(data)
    showAppWith('')
  })
}

/** In the order in which they were shared. */
async function filesOf(inbox: FileSystemDirectoryHandle) {
  const files: FileSystemFileHandle[] = []
  for await (const file of inbox.values()) {
    if (file instanceof FileSystemFileHandle) files.push(file)
  }
  return files.toSorted((a, b) => (a.name < b.name ? -1 : 1))
}

interface SharedFile {
  path: string
  /** The same for all that were shared together. */
  share: string
  /** Else a website may have sent it. */
  isFromPhone?: boolean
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
 * The files that another app shared and that are still to be imported: JSON, [{ filePath, isFromPhone }].
 * Those of the next share come once these are forgotten.
 */
export function getLastSharedFiles(): string {
  const files = sharedFiles()
  const together = files.filter(({ share }) => share === files[0]?.share)
  return JSON.stringify(together.map(({ path, isFromPhone }) => ({ filePath: path, isFromPhone })))
}

export function clearLastSharedFiles(paths: readonly string[]) {
  const left = rememberedFiles().filter(({ path }) => !paths.includes(path))
  if (left.length) writeStorage(listKey, left)
  else removeStorage(listKey)
}
