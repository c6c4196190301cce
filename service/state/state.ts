import { openStateFile, type Change, type Row } from './stateFile.ts'

/** The rows of a table by their id. They are replaced, never changed: `put({ ...row, name })`. */
export interface Rows<R extends Row = Row> {
  get(id: string): Readonly<R> | undefined
  all(): Readonly<R>[]
  put(row: R): void
  remove(id: string): void
  /** Removes all those that it is true of. */
  removeWhere(isWanted: (row: Readonly<R>) => boolean): void
}

/**
 * All data of a region, in memory and in one file. Writes take effect at once and are saved in the
 * background; what is written without an `await` in between is saved together.
 */
export interface State {
  rows(table: string): Rows
  /** Each text that stands anywhere in the rows of the other tables. */
  textsOutside(tables: string[]): Set<string>
  /**
   * Gives a function that settles when everything written since is on disk. It fails when the disk
   * refused any of that: then all writes that weren't on disk yet are undone.
   */
  trackSaves(): () => Promise<void>
  /** Does something that doesn't wait; when it throws, nothing that it wrote remains. */
  allOrNothing<Result>(work: () => Result): Result
  /** With the next write, what was removed before leaves the file, too: until then it can be read there. */
  forgetRemoved(): void
  /** Refuses all later writes: the file may soon belong to another service. */
  close(): Promise<void>
}

/** Without a path, the state lives in memory. */
export async function openState(path?: string): Promise<State> {
  const file = path ? await openStateFile(path) : undefined
  const tables = new Map<string, Map<string, Row>>()
  const unsaved: { change: Change; undo: Change }[] = []
  let lastSave = Promise.resolve()
  let saveIsComing = false
  let refusal: unknown
  let isClosed = false

  file?.changes.forEach(apply)

  function rowsOf(table: string) {
    const rows = tables.get(table) ?? new Map<string, Row>()
    tables.set(table, rows)
    return rows
  }

  function apply([table, id, row]: Change) {
    if (row) rowsOf(table).set(id, frozen(row))
    else rowsOf(table).delete(id)
  }

  function write(change: Change) {
    const [table, id] = change
    unsaved.push({ change, undo: [table, id, rowsOf(table).get(id)] })
    apply(change)
    if (saveIsComing) return
    saveIsComing = true
    lastSave = lastSave.then(save)
  }

  async function save() {
    saveIsComing = false
    const changes = unsaved.map(({ change }) => change)
    try {
      if (isClosed) throw new Error('The service has ended')
      if (changes.length) await file?.save(changes, allRows)
      unsaved.splice(0, changes.length)
    } catch (error) {
      refusal = error
      undoBackTo(0)
    }
  }

  function undoBackTo(length: number) {
    for (const { undo } of unsaved.splice(length).toReversed()) apply(undo)
  }

  function allRows() {
    return [...tables].flatMap(([table, rows]) =>
      Array.from(rows, ([id, row]): Change => [table, id, row]),
    )
  }

  return {
    rows(table) {
      const rows = rowsOf(table)
      return {
        get: (id) => rows.get(id),
        all: () => [...rows.values()],
        put: (row) => write([table, row.id, JSON.parse(JSON.stringify(row))]),
        remove(id) {
          if (rows.has(id)) write([table, id])
        },
        removeWhere(isWanted) {
          for (const [id, row] of rows) if (isWanted(row)) write([table, id])
        },
      }
    },
    textsOutside(some) {
      const texts = new Set<string>()
      for (const [table, rows] of tables) {
        if (!some.includes(table)) for (const row of rows.values()) collectTexts(row, texts)
      }
      return texts
    },
    trackSaves() {
      const earlierRefusal = refusal
      return async () => {
        await lastSave
        if (refusal !== earlierRefusal) throw refusal
      }
    },
    allOrNothing(work) {
      const before = unsaved.length
      try {
        return work()
      } catch (error) {
        undoBackTo(before)
        throw error
      }
    },
    forgetRemoved: () => file?.forgetRemoved(),
    async close() {
      isClosed = true
      await lastSave
    },
  }
}

function collectTexts(value: unknown, texts: Set<string>) {
  if (typeof value === 'string') texts.add(value)
  else if (typeof value === 'object' && value !== null) {
    for (const part of Object.values(value)) collectTexts(part, texts)
  }
}

/** A row that somebody changes in place would never be saved: this makes the change an error. */
function frozen<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null) Object.values(value).forEach(frozen)
  return Object.freeze(value)
}
