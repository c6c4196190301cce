import { replaceFile } from './durableFile.ts'
import { readStateFile, stateText, unusable, type Line } from './stateFile.ts'

export interface Row {
  readonly id: string
}

/** The rows of a table by their id. They are replaced, never changed: `put({ ...row, name })`. */
export interface Rows<R extends Row = Row> {
  get(id: string): R | undefined
  all(): R[]
  put(row: R): void
  remove(id: string): void
}

/**
 * All data of a region, in memory and in one file. Writes take effect at once and are saved in the
 * background; what is written without an `await` in between is saved together.
 */
export interface State {
  rows(table: string): Rows
  /** Settles when everything written so far is on disk, or fails when the disk refused it. */
  saved(): Promise<void>
  /** Does something that doesn't wait; when it throws, nothing that it wrote remains. */
  wholly<Result>(work: () => Result): Result
  /** Refuses all later writes: the file may soon belong to another service. */
  close(): Promise<void>
}

interface Entry {
  row: Row
  line: Line
}

/** Without a file, the state lives in memory. */
export async function openState(file?: string): Promise<State> {
  const tables = new Map<string, Map<string, Entry>>()
  /** Takes back each write that isn't on disk yet. */
  const undo: (() => void)[] = []
  let lastSave = Promise.resolve()
  let saveIsComing = false
  let isClosed = false

  for (const line of file ? await readStateFile(file) : []) {
    try {
      const [table, row] = JSON.parse(line, frozen)
      entriesOf(table).set(row.id, { row, line })
    } catch {
      throw unusable(String(file))
    }
  }

  function entriesOf(table: string) {
    const entries = tables.get(table) ?? new Map<string, Entry>()
    tables.set(table, entries)
    return entries
  }

  function write(entries: Map<string, Entry>, id: string, entry?: Entry) {
    const before = entries.get(id)
    undo.push(() => setOrDelete(entries, id, before))
    setOrDelete(entries, id, entry)
    if (saveIsComing) return
    saveIsComing = true
    lastSave = lastSave.then(save)
    lastSave.catch(() => {})
  }

  /** When it fails, so does the save that waits for its end: its writes were undone as well. */
  async function save() {
    saveIsComing = false
    const held = undo.length
    const lines = [...tables.values()].flatMap((entries) => [...entries.values()])
    try {
      if (isClosed) throw new Error('The service has ended')
      if (file) await replaceFile(file, stateText(lines.map(({ line }) => line)))
      undo.splice(0, held)
    } catch (error) {
      undoBackTo(0)
      saveIsComing = false
      lastSave = Promise.resolve()
      throw error
    }
  }

  function undoBackTo(length: number) {
    while (undo.length > length) undo.pop()?.()
  }

  return {
    rows(table) {
      const entries = entriesOf(table)
      return {
        get: (id) => entries.get(id)?.row,
        all: () => Array.from(entries.values(), ({ row }) => row),
        put(row) {
          const line = JSON.stringify([table, row])
          write(entries, row.id, { row: JSON.parse(line, frozen)[1], line })
        },
        remove(id) {
          if (entries.has(id)) write(entries, id)
        },
      }
    },
    saved: () => lastSave,
    wholly(work) {
      const before = undo.length
      try {
        return work()
      } catch (error) {
        undoBackTo(before)
        throw error
      }
    },
    async close() {
      isClosed = true
      await lastSave.catch(() => {})
    },
  }
}

function setOrDelete(entries: Map<string, Entry>, id: string, entry?: Entry) {
  if (entry) entries.set(id, entry)
  else entries.delete(id)
}

/** A row that somebody changes in place would never be saved: this makes the change an error. */
function frozen(_key: string, value: unknown) {
  return Object.freeze(value)
}
