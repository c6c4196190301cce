/** How many waves of the filter count on each side; more of them cut more sharply. */
const reach = 16
/** Where the filter begins to cut, so that it is through at half the new rate. */
const passBand = 0.92

/**
 * Brings a stream of samples from one rate to another, without the false tones that come of leaving
 * samples out. Each call goes on where the last one ended.
 */
export function resampler(from: number, to: number): (samples: Float32Array) => Float32Array {
  if (from === to) return (samples) => samples
  const divisor = greatestDivisor(from, to)
  const [step, phases] = [from / divisor, to / divisor]
  const half = Math.ceil(reach * Math.max(1, from / to))
  const cutoff = Math.min(1, to / from) * passBand
  const filters = Array.from({ length: phases }, (_, phase) =>
    filterAt(phase / phases, half, cutoff),
  )

  let kept = new Float32Array(half - 1)
  let phase = 0
  return (samples) => {
    const input = new Float32Array(kept.length + samples.length)
    input.set(kept)
    input.set(samples, kept.length)
    const output: number[] = []
    let at = 0
    while (at + 2 * half <= input.length) {
      output.push(weigh(input, at, filters[phase]))
      phase += step
      at += Math.floor(phase / phases)
      phase %= phases
    }
    kept = input.slice(at)
    return new Float32Array(output)
  }
}

/** Weights of the samples around a point that lies `offset` samples behind the middle one. */
function filterAt(offset: number, half: number, cutoff: number): Float32Array {
  const weights = Float32Array.from({ length: 2 * half }, (_, index) => {
    const distance = index - (half - 1) - offset
    const wave = Math.PI * distance * cutoff
    const fade = Math.cos((Math.PI * distance) / (2 * half)) ** 2
    return fade * (wave === 0 ? 1 : Math.sin(wave) / wave)
  })
  const sum = weights.reduce((total, weight) => total + weight, 0)
  return weights.map((weight) => weight / sum)
}

function weigh(input: Float32Array, start: number, weights: Float32Array = new Float32Array()) {
  let sum = 0
  for (let index = 0; index < weights.length; index++) {
    sum += (input[start + index] ?? 0) * (weights[index] ?? 0)
  }
  return sum
}

function greatestDivisor(a: number, b: number): number {
  return b === 0 ? a : greatestDivisor(b, a % b)
}
