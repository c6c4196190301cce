import {
  extend,
  makeContent,
  makeContentBy,
  makeContentInParts,
  readContent,
  type StoredFile,
  type WritePart,
} from './contents'
import type { Bytes } from './contentTask'
import { noSuchFile, notAllowed, staleFile } from './fileErrors'
import {
  changePaths,
  fileAt,
  isFolder,
  isShared,
  nameContent,
  changesForFolder,
  openIndex,
  pathsUnder,
  tidyContents,
  type PathChange,
} from './fileIndex'
import { inTurn } from './inTurn'
import { makeAddress } from './makeAddress'
import { canonicalPath, folderOf, isRoot, nameOf } from './paths'
import type { ByteStream } from './readPieces'

export { cacheDir, userDataDir } from './paths'

/** Reads the index of all files into memory. Runs before the app's modules load. */
export async function openFiles(): Promise<void> {
  await openIndex()
  void tidyContents()
}

// Answered at once from the index. Paths may carry "file://".

/** Also for a folder. */
export function fileExists(path: string): boolean {
  const at = canonicalPath(path)
  return isFolder(at) || fileAt(at) !== undefined
}

/** In bytes; -1 when there is no such file. */
export function fileSize(path: string): number {
  return fileAt(canonicalPath(path))?.size ?? -1
}

/** The copy is a second name of the same content until one of the two is written to. */
export function copyFile(from: string, to: string): boolean {
  const file = fileAt(canonicalPath(from))
  const target = pathInRoot(to)
  return file !== undefined && target !== '' && change(changesForFile(target, file))
}

export function renameFile(from: string, to: string): boolean {
  const source = canonicalPath(from)
  const file = fileAt(source)
  const target = pathInRoot(to)
  if (!file || !target) return false
  return source === target || change([[source, undefined], ...changesForFile(target, file)])
}

export function deleteFile(path: string): boolean {
  const at = canonicalPath(path)
  return fileAt(at) !== undefined && change([[at, undefined]])
}

/** With the folders above it. Writes make theirs by themselves. */
export function makeFolder(path: string): boolean {
  const folder = canonicalPath(path)
  return folder !== '' && change(changesForFolder(folder))
}

/** With everything in it. */
export function deleteFolder(path: string): boolean {
  const paths = pathsUnder(pathInRoot(path))
  return paths.length > 0 && change(paths.map((under): PathChange => [under, undefined]))
}

/** The paths below a folder, at any depth, in order. */
export function filesIn(folder: string): string[] {
  const paths = pathsUnder(canonicalPath(folder))
  return paths.filter((path) => !path.endsWith('/')).toSorted()
}

// Answered once the disk has it, in the order of the calls. Reject with a `PhoneError`.

/**
 * Creates or replaces the file, and the folders above it. A failure or a kill leaves the old file.
 * Memory stays flat: a `Blob` may be of any length, also one made of several files, and a stream is
 * read as fast as the disk takes it. `onRead` gets the length of each chunk of it. When the stream
 * fails, this rejects with its error.
 */
export async function writeFile(
  path: string,
  data: FileData | ByteStream,
  onRead?: (bytes: number) => void,
): Promise<void> {
  const target = pathInRoot(path)
  if (!target) throw notAllowed()
  const source = data instanceof ReadableStream ? data : bytesOf(data)
  await inTurn(target, async () => {
    await nameContent(changesForFile(target, await makeContent(source, onRead)))
  })
}

/**
 * Creates or replaces a file of a known size whose parts come in any order. It is there once `fill`
 * is done.
 */
export async function writeFileInParts(
  path: string,
  size: number,
  fill: (write: WritePart) => Promise<void>,
): Promise<void> {
  const target = pathInRoot(path)
  if (!target) throw notAllowed()
  await inTurn(target, async () => {
    await nameContent(changesForFile(target, await makeContentInParts(size, fill)))
  })
}

/** Creates or replaces a file that a worker writes. It is there once `fill` is done. */
export async function makeFileBy(
  path: string,
  fill: (content: string) => Promise<void>,
): Promise<void> {
  const target = pathInRoot(path)
  if (!target) throw notAllowed()
  await inTurn(target, async () => {
    await nameContent(changesForFile(target, await makeContentBy(fill)))
  })
}

/**
 * Costs the same however long the file is. Fails when there is none, unless the append may make it.
 */
export async function appendFile(path: string, data: FileData, { create = false } = {}) {
  const target = pathInRoot(path)
  if (!target) throw notAllowed()
  const added = bytesOf(data)
  await inTurn(target, async () => {
    const file = fileAt(target)
    if (!file && !create) throw noSuchFile()
    if (!file) return nameContent(changesForFile(target, await makeContent(added)))
    const longer = await (isShared(file)
      ? makeContent(new Blob([await readContent(file), added]))
      : extend(file, added))
    if (fileAt(target) !== file) throw staleFile()
    await nameContent([[target, longer]])
  })
}

/**
 * The file on the disk, not in memory: send it, or slice it. It can be read until the file is
 * written to or deleted.
 */
export async function readFile(path: string): Promise<File> {
  const file = fileAt(canonicalPath(path))
  if (!file) throw noSuchFile()
  const content = await readContent(file)
  return new File([content], nameOf(path), { lastModified: content.lastModified })
}

/** SHA-256 in hexadecimal digits. Takes the whole file into memory. */
export async function fileDigest(path: string): Promise<string> {
  const bytes = await (await readFile(path)).arrayBuffer()
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

const addresses = new WeakMap<StoredFile, Promise<string>>()

/**
 * An address that images and players of this page can read: the same one until the file is written
 * to or deleted.
 */
export async function fileAddress(path: string): Promise<string> {
  const file = fileAt(canonicalPath(path))
  if (!file) throw noSuchFile()
  const makeIt = async () => makeAddress(await readContent(file), path)
  const address = addresses.get(file) ?? makeIt()
  addresses.set(file, address)
  // What could not be read now may be later.
  address.catch(() => addresses.delete(file))
  return address
}

type FileData = string | Uint8Array | Blob

/** As they are now: the caller may use the array for something else at once. */
function bytesOf(data: FileData): Bytes {
  if (data instanceof Blob) return data
  return typeof data === 'string' ? new TextEncoder().encode(data) : data.slice()
}

/** What a new file needs: its name, and the folders above it that are missing. */
export function changesForFile(path: string, file: StoredFile): PathChange[] {
  return [...changesForFolder(folderOf(path)), [path, file]]
}

/** "" for a root itself: no file takes its place, and nobody deletes it. */
function pathInRoot(path: string): string {
  const canonical = canonicalPath(path)
  return isRoot(canonical) ? '' : canonical
}

function change(changes: PathChange[]): true {
  void changePaths(changes)
  return true
}
