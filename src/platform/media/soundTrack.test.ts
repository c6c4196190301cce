import { expect, onTestFinished, test, vi } from 'vitest'
import { toneRecording } from '@/testing/tone'
import { filesIn, openFiles, readFile, writeFile } from '../files/files'
import { convertWavToM4aAsync } from '../plugins/ts-utils'
import { mediaDuration, saveSoundTrack } from './soundTrack'

await openFiles()

test('a WAV recording becomes an m4a file that sounds the same', async () => {
  await writeFile('/user/records/team.meeting.wav', toneRecording(3))

  const [success, m4aPath] = await convert('/user/records/team.meeting.wav')

  expect(success).toBe(true)
  expect(m4aPath).toMatch(/\/team\.meeting\.m4a$/)
  const { duration, loudness } = await listenTo(m4aPath)
  expect(duration).toBeCloseTo(3, 1)
  expect(loudness).toBeCloseTo(0.5, 1)
})

test('a recording that was killed, and so never noted its length, is converted to its end', async () => {
  const bytes = new Uint8Array(await toneRecording(3).arrayBuffer())
  for (const lengthAt of [4, 40]) bytes.fill(0xff, lengthAt, lengthAt + 4)
  await writeFile('/user/records/killed.wav', bytes)

  const [, m4aPath] = await convert('/user/records/killed.wav')

  expect((await listenTo(m4aPath)).duration).toBeCloseTo(3, 1)
})

test('an encoder that falls silent in the middle makes no file of half a recording', async () => {
  vi.stubGlobal(
    'Worker',
    class extends Worker {
      constructor(address: URL, options: WorkerOptions) {
        const tired = `import '${address}'
          const { encode } = AudioEncoder.prototype
          AudioEncoder.prototype.encode = function (sound) {
            if (sound.timestamp < 2_000_000) encode.call(this, sound)
          }`
        super(URL.createObjectURL(new Blob([tired], { type: 'text/javascript' })), options)
      }
    },
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  await writeFile('/user/records/long.wav', toneRecording(5))
  const [success, , error] = await convert('/user/records/long.wav')
  expect([success, error]).toEqual([false, expect.stringContaining('left out')])
})

test('a video gives its sound', async () => {
  const video = await film(1500)
  await writeFile('/cache/talk.webm', video)

  const { duration, loudness } = await listenTo(await saveSoundTrack('/cache/talk.webm'))

  expect(Math.abs(duration - (await mediaDuration(video)))).toBeLessThan(0.2)
  expect(loudness).toBeGreaterThan(0.05)
})

test.for([
  ['a broken recording', new Blob(['RIFF and nothing'])],
  ['an empty recording', toneRecording(0)],
  ['a missing file', undefined],
])('%s fails and leaves nothing behind', async ([name, content]) => {
  const path = `/cache/${name}.wav`
  if (content instanceof Blob) await writeFile(path, content)
  const before = filesIn('/cache')

  const [success, m4aPath, error] = await convert(path)

  expect([success, m4aPath]).toEqual([false, ''])
  expect(error).not.toBe('')
  expect(filesIn('/cache')).toEqual(before)
})

function convert(path: string) {
  return new Promise<[success: boolean, m4aPath: string, error: string]>((resolve, reject) => {
    convertWavToM4aAsync(path, (...result) => resolve(result), reject)
  })
}

/** What the camera and microphone of the test browser show and say. */
async function film(duration: number) {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true })
  const recorder = new MediaRecorder(stream)
  const video = new Promise<Blob>((resolve) => {
    recorder.addEventListener('dataavailable', ({ data }) => resolve(data))
  })
  recorder.start()
  setTimeout(() => recorder.stop(), duration)
  await video
  for (const track of stream.getTracks()) track.stop()
  return video
}

async function listenTo(path: string) {
  const bytes = await (await readFile(path)).arrayBuffer()
  const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes)
  const loudness = sound.getChannelData(0).reduce((peak, value) => Math.max(peak, value), 0)
  return { duration: sound.duration, loudness }
}
