import { createReadStream } from 'node:fs'
import {
  ADTS,
  BufferSource,
  FilePathSource,
  FLAC,
  Input,
  MATROSKA,
  MP3,
  MP4,
  MPEG_TS,
  OGG,
  QTFF,
  WAVE,
  WEBM,
  type InputFormat,
} from 'mediabunny'
import { soundIndex } from '../../src/platform/media/soundIndex.ts'

/** No playlists: an uploaded one could name any file of this machine. */
const formats = [MP4, QTFF, MATROSKA, WEBM, WAVE, OGG, FLAC, MP3, ADTS, MPEG_TS]

interface SoundFile {
  /** In seconds. */
  duration: number
  format: string
  hasSound: boolean
}

/** What a file says of itself, by its path or contents; undefined for formats that can't be read here. */
export async function readSoundFile(file: string | Buffer): Promise<SoundFile | undefined> {
  const source = typeof file === 'string' ? new FilePathSource(file) : new BufferSource(file)
  const input = new Input({ source, formats })
  try {
    // Sound in a format that is unknown here has no track.
    if ((await input.getTracks()).length === 0) return undefined
    const sound = await input.getPrimaryAudioTrack()
    const isVideo = Boolean(await input.getPrimaryVideoTrack())
    const format = await input.getFormat()
    // Many MP3 files tell only the bit rate of their beginning.
    const told = format === MP3 ? null : await input.getDurationFromMetadata()
    const duration = told ?? (await input.computeDuration())
    return { duration, format: formatName(format, isVideo), hasSound: Boolean(sound) }
  } catch {
    return undefined
  } finally {
    input.dispose()
  }
}

function formatName({ name }: InputFormat, isVideo: boolean) {
  if (name === 'MP4') return isVideo ? 'mp4' : 'm4a'
  return shortNames[name] ?? name.toLowerCase()
}

const shortNames: Record<string, string> = {
  ADTS: 'aac',
  Matroska: 'mkv',
  'MPEG Transport Stream': 'ts',
  'QuickTime File Format': 'mov',
  WAVE: 'wav',
}

/** By path. A player asks for one file many times. */
const indexes = new Map<string, ReturnType<typeof soundIndex>>()
const indexesKept = 10

/** What players need before the contents of a stored file to find their way in it. */
export function indexOfSound(path: string) {
  const index = indexes.get(path) ?? soundIndex(createReadStream(path, { highWaterMark: 2 ** 18 }))
  indexes.delete(path)
  indexes.set(path, index)
  index.catch(() => indexes.delete(path))
  const [oldest = ''] = indexes.keys()
  if (indexes.size > indexesKept) indexes.delete(oldest)
  return index
}
