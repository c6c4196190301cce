/*
 * Plays real sound files through the app's one player and watches its shared state. Loading and
 * jumping go on after a call returns, so the tests wait for the state to settle before they take
 * the next step. Toasts are spied on because they are how the store reports a refusal or a
 * failure. After each test the recording status goes back to idle and the player is destroyed, or
 * the next test would start from what this one left.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { uploadFiles } from '@/common/transfer/uploadTosManager'
import { setAppLocale } from '@/common/i18n'
import { userDataDir, writeFile } from '@/platform/files/files'
import { signIn } from '@/testing/signIn'
import { toneRecording } from '@/testing/tone'
import {
  AudioPlayer,
  destroyAudio,
  loadAudio,
  pauseAudio,
  playAudio,
  resumeAudio,
  seekAudio,
  setAudioSource,
  setPlaybackRate,
  toPlayablePath,
} from './audioStore'
import { recordingStatus } from './recording/recordingState'

vi.mock('@/common/toast', { spy: true })

const path = `${userDataDir}/talk.wav`

beforeEach(async () => {
  vi.mocked(showAppToast).mockReset()
  setAppLocale('en-US')
  await writeFile(path, toneRecording(60))
})

afterEach(() => {
  recordingStatus.value = 'idle'
  destroyAudio()
})

/**
 * A jump writes its target into `currentTime` at once, so a position only counts when it is beyond
 * the target and the jump is over.
 */
const isPast = (seconds: number) =>
  vi.waitFor(() => {
    expect(AudioPlayer).toMatchObject({ isPlaying: true, isPaused: false, _isChanging: false })
    expect(AudioPlayer.currentTime).toBeGreaterThan(seconds)
  })

test('a file plays, waits, goes on, jumps and keeps the chosen rate', async () => {
  setPlaybackRate(2)
  playAudio(path)
  expect(AudioPlayer).toMatchObject({ isLoading: true, isCanplay: false })
  await isPast(0)
  expect(AudioPlayer.duration).toBeCloseTo(60, 1)

  pauseAudio()
  expect(AudioPlayer).toMatchObject({ isPlaying: false, isPaused: true })
  seekAudio(30, false)
  // The same path on a usable player only clears the end mark: it stays paused at 30 instead of
  // loading anew.
  loadAudio(path)
  expect(AudioPlayer).toMatchObject({ isPaused: true, currentTime: 30, isCanplay: true })

  resumeAudio()
  await isPast(30)
  seekAudio(40)
  await isPast(40)
  expect(AudioPlayer._audioContext?.playbackRate).toBe(2)

  destroyAudio()
  expect(AudioPlayer).toMatchObject({ playbackRate: 1, duration: 0, isPlaying: false })
})

test('a player that has come to a place without sound yet says so', async () => {
  const start = vi.spyOn(HTMLMediaElement.prototype, 'play')
  playAudio(path)
  await isPast(0)
  const element = start.mock.contexts[0] as HTMLMediaElement
  element.dispatchEvent(new Event('waiting'))
  expect(AudioPlayer.isWaiting).toBe(true)
  element.dispatchEvent(new Event('playing'))
  expect(AudioPlayer.isWaiting).toBe(false)
  // No "playing" follows this time. The flag falls when a "timeupdate" brings a position beyond
  // the last one.
  element.dispatchEvent(new Event('waiting'))
  await vi.waitFor(() => expect(AudioPlayer.isWaiting).toBe(false))
})

test('a sound that no tap has asked for plays where one has already played', async () => {
  const start = vi.spyOn(HTMLMediaElement.prototype, 'play')
  onTestFinished(() => start.mockRestore())
  for (let count = 0; count < 2; count++) {
    playAudio(path)
    await isPast(0)
    destroyAudio()
  }
  // Browsers may let a page play unasked only through an element that a tap has started before, so
  // both players have to share one.
  expect(new Set(start.mock.contexts).size).toBe(1)
})

test('what has ended starts again only from where the user wants it', async () => {
  playAudio(path)
  await isPast(0)
  seekAudio(59.8)
  await vi.waitFor(() => expect(AudioPlayer.isPlayEnd).toBe(true))
  expect(AudioPlayer).toMatchObject({ isPlaying: false, isPaused: true, currentTime: 0 })
  // After the end, resumeAudio does nothing; seekAudio starts again because the sound had ended,
  // even from second 0.
  resumeAudio()
  expect(AudioPlayer.isPlaying).toBe(false)
  seekAudio(0)
  await isPast(0)
  expect(AudioPlayer.currentTime).toBeLessThan(50)
})

test('while a recording runs, nothing plays and what is loaded stays', async () => {
  playAudio(path)
  await isPast(0)
  pauseAudio()
  recordingStatus.value = 'paused'
  // A paused recording refuses as well. playAudio asks before it loads, so the old player survives
  // and the toast comes once, not a second time from loadAudio.
  playAudio(`${userDataDir}/other.wav`)
  expect(AudioPlayer._audioContext?.src).toBe(path)
  const title = 'Recording in progress. Cannot play'
  expect(showAppToast).toHaveBeenCalledExactlyOnceWith({ title, duration: 3000 })
})

test('a file that is missing says so, and plays once it is there', async () => {
  const late = `${userDataDir}/late.wav`
  playAudio(late)
  await vi.waitFor(() => expect(showAppToast).toHaveBeenCalledWith({ title: 'Playback failed' }))
  expect(AudioPlayer).toMatchObject({ isLoading: false, isPlaying: false, isCanplay: false })
  await writeFile(late, toneRecording(5))
  // The failure left the player neither playable nor loading, so the same path gets a new player
  // instead of being taken as loaded.
  playAudio(late)
  await isPast(0)
})

test('a file in a format that the browser doesn’t play says so', async () => {
  const memo = `${userDataDir}/memo.amr`
  await writeFile(memo, `#!AMR\n${'<'.repeat(3200)}`)
  playAudio(memo)
  const title = 'This browser can’t play this audio format'
  await vi.waitFor(() => expect(showAppToast).toHaveBeenCalledWith({ title, duration: 3000 }))
  expect(AudioPlayer).toMatchObject({ isLoading: false, isPlaying: false, isCanplay: false })
})

test('a sound that never comes is given up', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The address never reaches the element, so neither "canplay" nor "error" comes and only the
  // load timer can end the wait, at 59 + 1 = 60 seconds. The fake timers have to be in place
  // before playAudio sets it.
  vi.spyOn(HTMLMediaElement.prototype, 'src', 'set').mockImplementationOnce(() => {})
  playAudio('https://example.com/silent.mp3')
  await vi.advanceTimersByTimeAsync(59_000)
  expect(AudioPlayer.isLoading).toBe(true)
  await vi.advanceTimersByTimeAsync(1000)
  expect(AudioPlayer.isLoading).toBe(false)
  expect(showAppToast).toHaveBeenCalledOnce()
})

test('a recording that doesn’t tell its length has one, and plays from its start', async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const recorder = new MediaRecorder(stream)
  const recorded = new Promise<Blob>((resolve) => {
    // Started without a time slice, the recorder hands over its data in one piece when it stops.
    recorder.addEventListener('dataavailable', ({ data }) => resolve(data))
  })
  recorder.start()
  setTimeout(() => recorder.stop(), 2000)
  await writeFile(`${userDataDir}/memo.webm`, await recorded)
  playAudio(`${userDataDir}/memo.webm`)
  await isPast(0)
  expect(AudioPlayer.duration).toBeGreaterThan(1)
  expect(AudioPlayer.duration).toBeLessThan(4)
  expect(AudioPlayer.currentTime).toBeLessThan(1.5)
})

/**
 * Each step needs the one before: the upload gives the key, the key makes the record, and the
 * record's detail holds the signed address.
 */
async function newRecord(filePath: string) {
  await signIn()
  const [upload] = await uploadFiles([{ filePath, name: 'Talk', id: '1', type: 'original' }])
  const task = { oss_key: upload?.key, filename: 'Talk', source: 'upload' }
  const made = await apiRequest({ url: 'api/upload-v2', method: 'POST', data: task })
  const { public_id } = made.data as { public_id: string }
  const detail = await apiRequest({ url: `api/audio-detail/${public_id}`, method: 'GET' })
  const { file_public_url: address } = detail.data as { file_public_url: string }
  return { public_id, address }
}

/** First quiet, then busy: 900 frames of 32 kbit/s and 300 of 320, each of 26 ms. */
function unevenMp3() {
  const quiet = new Uint8Array(104)
  const busy = new Uint8Array(1044)
  quiet.set([0xff, 0xfb, 0x10, 0xc4])
  busy.set([0xff, 0xfb, 0xe0, 0xc4])
  return new Blob(Array.from({ length: 1200 }, (_, at) => (at < 900 ? quiet : busy)))
}

test.for(['on the phone', 'at the service'])(
  'an MP3 file %s whose bit rate changes is as long as it sounds',
  async (place) => {
    const talk = `${userDataDir}/talk.mp3`
    await writeFile(talk, unevenMp3())
    playAudio(place === 'on the phone' ? talk : (await newRecord(talk)).address)
    await isPast(0)
    // 1200 frames of a good 26 ms make 31.35 seconds. Reckoned from the size, 406,800 bytes at the
    // 32 kbit/s of the first frames, it would be about 102.
    expect(AudioPlayer.duration).toBeCloseTo(31.35, 1)
    seekAudio(30.5)
    await vi.waitFor(() => expect(AudioPlayer.isPlayEnd).toBe(true), 4000)
  },
)

test('a record of the service plays on when its signed address has expired', async () => {
  const { public_id, address } = await newRecord(path)
  setAudioSource(0, `file-card:all:${public_id}`)
  // The expired address fails first. recover then asks for a new one by the source set above,
  // which therefore has to be there before playing, and shows no toast if that works.
  playAudio(address.replace(/expires=\d+/, 'expires=1700000000'))
  await isPast(0)
  expect(AudioPlayer._audioContext?.src).toBe(address)
  seekAudio(30)
  await isPast(30)
  expect(showAppToast).not.toHaveBeenCalled()
})

// The last "/files/" decides: "files/a/files/talk.m4a" becomes "talk.m4a", while
// "files/records/talk.m4a" keeps its folder. A path with nothing behind "files/", outside the
// app's data or on the web comes back untouched, scheme included.
test.for<[string, string]>([
  ['/data/user/0/app.voxiny/files/a/files/talk.m4a', `${userDataDir}/talk.m4a`],
  ['file:///data/data/app.voxiny/files/records/talk.m4a', `${userDataDir}/records/talk.m4a`],
  ['data/user/0/app.voxiny/files/talk.m4a', `${userDataDir}/talk.m4a`],
  ['/data/user/0/app.voxiny/files/', '/data/user/0/app.voxiny/files/'],
  ['file:///sdcard/files/talk.m4a', 'file:///sdcard/files/talk.m4a'],
  ['https://example.com/data/data/files/talk', 'https://example.com/data/data/files/talk'],
  ['', ''],
])('the path %s plays from %s', ([stored, playable]) => {
  expect(toPlayablePath(stored)).toBe(playable)
})
