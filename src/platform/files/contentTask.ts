export type Bytes = Uint8Array<ArrayBuffer> | Blob

/** How much of a long file is in memory while it is written. */
export const pieceSize = 4 * 2 ** 20

export type ContentTask =
  /** A write from 0 on makes the content when there is none. */
  | { kind: 'write'; content: string; from: number; bytes: Bytes }
  /** What lies around the part stays. The first part makes the content. */
  | { kind: 'write part'; content: string; from: number; bytes: Bytes }
  | { kind: 'remove'; contents: string[] }
  | { kind: 'list' }
  | { kind: 'try room'; megabytes: number }

export interface ContentAnswer {
  call: number
  result?: string[] | void
  /** What the bytes of a write lay in: memory is dear to get, and cheap to use again. */
  memory?: ArrayBuffer
  error?: unknown
}

/** What changes hands along with a message about the task. */
export function memoryOf(task: ContentTask): ArrayBuffer[] {
  return 'bytes' in task && task.bytes instanceof Uint8Array ? [task.bytes.buffer] : []
}

/** Browsers have it, and TypeScript doesn't know yet. */
export interface MovableFile extends FileSystemFileHandle {
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>
  move(name: string): Promise<void>
}

/** Where the contents lie in the origin's private file system. The page reads them, a worker writes. */
export async function openContents(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory()
  return root.getDirectoryHandle('contents', { create: true })
}
