import { resampler } from './resampler'
import type { SoundSource } from './soundTask'
import { sampleRate } from './wav'

/** Hands over what a microphone hears, in one channel at the recorder's rate, until it falls silent. */
export async function readSound(source: SoundSource, heard: (samples: Float32Array) => void) {
  if (source instanceof MessagePort) {
    source.addEventListener('message', ({ data }: MessageEvent<Float32Array>) => heard(data))
    source.start()
    return
  }
  const reader = source.getReader()
  let rate = 0
  let toOurRate = resampler(sampleRate, sampleRate)
  for (;;) {
    const { done, value: data } = await reader.read()
    if (done) return
    // A headset that is put on can bring another one.
    if (data.sampleRate !== rate) toOurRate = resampler(data.sampleRate, sampleRate)
    rate = data.sampleRate
    heard(toOurRate(mixDown(data)))
    data.close()
  }
}

function mixDown(data: AudioData): Float32Array {
  const { numberOfChannels, numberOfFrames } = data
  const sum = new Float32Array(numberOfFrames)
  const channel = new Float32Array(numberOfFrames)
  for (let planeIndex = 0; planeIndex < numberOfChannels; planeIndex++) {
    data.copyTo(channel, { planeIndex, format: 'f32-planar' })
    channel.forEach((sample, at) => (sum[at] = (sum[at] ?? 0) + sample / numberOfChannels))
  }
  return sum
}
