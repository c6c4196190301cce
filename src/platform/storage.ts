import { glanceAtRecords, readRecords, recordSaver, type StoredRecord } from './database'
import { reportRefusedWrite } from './diskSpace'

const values = new Map<string, unknown>()
let isOpen = false
/** A recording's files are saved strictly, which takes all that was stored before them along. */
const save = recordSaver('storage', (key) => values.get(key), 'relaxed')

/** Reads the whole storage into memory. Runs before the app's modules load: they read it at once. */
export async function openStorage() {
  fill(await readRecords('storage'))
  isOpen = true
}

/** Enough for a tab that isn't the app yet: its questions are in the user's language. */
export async function glanceAtStorage() {
  const records = await glanceAtRecords('storage').catch(() => [])
  // A late glance must not undo what the app has written since.
  if (!isOpen) fill(records)
}

function fill(records: StoredRecord[]) {
  values.clear()
  for (const [key, value] of records) values.set(key, value)
}

/** The value with its type, or the empty text when nothing is stored. */
export function readStorage(key: string): unknown {
  return copyOf(values.get(key) ?? '')
}

/** Kept in memory at once and sent to the disk in the same turn. */
export function writeStorage(key: string, value: unknown) {
  values.set(key, copyOf(value))
  save([key]).catch(reportRefusedWrite)
}

/** Resolves once the value is on the disk, and rejects when the disk refuses it. */
export async function saveStorage(key: string, value: unknown) {
  values.set(key, copyOf(value))
  await save([key])
}

export function removeStorage(key: string) {
  values.delete(key)
  save([key]).catch(reportRefusedWrite)
}

export function storageKeys(): string[] {
  return [...values.keys()]
}

/** Records are plain JSON; what callers hand over may be observed by their screens. */
function copyOf(value: unknown): unknown {
  const isRecord = Object(value) === value
  return isRecord ? JSON.parse(JSON.stringify(value)) : value
}
