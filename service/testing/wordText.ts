import { strFromU8, unzipSync } from 'fflate'

/** The text of a Word file with all its marks. */
export function wordText(file: Uint8Array) {
  const { 'word/document.xml': text = new Uint8Array() } = unzipSync(file)
  return strFromU8(text)
}
