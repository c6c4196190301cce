import { readRecords, writeRecords } from './database'
import { reportFullDisk } from './diskSpace'

const values = new Map<string, unknown>()

/** Reads the whole storage into memory. Runs before the app's modules load: they read it at once. */
export async function openStorage() {
  values.clear()
  for (const [key, value] of await readRecords('storage')) values.set(key, value)
}

/** The value with its type, or the empty text when nothing is stored. */
export function readStorage(key: string): unknown {
  return structuredClone(values.get(key) ?? '')
}

/** Kept in memory at once and sent to the disk in the same turn. */
export function writeStorage(key: string, value: unknown) {
  const kept = structuredClone(value)
  values.set(key, kept)
  writeRecords('storage', [{ key, value: kept }]).catch(reportFullDisk)
}

export function removeStorage(key: string) {
  values.delete(key)
  writeRecords('storage', [{ key, value: undefined }]).catch(reportFullDisk)
}

export function storageKeys(): string[] {
  return [...values.keys()]
}
