import {
  memoryOf,
  openContents,
  pieceSize,
  type Bytes,
  type ContentAnswer,
  type ContentTask,
} from './contentTask'
import { isNamed, openForWriting } from './openForWriting.worker'
import { leaveRoom, tryRoom, writeWhole } from './room.worker'

addEventListener('message', async ({ data }: MessageEvent<ContentTask & { call: number }>) => {
  const answer: ContentAnswer = { call: data.call }
  try {
    answer.result = await carryOut(data)
  } catch (error) {
    answer.error = error
  }
  const memory = memoryOf(data)
  postMessage({ ...answer, memory: memory[0] }, { transfer: memory })
})

function carryOut(task: ContentTask) {
  if (task.kind === 'write') return write(task.content, task.from, task.bytes)
  if (task.kind === 'write part') return writePart(task.content, task.from, task.bytes)
  if (task.kind === 'try room') return tryRoom(task.megabytes)
  return task.kind === 'remove' ? remove(task.contents) : list()
}

/** Resolves once the disk has it. */
async function write(content: string, from: number, bytes: Bytes) {
  const file = await openContent(content, { create: from === 0 })
  try {
    let at = from
    // Piece by piece: nobody else's write waits for a long file.
    for await (const piece of piecesOf(bytes)) {
      writeWhole(file, piece, at)
      file.flush()
      at += piece.length
    }
    leaveRoom(file, at)
  } catch (error) {
    file.truncate(from)
    throw error
  } finally {
    file.close()
  }
}

/** Files that are written in parts stay open until their last write, or until they are given up. */
const openFiles = new Map<string, Promise<FileSystemSyncAccessHandle>>()

/** The disk may take its time: nobody knows the file before its last write. */
async function writePart(content: string, from: number, bytes: Bytes) {
  const opened = openFiles.get(content) ?? openContent(content, { create: true })
  openFiles.set(content, opened)
  const file = await opened
  let at = from
  for await (const piece of piecesOf(bytes)) {
    writeWhole(file, piece, at)
    at += piece.length
  }
  leaveRoom(file, file.getSize())
}

/** The caller closes it. */
async function openContent(content: string, options?: FileSystemGetFileOptions) {
  const opened = openFiles.get(content)
  openFiles.delete(content)
  return opened ?? openForWriting(await openContents(), content, options)
}

async function* piecesOf(bytes: Bytes) {
  if (bytes instanceof Uint8Array) yield bytes
  else {
    for (let start = 0; start < bytes.size; start += pieceSize) {
      const piece = bytes.slice(start, start + pieceSize)
      yield new Uint8Array(await piece.arrayBuffer().catch(failAsUnreadable))
    }
  }
}

/** Tells a chosen file that has vanished from a disk that refuses its copy. */
function failAsUnreadable(reason: unknown): never {
  throw new DOMException(String(reason), 'NotReadableError')
}

async function remove(names: string[]) {
  const folder = await openContents()
  for (const name of names) {
    try {
      // Empty before it goes: browsers count its bytes wrongly else, and show gigabytes to the user.
      const file = await openContent(name)
      file.truncate(0)
      file.close()
      await folder.removeEntry(name)
    } catch (error) {
      if (!isNamed(error, 'NotFoundError')) throw error
    }
  }
}

async function list() {
  const names: string[] = []
  for await (const name of (await openContents()).keys()) names.push(name)
  return names
}
