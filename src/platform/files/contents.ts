import { besideDatabases } from '../diskRoom'
import { askContentWorker } from './askContentWorker'
import { openContents, type Bytes, type ContentTask } from './contentTask'
import { noSuchFile, refusedWrite } from './fileErrors'
import { inTurn } from './inTurn'
import { readPieces, type ByteStream } from './readPieces'

/**
 * What a path names: the first `size` bytes of a content. Bytes behind them are what an append left
 * that never ended. Replaced, never changed.
 */
export interface StoredFile {
  readonly content: string
  readonly size: number
  /** A worker of its own lengthens it: what the disk has counts, not the size noted last. */
  readonly grows?: true
}

/** Contents made since this start begin alike: cleaning tells them from what earlier starts left. */
const startId = crypto.randomUUID()
let madeContents = 0

/** An array is given away for good. */
export function makeContent(
  data: Bytes | ByteStream,
  onRead?: (bytes: number) => void,
): Promise<StoredFile> {
  return makeWith(async (empty) => {
    if (!(data instanceof ReadableStream)) return extend(empty, data)
    let file = empty
    const take = async (piece: Bytes) => {
      const longer = { ...file, size: file.size + sizeOf(piece) }
      const memory = await append(file, piece)
      file = longer
      return memory
    }
    await readPieces(data, take, onRead)
    return file
  })
}

/**
 * Puts bytes at a place of a file that grows in any order. An array is given away for good; the answer
 * is its memory, for the next one.
 */
export type WritePart = (from: number, bytes: Bytes) => Promise<ArrayBuffer | void>

/** Resolves once `fill` has written every part of it. */
export function makeContentInParts(
  size: number,
  fill: (write: WritePart) => Promise<void>,
): Promise<StoredFile> {
  return makeWith(async ({ content }) => {
    await fill((from, bytes) => write({ kind: 'write part', content, from, bytes }))
    return extend({ content, size }, new Uint8Array())
  })
}

/**
 * A worker of somebody else makes it by its name, and lets go of it before `fill` resolves. Safari sends
 * no file handles to workers.
 */
export function makeContentBy(fill: (content: string) => Promise<void>): Promise<StoredFile> {
  return makeWith(async (empty) => {
    await fill(empty.content)
    return extend(await measure(empty), new Uint8Array())
  })
}

/** A failure gives the space back. */
async function makeWith(make: (empty: StoredFile) => Promise<StoredFile>): Promise<StoredFile> {
  // Else the browser may clear the files when other sites need the space.
  if (!madeContents) void navigator.storage.persist()
  const empty = { content: `${startId}.${++madeContents}`, size: 0 }
  try {
    return await make(empty)
  } catch (reason) {
    removeContents([empty.content]).catch(() => {})
    throw reason
  }
}

/** Costs the same however long the file is. An array is given away for good. */
export async function extend(file: StoredFile, bytes: Bytes): Promise<StoredFile> {
  const { content, size } = file
  const longer = { content, size: size + sizeOf(bytes) }
  await append(file, bytes)
  return longer
}

/** In turn: a write may still go on for a name that the content no longer has. */
function append({ content, size }: StoredFile, bytes: Bytes) {
  return inTurn(content, () => write({ kind: 'write', content, from: size, bytes }))
}

const sizeOf = (bytes: Bytes) => (bytes instanceof Blob ? bytes.size : bytes.length)

async function write(task: ContentTask) {
  const { memory } = await besideDatabases(() => askContentWorker(task)).catch((reason) => {
    throw refusedWrite(reason)
  })
  return memory
}

/** As long as the disk has it: a kill ends growing files without a word. */
export async function measure({ content, size }: StoredFile): Promise<StoredFile> {
  const folder = await openContents()
  const whole = await folder.getFileHandle(content).then(
    (handle) => handle.getFile(),
    () => undefined,
  )
  return { content, size: whole?.size ?? size }
}

/** Readable until the file is written to or deleted. It tells when it was written last. */
export async function readContent({ content, size }: StoredFile): Promise<File> {
  const folder = await openContents()
  const handle = await folder.getFileHandle(content).catch(() => {
    throw noSuchFile()
  })
  const whole = await handle.getFile()
  return new File([whole.slice(0, size)], content, { lastModified: whole.lastModified })
}

/** One call at a time, so that a recording goes on while thousands of files are deleted. */
export async function removeContents(contents: string[]): Promise<void> {
  if (!contents.length) return
  await inTurn('removal', () => askContentWorker({ kind: 'remove', contents }))
}

/** Contents of earlier starts. */
export async function listOldContents(): Promise<string[]> {
  const { result } = await askContentWorker({ kind: 'list' })
  return (result ?? []).filter(isOld)
}

/** The same with all their bytes. */
export async function findOldContents(): Promise<StoredFile[]> {
  const found: StoredFile[] = []
  for await (const [content, handle] of await openContents()) {
    if (!isOld(content) || !(handle instanceof FileSystemFileHandle)) continue
    found.push({ content, size: (await handle.getFile()).size })
  }
  return found
}

function isOld(content: string) {
  return !content.startsWith(startId)
}
