/*
 * Records from the browser's microphone through one RecordManager, pauses, resumes and stops, then
 * holds the events, the counted duration and the finished file against each other. Events and
 * sizes are polled, because they follow the calls with a delay.
 */
import { expect, test } from 'vitest'
import { fileSize, readFile } from '../files/files'
import { mediaDuration } from '../media/soundTrack'
import { sleep } from '../sleep'
import { RecordManager } from './ts-record'

test('the file holds what was heard, without the pause', async () => {
  const events: string[] = []
  const recorder = new RecordManager('standard')
  recorder.onRecordingStateChange((state) => events.push(state))
  recorder.onRecordingEvent((event) => events.push(event))
  expect(recorder.startRecording()).toBe(true)
  expect(events).toEqual([])
  await expect.poll(() => events).toEqual(['recording', 'start'])
  const path = recorder.getRecordingFilePath()
  await expect.poll(() => fileSize(path)).toBeGreaterThan(32_000)

  recorder.pauseRecording()
  expect(recorder.isRecording()).toBe(false)
  // Sound that still counts in the first 300 ms after the pause is tolerated, but none in the 700
  // ms after that.
  await sleep(300)
  const paused = recorder.getRecordedDuration()
  await sleep(700)
  expect(recorder.getRecordedDuration()).toBe(paused)
  recorder.resumeRecording()
  await expect.poll(() => recorder.getRecordedDuration()).toBeGreaterThan(paused + 500)
  recorder.stopRecording()
  await expect
    .poll(() => events.slice(2))
    .toEqual(['paused', 'pause', 'recording', 'resume', 'stopped', 'stop'])
  const duration = await mediaDuration(await readFile(path))
  // Zero digits allow a difference of less than 0.5 ms between the file and the counter.
  expect(duration * 1000).toBeCloseTo(recorder.getRecordedDuration(), 0)
  // The first 44 bytes are the WAV header; what follows is read as 16-bit samples.
  const samples = new Int16Array(await (await readFile(path)).slice(44).arrayBuffer())
  expect(Math.max(...samples.slice(0, 16_000))).toBeGreaterThan(1000)
})
