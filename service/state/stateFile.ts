import { readFile, stat } from 'node:fs/promises'
import { StartProblem } from '../plumbing/startProblem.ts'
import { extendFile, replaceFile } from './durableFile.ts'

/** What a table holds under an id from now on: a row, or nothing. */
export type Change = [table: string, id: string, row?: Row]

export interface Row {
  readonly id: string
}

const currentFormat = 1
const roomToGrow = 1024 ** 2

/**
 * The file begins with all rows, a line each, and goes on with a line for each save. So a save costs
 * what it changes, and a kill leaves it whole or as half a line, which nobody relies on yet.
 */
export async function openStateFile(path: string) {
  const { changes, ...sizes } = await readStateFile(path)
  let { size } = sizes
  let longestSize = 2 * sizes.sizeOfRows + roomToGrow

  async function shorten(rows: Change[]) {
    // A disk that has no room for a second file has some for the next saves.
    await replaceFile(path, textOf(rows)).catch(() => {})
    size = (await stat(path)).size
    longestSize = 2 * size + roomToGrow
  }

  return {
    /** All that happened to the rows so far. */
    changes,
    /** The next save writes the file anew, without the rows that are no more. */
    forgetRemoved() {
      longestSize = 0
    },
    async save(latest: Change[], allRows: () => Change[]) {
      const rows = size > longestSize && allRows()
      size = await extendFile(path, size, `${JSON.stringify(latest)}\n`)
      if (rows) await shorten(rows)
    },
  }
}

async function readStateFile(path: string) {
  const [head, ...saves] = linesOf(await readOrCreate(path))
  const { format, rows } = readHead(head?.text)
  if (format > currentFormat) {
    throw new StartProblem(`${path} was saved by a newer version of Voxiny. Start that version.`)
  }
  if (!head || format !== currentFormat || saves.length < rows) throw unusable(path)
  try {
    const changes = saves.flatMap(({ text }): Change[] => JSON.parse(text))
    const { end: size } = saves.at(-1) ?? head
    const { end: sizeOfRows } = saves[rows - 1] ?? head
    return { changes, size, sizeOfRows }
  } catch {
    throw unusable(path)
  }
}

async function readOrCreate(path: string) {
  return readFile(path).catch(async (error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') throw error
    await replaceFile(path, textOf([]))
    return readFile(path)
  })
}

/** The lines that have an end, with its place. */
function* linesOf(bytes: Buffer) {
  for (let start = 0, end; (end = bytes.indexOf('\n', start) + 1) > 0; start = end) {
    yield { text: bytes.toString('utf8', start, end), end }
  }
}

function* textOf(rows: Change[]) {
  let piece = `${JSON.stringify({ format: currentFormat, rows: rows.length })}\n`
  for (const row of rows) {
    piece += `${JSON.stringify([row])}\n`
    if (piece.length < 1024 ** 2) continue
    yield piece
    piece = ''
  }
  yield piece
}

function readHead(text = ''): { format: number; rows: number } {
  try {
    const { format, rows } = JSON.parse(text)
    return { format: Number(format), rows: Number(rows) }
  } catch {
    return { format: 0, rows: 0 }
  }
}

/** Nothing is written in such a case: whatever is left may still be saved by hand. */
export function unusable(path: string) {
  return new StartProblem(
    `${path} is missing or damaged. Put a copy of it back, or move its folder away to start anew.`,
  )
}
