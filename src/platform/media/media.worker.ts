import {
  BlobSource,
  canEncodeAudio,
  Conversion,
  Input,
  MATROSKA,
  MP4,
  Mp4OutputFormat,
  Output,
  QTFF,
  Quality,
  StreamTarget,
  WAVE,
  WEBM,
  type ConversionAudioOptions,
  type InputAudioTrack,
  type StreamTargetChunk,
} from 'mediabunny'
import { openContents } from '../files/contentTask'
import { openForWriting } from '../files/openForWriting.worker'
import { leaveRoom, writeWhole } from '../files/room.worker'
import type { MediaAnswer, MediaTask } from './mediaTask'

/** The best first. Some browsers know only certain bit rates of AAC. */
const encodings = [
  { codec: 'aac', quality: new Quality({ bitrate: 96_000 }) },
  { codec: 'opus', quality: new Quality({ bitrate: 64_000 }) },
] as const

addEventListener('message', async ({ data }: MessageEvent<MediaTask>) => {
  postMessage(await answer(data))
})

async function answer({ file, soundTarget }: MediaTask): Promise<MediaAnswer> {
  const formats = [WAVE, MP4, QTFF, MATROSKA, WEBM]
  const input = new Input({ source: new BlobSource(file), formats })
  try {
    return { duration: soundTarget ? await saveSound(input, soundTarget) : await durationOf(input) }
  } catch (reason) {
    return { failure: reason instanceof Error ? reason.message : String(reason) }
  }
}

/** Files that don't tell are read to their end. */
async function durationOf(input: Input) {
  return (await input.getDurationFromMetadata()) ?? input.computeDuration()
}

/** Gives the duration of the sound. */
async function saveSound(input: Input, content: string): Promise<number> {
  const sound = await input.getPrimaryAudioTrack()
  const duration = await lengthOf(sound)
  if (duration === 0) throw new Error('the file has no sound')
  const folder = await openContents()
  const file = await openForWriting(folder, content, { create: true })
  const writable = new WritableStream<StreamTargetChunk>({
    write({ data, position }) {
      writeWhole(file, data, position)
      leaveRoom(file, file.getSize())
    },
  })
  try {
    const conversion = await Conversion.init({
      input,
      output: new Output({
        format: new Mp4OutputFormat({ fastStart: false }),
        target: new StreamTarget(writable, { chunked: true }),
      }),
      video: { discard: true },
      audio: (track) => (track === sound ? encodingFor(track) : { discard: true }),
      // Without its picture, the sound has nothing to stay in step with.
      copy: { shiftTolerance: Infinity },
      tags: {},
      showWarnings: false,
    })
    if (!conversion.isValid) throw new Error('the browser can’t decode this sound')
    await conversion.execute()
  } catch (reason) {
    // At once: a database may need the space.
    file.truncate(0)
    throw reason
  } finally {
    file.close()
  }
  // The recording itself is deleted once the service has this file.
  const written = await (await folder.getFileHandle(content)).getFile()
  const saved = new Input({ source: new BlobSource(written), formats: [MP4] })
  const isWhole = (await lengthOf(await saved.getPrimaryAudioTrack())) > duration - 1
  if (!isWhole) throw new Error('the browser has left out some of the sound')
  return duration
}

/** In seconds, from the first sound on. */
async function lengthOf(track: InputAudioTrack | null): Promise<number> {
  return track ? (await track.computeDuration()) - (await track.getFirstTimestamp()) : 0
}

/** Sound that players of m4a files know is copied as it is. */
async function encodingFor(track: InputAudioTrack): Promise<ConversionAudioOptions> {
  const codec = await track.getCodec()
  if (codec === 'aac' || codec === 'opus') return {}
  const numberOfChannels = Math.min(await track.getNumberOfChannels(), 2)
  for (const encoding of encodings) {
    for (const sampleRate of [await track.getSampleRate(), 48_000]) {
      const options = { ...encoding, numberOfChannels, sampleRate }
      if (await canEncodeAudio(encoding.codec, options)) return options
    }
  }
  throw new Error('the browser can’t encode sound')
}
