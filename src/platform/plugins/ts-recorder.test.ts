/*
 * Runs the voice recorder against a real microphone track and encoder worker, from the opening of
 * the microphone to the m4a file on disk. The recorder keeps one active recording for the whole
 * module, so the tests go through its functions in sequence and tell recordings apart by their own
 * mock callbacks.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Failure } from '../failure'
import { cacheDir, fileExists, readFile } from '../files/files'
import { mediaDuration } from '../media/soundTrack'
import { sleep } from '../sleep'
import {
  cancelRecording,
  getAmplitude,
  isRecording,
  prepare,
  startRecording,
  stopRecording,
} from './ts-recorder'

function record(filePath: string, maxDurationMs = 180_000) {
  const calls = {
    success: vi.fn<() => void>(),
    onStop: vi.fn<(result: { filePath: string }) => void>(),
    fail: vi.fn<(failure: Failure) => void>(),
  }
  startRecording({
    filePath,
    sampleRate: 16_000,
    channelCount: 1,
    bitRate: 24_000,
    maxDurationMs,
    ...calls,
  })
  return calls
}

test.each([
  ['encodes it', true],
  ['only records it', false],
])('speech becomes a small m4a file where the browser %s', async (_, hasEncoder) => {
  // openEncoder looks at typeof AudioEncoder, which is 'undefined' for this stub too, so the
  // second case goes through MediaRecorder. The stub must come before prepare, which already opens
  // the encoder.
  if (!hasEncoder) vi.stubGlobal('AudioEncoder', undefined)
  onTestFinished(() => void vi.unstubAllGlobals())
  const path = `${cacheDir}/voice/one.m4a`
  expect(await prepare()).toBe(true)
  const { success, onStop, fail } = record(path)
  await expect.poll(() => success.mock.calls.length).toBe(1)
  // The tested microphone beeps.
  await expect.poll(getAmplitude, { interval: 20 }).toBeGreaterThan(0.05)
  await sleep(1500)
  stopRecording()
  await expect.poll(() => onStop.mock.calls).toEqual([[{ filePath: path }]])
  expect(isRecording()).toBe(false)
  const file = await readFile(path)
  expect(await mediaDuration(file)).toBeGreaterThan(1.3)
  // At 24,000 bits a second, 1.5 s of speech takes about 4,500 bytes; as plain 16-bit sound at 16
  // kHz it would be 48,000 and fail here.
  expect(file.size).toBeLessThan(20_000)
  expect(fail).not.toHaveBeenCalled()
})

test('a recording ends by itself after its longest time, and a cancelled one leaves nothing', async () => {
  const dropped = record(`${cacheDir}/voice/dropped.m4a`)
  await expect.poll(() => dropped.success.mock.calls.length).toBe(1)
  cancelRecording()
  const { onStop } = record(`${cacheDir}/voice/long.m4a`, 500)
  // Nobody calls stopRecording here: the timer that starts once the microphone is open ends the
  // recording after 500 ms.
  await expect.poll(() => onStop.mock.calls.length).toBe(1)
  expect(fileExists(`${cacheDir}/voice/dropped.m4a`)).toBe(false)
  // Checked only after the second recording has ended, which gives a late callback of the
  // cancelled one time to show up.
  expect(dropped.onStop).not.toHaveBeenCalled()
})
