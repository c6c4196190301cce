import { besideDatabases } from '../diskRoom'
import { askContentWorker } from './askContentWorker'
import { openContents, pieceSize, type Bytes } from './contentTask'
import { noSuchFile, refusedWrite } from './fileErrors'
import { inTurn } from './inTurn'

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

/** Of the type "bytes", as the bodies of answers are. */
export type ByteStream = ReadableStream<Uint8Array<ArrayBuffer>>

/** Contents made since this start begin alike: cleaning tells them from what earlier starts left. */
const startId = crypto.randomUUID()
let madeContents = 0

/** A failure gives the space back. */
export async function makeContent(
  data: Bytes | ByteStream,
  onRead?: (bytes: number) => void,
): Promise<StoredFile> {
  // Else the browser may clear the files when other sites need the space.
  if (!madeContents) void navigator.storage.persist()
  const empty = { content: `${startId}.${++madeContents}`, size: 0 }
  try {
    return await (data instanceof ReadableStream
      ? writeStream(empty, data, onRead)
      : extend(empty, data))
  } catch (reason) {
    removeContents([empty.content]).catch(() => {})
    throw reason
  }
}

/** Costs the same however long the file is. */
export async function extend({ content, size }: StoredFile, bytes: Bytes): Promise<StoredFile> {
  // In turn: a write may still go on for a name that the content no longer has.
  await inTurn(content, () =>
    besideDatabases(() => askContentWorker({ kind: 'write', content, from: size, bytes })),
  ).catch((reason) => {
    throw refusedWrite(reason)
  })
  return { content, size: size + (bytes instanceof Blob ? bytes.size : bytes.length) }
}

/**
 * Reads on only when the disk has what came before, always into the same memory: browsers clear
 * away chunks more slowly than a fast connection brings them.
 */
async function writeStream(
  file: StoredFile,
  stream: ByteStream,
  onRead: (bytes: number) => void = () => {},
): Promise<StoredFile> {
  if (!('ReadableStreamBYOBReader' in globalThis)) {
    const whole = await new Response(stream).blob()
    onRead(whole.size)
    return extend(file, whole)
  }
  const reader = stream.getReader({ mode: 'byob' })
  let piece = new ArrayBuffer(pieceSize)
  let filled = 0
  try {
    for (;;) {
      const { done, value } = await reader.read(new Uint8Array(piece, filled))
      if (value) {
        piece = value.buffer
        filled += value.length
        onRead(value.length)
      }
      if (done || filled === pieceSize) {
        file = await extend(file, new Uint8Array(piece, 0, filled))
        filled = 0
      }
      if (done) return file
    }
  } catch (reason) {
    reader.cancel(reason).catch(() => {})
    throw reason
  }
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
  const contents = (await askContentWorker({ kind: 'list' })) ?? []
  return contents.filter(isOld)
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
