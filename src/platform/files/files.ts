import { PhoneError } from '../failure'

/** Root of what the app keeps: recordings, transcripts, exports. */
export const userDataDir = '/user'
/** Root of what can be fetched or made again. */
export const cacheDir = '/cache'

/** Reads the index of all files into memory. Runs before the app's modules load. */
export async function openFiles(): Promise<void> {}

// Answered at once from the index. Paths may carry "file://".

export function fileExists(_path: string): boolean {
  return false
}
/** In bytes; -1 when there is no such file. */
export function fileSize(_path: string): number {
  return -1
}
/** The copy is a second name of the same content until one of the two is written to. */
export function copyFile(_from: string, _to: string): boolean {
  return false
}
export function renameFile(_from: string, _to: string): boolean {
  return false
}
export function deleteFile(_path: string): boolean {
  return false
}
export function makeFolder(_path: string) {}
/** With everything in it. */
export function deleteFolder(_path: string): boolean {
  return false
}
/** The paths below a folder, at any depth. */
export function filesIn(_folder: string): string[] {
  return []
}

// Answered once the disk has it. Rejects with a `PhoneError`.

/** Creates or replaces the file, and the folders above it. A kill leaves the old or the new content. */
export async function writeFile(_path: string, _data: string | Uint8Array | Blob): Promise<void> {
  throw notBuilt()
}
/** Fails when the file does not exist. Costs the same however long the file is. */
export async function appendFile(_path: string, _data: string | Uint8Array): Promise<void> {
  throw notBuilt()
}
export async function readFile(_path: string): Promise<File> {
  throw notBuilt()
}
/** SHA-256 in hexadecimal digits. */
export async function fileDigest(_path: string): Promise<string> {
  throw notBuilt()
}

/** An address that images and players of this page can read; valid until the page is left. */
export async function fileAddress(_path: string): Promise<string> {
  throw notBuilt()
}

const notBuilt = () => new PhoneError('files are not built yet')
