import {
  openContents,
  pieceSize,
  type Bytes,
  type ContentAnswer,
  type ContentTask,
} from './contentTask'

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
  return task.kind === 'remove' ? remove(task.contents) : list()
}

/** Resolves once the disk has it. */
async function write(content: string, from: number, bytes: Bytes) {
  const file = await openContent(content, { create: from === 0 })
  try {
    for await (const piece of piecesOf(bytes)) {
      // Some browsers write less instead of failing when the disk is full.
      const written = file.write(piece, { at: from })
      if (written !== piece.length) throw new DOMException('the disk is full', 'QuotaExceededError')
      from += written
      // Piece by piece: nobody else's write waits for a long file.
      file.flush()
    }
  } finally {
    file.close()
  }
}

async function openContent(name: string, options?: FileSystemGetFileOptions) {
  const handle = await (await openContents()).getFileHandle(name, options)
  return onceFree(() => handle.createSyncAccessHandle())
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

const patience = 10_000
const retryAfter = 50

/** The page before this one may hold a file for a moment longer: its worker ends after it. */
async function onceFree<T>(use: () => Promise<T>): Promise<T> {
  const giveUpAt = performance.now() + patience
  for (;;) {
    try {
      return await use()
    } catch (error) {
      if (!isNamed(error, 'NoModificationAllowedError') || performance.now() > giveUpAt) throw error
      await new Promise((resolve) => setTimeout(resolve, retryAfter))
    }
  }
}

function isNamed(error: unknown, name: string) {
  return error instanceof DOMException && error.name === name
}
