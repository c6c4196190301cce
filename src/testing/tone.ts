/** A WAV recording of a tone at half the full loudness. */
export function toneRecording(seconds: number): Blob {
  const rate = 16_000
  const sound = Int16Array.from({ length: seconds * rate }, (_, at) => 2 ** 14 * Math.sin(at / 10))
  const format = [new Uint32Array([16]), new Uint16Array([1, 1]), new Uint32Array([rate, rate * 2])]
  const length = new Uint32Array([sound.byteLength])
  const whole = new Uint32Array([36 + sound.byteLength])
  const frame = new Uint16Array([2, 16])
  return new Blob(['RIFF', whole, 'WAVEfmt ', ...format, frame, 'data', length, sound])
}
