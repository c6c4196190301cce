/*
 * Checks that readSound dates each piece by when it was heard, though its consumer blocks and the
 * timestamps fall back to 0 midway.
 */
import { expect, test } from 'vitest'
import { readSound } from './soundReader.worker'
import { sampleRate } from './wav'

test('what a busy disk has kept waiting is as old as it is, also when its clock begins anew', async () => {
  const pieceAt = (timestamp: number) =>
    new AudioData({
      format: 'f32-planar',
      sampleRate,
      numberOfChannels: 1,
      numberOfFrames: sampleRate / 100,
      timestamp,
      data: new Float32Array(sampleRate / 100),
    })
  const sound = new ReadableStream<AudioData>({
    start(source) {
      for (const time of [50_000_000, 50_010_000, 0, 10_000]) source.enqueue(pieceAt(time))
      source.close()
    },
  })
  const times: number[] = []
  let freeAt = 0
  await readSound(sound, (_, time) => {
    if (times.push(time) !== 2) return
    freeAt = performance.now() + 300
    while (performance.now() < freeAt);
  })
  expect(times).toHaveLength(4)
  // The block began at freeAt - 300 with all four pieces already queued. Pieces dated by their
  // arrival would come out near freeAt.
  expect(Math.max(...times)).toBeLessThan(freeAt - 200)
})
