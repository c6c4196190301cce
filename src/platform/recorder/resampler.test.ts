/*
 * Checks the resampler with pure tones, whose ideal result can be calculated: what fits survives
 * piecewise conversion, what does not disappears.
 */
import { expect, test } from 'vitest'
import { resampler } from './resampler'

const wave = (tone: number, rate: number, length: number) =>
  Float32Array.from({ length }, (_, at) => Math.sin((2 * Math.PI * tone * at) / rate))

test.each([44_100, 48_000, 8000])('a voice at %i Hz sounds the same at 16 kHz', (rate) => {
  const convert = resampler(rate, 16_000)
  const heard = wave(1000, rate, rate)
  // Pieces of 10 ms, as microphones give them.
  const pieces = Array.from({ length: 100 }, (_, at) =>
    convert(heard.subarray((at * rate) / 100, ((at + 1) * rate) / 100)),
  )
  const converted = pieces.flatMap((piece) => [...piece])
  const ideal = wave(1000, 16_000, converted.length)
  const errors = converted.map((sample, at) => Math.abs(sample - (ideal[at] ?? 0)))
  expect(Math.max(...errors.slice(100))).toBeLessThan(0.01)
  // The filter still waits for samples behind the last ones: at 48 kHz it holds back 48, which
  // makes 15,984 of 16,000.
  expect(converted.length).toBeGreaterThan(15_950)
})

// Merely leaving samples out would turn 10 kHz into 6 kHz.
test('what 16 kHz has no place for is left out and not heard as another tone', () => {
  const converted = resampler(48_000, 16_000)(wave(10_000, 48_000, 48_000))
  expect(Math.max(...converted.slice(100))).toBeLessThan(0.01)
})
