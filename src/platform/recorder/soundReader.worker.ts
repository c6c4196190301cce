import { resampler } from './resampler'
import type { SoundSource } from './soundTask'
import { sampleRate } from './wav'

/** What an audio context hears, at its own rate. */
interface TappedSound {
  samples: Float32Array
  sampleRate: number
}

/**
 * Hands over what a microphone hears, in one channel at the recorder's rate, until it falls silent.
 * `time` is when it was heard, on the clock of `performance.now`.
 */
export async function readSound(
  source: SoundSource,
  heard: (samples: Float32Array, time: number) => void,
) {
  const toOurRate = followRate()
  if (source instanceof MessagePort) {
    // It stands in one queue with the page's orders, so that none overtakes it.
    source.addEventListener('message', ({ data }: MessageEvent<TappedSound>) =>
      heard(toOurRate(data.samples, data.sampleRate), performance.now()),
    )
    source.start()
    return
  }
  const reader = source.getReader()
  const timeOf = soundClock()
  for (;;) {
    const askedAt = performance.now()
    const { done, value: data } = await reader.read()
    if (done) return
    const time = timeOf(data.timestamp / 1000, performance.now() - askedAt)
    heard(toOurRate(mixDown(data), data.sampleRate), time)
    data.close()
  }
}

/** In samples. Noise gates, too, give nothing but zeros, but for a shorter time. */
const longestGate = 3 * sampleRate

/**
 * Tells from piece to piece whether the microphone is muted, as far as one can hear it: Android mutes that
 * of a page out of sight, and the browser doesn't say so.
 */
export function muteDetector() {
  let zeros = 0
  return (samples: Float32Array): boolean => {
    zeros = samples.every((sample) => sample === 0) ? zeros + samples.length : 0
    return zeros >= longestGate
  }
}

/** A headset that is put on can bring another rate. */
function followRate() {
  let rate = sampleRate
  let convert = resampler(rate, sampleRate)
  return (samples: Float32Array, from: number): Float32Array => {
    if (from !== rate) convert = resampler(from, sampleRate)
    rate = from
    return convert(samples)
  }
}

/** In ms for each piece of 10 ms: far more than any two clocks drift apart. */
const drift = 0.01

/**
 * Sound counts its time from anywhere, and may begin anew: it goes on from the piece before then, since a
 * busy disk may have kept both waiting. The piece that came quickest tells how far that is from our clock.
 */
function soundClock() {
  let latest = -Infinity
  let distance = Infinity
  return (timestamp: number, waited: number) => {
    if (timestamp < latest) distance += latest - timestamp + waited
    latest = timestamp
    distance = Math.min(distance + drift, performance.now() - timestamp)
    return timestamp + distance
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
