import { deleteFile, filesIn, readFile, renameFile, userDataDir } from '../files/files'
import { canonicalPath, folderOf, foundDir, nameOf } from '../files/paths'

/** Where the recorder writes. */
export const recordingsDir = `${userDataDir}/recordings`

export interface KeptRecording {
  name: string
  path: string
  ext: SoundFormat
  /** In bytes. */
  size: number
  /** In ms since 1970. Browsers keep only the time of the last write: the end of the recording. */
  createdAt: number
  recordedAt: number
}

type SoundFormat = 'wav' | 'm4a'

/** The sound files of the recorder, and those among the files that lost their names. */
export async function listKeptRecordings(): Promise<KeptRecording[]> {
  const paths = [recordingsDir, foundDir].flatMap(filesIn)
  return (await Promise.all(paths.map(readRecording))).filter((file) => file !== undefined)
}

export function deleteKeptRecording(path: string): boolean {
  const folder = folderOf(canonicalPath(path))
  return [recordingsDir, foundDir].includes(folder) && deleteFile(path)
}

async function readRecording(path: string): Promise<KeptRecording | undefined> {
  // It may be deleted by now.
  const file = await readFile(path).catch(() => undefined)
  const ext = file && (await soundFormat(file))
  if (!ext) return undefined
  const named = withExtension(path, ext)
  const { size, lastModified } = file
  const times = { createdAt: lastModified, recordedAt: lastModified }
  return { name: nameOf(named), path: named, ext, size, ...times }
}

/** By its first bytes, since a found file has no extension. */
async function soundFormat(file: File): Promise<SoundFormat | undefined> {
  const bytes = new Uint8Array(await file.slice(0, 12).arrayBuffer())
  const start = String.fromCharCode(...bytes)
  if (/^RIFF.{4}WAVE/s.test(start)) return 'wav'
  return /^.{4}ftyp/s.test(start) ? 'm4a' : undefined
}

/** A found file gets its extension back: other apps would not know what to do with it. */
function withExtension(path: string, ext: SoundFormat): string {
  const named = `${path}.${ext}`
  return !path.endsWith(`.${ext}`) && renameFile(path, named) ? named : path
}
