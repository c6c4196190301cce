/*
 * Encodes a microphone's sound into an MP4 file in memory, and tells the level of each frame on
 * the way. Samples from readSound are gathered into frames, and each frame is encoded in its turn
 * on one chain of promises, which begins with the setup of the encoder. The order to end puts the
 * last frame and the finalizing on the same chain. A finished recording is converted apart from
 * it.
 */
import {
  AudioSample,
  AudioSampleSource,
  BlobSource,
  BufferTarget,
  canEncodeAudio,
  Conversion,
  Input,
  MP4,
  Mp4OutputFormat,
  OGG,
  Output,
  Quality,
  WEBM,
  type AudioEncodingConfig,
} from 'mediabunny'
import { readSound } from './soundReader.worker'
import { voiceBitRate, type VoiceNotice, type VoiceOrder } from './voiceTask'
import { sampleRate } from './wav'

// Makes a small m4a file of what somebody says. It stays in memory until it is whole.

const quality = new Quality({ bitrate: voiceBitRate })

/** 50 ms; the last one of a file is shorter. */
const frameLength = sampleRate / 20

const frame = new Float32Array(frameLength)
let filled = 0
/**
 * Counts the frames handed over, not those already encoded; timestamps come from it.
 */
let framesDone = 0
/** Each waits for the one before it. */
let work = start()

interface Voice {
  source: AudioSampleSource
  output: Output<Mp4OutputFormat, BufferTarget>
}

addEventListener('message', ({ data }: MessageEvent<VoiceOrder>) => {
  if (data.kind === 'listen') readSound(data.source, take).catch(fail)
  else if (data.recording) repack(data.recording).then(tellEnded, fail)
  else end()
})

/**
 * Without a usable codec it resolves with undefined, and the steps queued behind it do nothing.
 */
async function start(): Promise<Voice | undefined> {
  const encoding = await findEncoding()
  tell({ kind: 'able', isAble: encoding !== undefined })
  if (!encoding) return undefined
  const output = new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() })
  const source = new AudioSampleSource(encoding)
  output.addAudioTrack(source)
  await output.start()
  return { source, output }
}

/** Not every browser has AAC, nor every encoder a rate as low as that of speech. */
async function findEncoding(): Promise<AudioEncodingConfig | undefined> {
  // AAC is tried at both rates before Opus is tried at all. The transform brings the samples to
  // the rate that was found.
  for (const codec of ['aac', 'opus'] as const) {
    for (const rate of [sampleRate, 48_000]) {
      const options = { numberOfChannels: 1, sampleRate: rate, quality }
      if (await canEncodeAudio(codec, options)) {
        return { codec, quality, transform: { sampleRate: rate } }
      }
    }
  }
  return undefined
}

function take(samples: Float32Array) {
  for (const sample of samples) {
    frame[filled++] = sample
    if (filled === frameLength) handOver()
  }
}

function handOver() {
  if (!filled) return
  // A copy, since the shared frame fills again while this one waits for the encoder.
  const data = frame.slice(0, filled)
  filled = 0
  // In seconds: the frame with index 3 begins at 3 / 20 = 0.15. This holds because only the last
  // frame may be short.
  const timestamp = (framesDone++ * frameLength) / sampleRate
  tell({ kind: 'level', level: Math.min(1, Math.max(...data.map(Math.abs))) })
  then(async ({ source }) => {
    const sample = new AudioSample({
      data,
      format: 'f32',
      numberOfChannels: 1,
      sampleRate,
      timestamp,
    })
    await source.add(sample)
    sample.close()
  })
}

function end() {
  handOver()
  then(async ({ output }) => {
    // With no frame there is nothing to finalize: the target has no buffer then, and an empty file
    // is told.
    if (framesDone) await output.finalize()
    tellEnded(output.target)
  })
}

/** Makes an m4a file of any other, with the same sound. */
async function repack(recording: Blob): Promise<BufferTarget> {
  const target = new BufferTarget()
  const conversion = await Conversion.init({
    input: new Input({ source: new BlobSource(recording), formats: [MP4, OGG, WEBM] }),
    output: new Output({ format: new Mp4OutputFormat(), target }),
    copy: { shiftTolerance: Infinity },
    tags: {},
    showWarnings: false,
  })
  await conversion.execute()
  return target
}

function tellEnded({ buffer }: BufferTarget) {
  const file = buffer ?? new ArrayBuffer(0)
  tell({ kind: 'ended', file }, [file])
}

function then(run: (voice: Voice) => Promise<void>) {
  // Handing the voice on gives it to the next step. Once a step has failed, the chain stays
  // rejected and no later step runs.
  work = work.then(async (voice) => {
    if (voice) await run(voice)
    return voice
  })
  work.catch(fail)
}

function fail(reason: unknown) {
  tell({ kind: 'failed', message: reason instanceof Error ? reason.message : String(reason) })
}

function tell(notice: VoiceNotice, transfer: Transferable[] = []) {
  postMessage(notice, transfer)
}
