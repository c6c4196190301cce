/*
 * Reads the recorder's list of sound files from JSON into typed entries and sorts them, and puts
 * sizes and times into words for display. Text that cannot be parsed counts as an empty list.
 */
import { coerceString, countOrZero, listOf, recordOf, type ReadBy } from '@/common/json'
import { formatDate } from '@/common/time'
import { RecordManager } from '@/platform/plugins/ts-record'

/** A sound file in the recorder's own folder. */
export type RecordingFile = ReadBy<typeof readFile>
const readFile = recordOf({
  name: coerceString,
  path: coerceString,
  ext: coerceString,
  size: countOrZero,
  createdAt: countOrZero,
  recordedAt: countOrZero,
})
const readFiles = listOf(readFile)

/** The last name first. */
export async function listRecordingFiles(): Promise<RecordingFile[]> {
  const files = readFiles(parse(await RecordManager.listRecordingDebugFilesJson()))
  // Compares by character code, not by language: for "a" and "b" it gives 1, so "b" comes first.
  return files.toSorted((a, b) => Number(a.name < b.name) - Number(a.name > b.name))
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return []
  }
}

/**
 * 1023 gives "1023 B", 1536 gives "1.5 KB".
 */
export function sizeText(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`
}

/**
 * A time that is missing was read as 0 and shows as a dash.
 */
export function timeText(time: number): string {
  return time > 0 ? formatDate(time, 'YYYY-MM-DD HH:mm:ss') : '-'
}
