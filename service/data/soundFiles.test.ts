/*
 * Feeds bytes made by hand to readSoundFile and soundIndex: MP3 frames of a header and zeros, and
 * a single Ogg page.
 */
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { soundIndex } from '../../src/platform/media/soundIndex.ts'
import { readSoundFile } from './soundFiles.ts'

test('the length of an MP3 file whose bit rate changes is that of all its frames', async () => {
  /** Each has 26 ms, of 32 or 320 kbit/s. */
  const low = Buffer.concat([Buffer.from([0xff, 0xfb, 0x10, 0xc4])], 104)
  // 144 × 320000 / 44100 gives 1044 whole bytes; Buffer.concat fills up with zeros after the
  // header.
  const high = Buffer.concat([Buffer.from([0xff, 0xfb, 0xe0, 0xc4])], 1044)
  const frames = Array.from({ length: 1000 }, (_, at) => (at < 900 ? low : high))
  const sound = await readSoundFile(Buffer.concat(frames))
  expect(sound).toMatchObject({ format: 'mp3', hasSound: true })
  // 1000 frames of 1152 samples at 44100 Hz last 26.12 s. Reckoned from the first bit rate, the
  // 198,000 bytes would last 49.5 s.
  expect(sound?.duration).toBeCloseTo(26.1, 1)
})

test('of a file that was joined from several, players hear all', async () => {
  const quiet = Buffer.concat([Buffer.from([0xff, 0xfb, 0x10, 0xc4])], 104)
  const loud = Buffer.concat([Buffer.from([0xff, 0xfb, 0xe0, 0xc4])], 1044)
  // 0x14 stands for 48000 Hz, hence 144 × 32000 / 48000 = 96 bytes.
  const ofOtherRate = Buffer.concat([Buffer.from([0xff, 0xfb, 0x14, 0xc4])], 96)
  const indexOf = (...frames: Buffer[]) => soundIndex(Readable.from([Buffer.concat(frames)]))
  expect(await indexOf(quiet, quiet, loud, loud)).toBeDefined()
  expect(await indexOf(quiet, quiet, loud, ofOtherRate, ofOtherRate)).toBeUndefined()
})

test('a sound in a format that nobody here knows is not taken for silence', async () => {
  const speex = Buffer.alloc(108)
  speex.write('OggS', 0)
  speex.set([2], 5)
  // One segment of 80 bytes, after 28 bytes of page header: 108 in all.
  speex.set([1, 80], 26)
  speex.write('Speex   1.2', 28)
  expect(await readSoundFile(speex)).toBeUndefined()
})
