import {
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
  postMessage(answer)
})

function carryOut(task: ContentTask) {
  if (task.kind === 'write') return write(task.content, task.from, task.bytes)
  if (task.kind === 'write part') return writePart(task.content, task.from, task.bytes)
  if (task.kind === 'try room') return tryRoom(task.megabytes)
  return task.kind === 'remove' ? remove(task.contents) : list()
}

/** Resolves once the disk has it. */
async function write(content: string, from: number, bytes: Bytes) {
  const file = await openForWriting(await openContents(), content, { create: from === 0 })
  try {
    leaveRoom(file, await writePieces(file, from, bytes))
  } catch (error) {
    file.truncate(from)
    throw error
  } finally {
    file.close()
  }
}

async function writePart(content: string, from: number, bytes: Bytes) {
  const file = await openForWriting(await openContents(), content, { create: true })
  try {
    await writePieces(file, from, bytes)
    leaveRoom(file, file.getSize())
  } finally {
    file.close()
  }
}

/** Piece by piece: nobody else's write waits for a long file. Gives the place where they end. */
async function writePieces(file: FileSystemSyncAccessHandle, from: number, bytes: Bytes) {
  let at = from
  for await (const piece of piecesOf(bytes)) {
    writeWhole(file, piece, at)
    file.flush()
    at += piece.length
  }
  return at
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
      const file = await openForWriting(folder, name)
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
