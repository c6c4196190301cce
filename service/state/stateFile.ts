import { readFile } from 'node:fs/promises'
import { StartProblem } from '../startProblem.ts'

const currentFormat = 1

/** A row in the form in which it is saved: `["folders",{"id":"fld_1","name":"Work"}]`. */
export type Line = string

export function stateText(lines: Line[]) {
  return [JSON.stringify({ format: currentFormat, rows: lines.length }), ...lines, ''].join('\n')
}

/** The saved rows; none when nothing was saved yet. A file that it can't read stays as it is. */
export async function readStateFile(path: string): Promise<Line[]> {
  const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return stateText([])
    throw error
  })
  const [head = '', ...lines] = text.split('\n').slice(0, -1)
  const { format, rows } = readHead(head)
  if (format > currentFormat) {
    throw new StartProblem(`${path} was saved by a newer version of Voxiny. Start that version.`)
  }
  if (format !== currentFormat || rows !== lines.length) throw unusable(path)
  return lines
}

/** Nothing is written in such a case: whatever is left may still be saved by hand. */
export function unusable(path: string) {
  return new StartProblem(
    `${path} is missing or damaged. Put a copy of it back, or move its folder away to start anew.`,
  )
}

function readHead(line: string): { format: number; rows: number } {
  try {
    const { format, rows } = JSON.parse(line)
    return { format: Number(format), rows: Number(rows) }
  } catch {
    return { format: 0, rows: 0 }
  }
}
