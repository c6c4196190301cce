import { strFromU8, unzipSync } from 'fflate'

/** The text of a Word file with all its marks, or another part of it. */
export function wordText(file: Uint8Array, part = 'document') {
  return strFromU8(unzipSync(file)[`word/${part}.xml`] ?? new Uint8Array())
}
