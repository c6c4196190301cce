/*
 * Drives the playback of a detail page against the app's one shared player, with generated sound
 * files of a minute each. Each playback lives in an effect scope of its own and reads its host
 * from one reactive page object, so a test acts by changing that object or by calling the
 * playback. Since the player outlives a test, the scopes are stopped and the player destroyed
 * after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, reactive, type EffectScope } from 'vue'
import { userDataDir, writeFile } from '@/platform/files/files'
import { AudioPlayer, destroyAudio, setPlaybackRate } from '@/store/audioStore'
import { recordingStatus } from '@/store/recording/recordingState'
import { toneRecording } from '@/testing/tone'
import { useDetailPlayback, type PlaybackTarget } from './useDetailPlayback'

const talk = `${userDataDir}/talk.wav`
const other = `${userDataDir}/other.wav`

/**
 * Reactive, because the playback watches these values: an assignment in a test reaches it at once,
 * without a tick between.
 */
const page = reactive({
  identity: 'one',
  isActive: true,
  target: null as PlaybackTarget | null,
})
const scopes: EffectScope[] = []

function openPlayback() {
  const scope = effectScope()
  scopes.push(scope)
  // Watchers and the disposal hook attach to the scope they are made in, so stopping it disposes
  // of the playback.
  const playback = scope.run(() =>
    useDetailPlayback({
      identity: () => page.identity,
      active: () => page.isActive,
      target: () => page.target,
    }),
  )
  if (!playback) throw new Error('The scope has ended.')
  return playback
}

beforeEach(async () => {
  await writeFile(talk, toneRecording(60))
  await writeFile(other, toneRecording(60))
  Object.assign(page, {
    identity: 'one',
    isActive: true,
    target: { id: 'aud_1', url: talk, duration: 60 },
  })
})

afterEach(() => {
  // `splice(0)` empties the list while handing it over, so the next test starts with none. The
  // scopes go first, so each playback can still give up the player it holds.
  for (const scope of scopes.splice(0)) scope.stop()
  recordingStatus.value = 'idle'
  destroyAudio()
})

test('a place is shown at once and heard as soon as the sound is there', async () => {
  const playback = openPlayback()
  playback.seek(30)
  expect(playback.currentTime.value).toBe(30)
  expect(playback.seekRequest.value).toMatchObject({ seconds: 30 })
  await vi.waitFor(() => expect(playback.playing.value).toBe(true))
  await vi.waitFor(() => expect(playback.currentTime.value).toBeGreaterThan(30))

  // From just over 30 this would be past 130, but it is held to the duration of 60, which brings
  // the sound to its end.
  playback.shift(100)
  await vi.waitFor(() => expect(AudioPlayer.isPlayEnd).toBe(true))
  // After the end a start goes back to 0, hence a time below 30.
  playback.toggle()
  await vi.waitFor(() => expect(playback.playing.value).toBe(true))
  expect(playback.currentTime.value).toBeLessThan(30)
})

test('a start that is taken back while the sound loads keeps its place', async () => {
  const playback = openPlayback()
  playback.seek(20)
  // The sound isn't there yet, so this turns the waiting seek from one that plays into one that
  // only sets the place.
  playback.toggle()
  await vi.waitFor(() => expect(AudioPlayer.isCanplay).toBe(true))
  await vi.waitFor(() => expect(AudioPlayer.currentTime).toBe(20))
  expect(playback.playing.value).toBe(false)
  // Starts from the place kept at 20.
  playback.toggle()
  await vi.waitFor(() => expect(playback.playing.value).toBe(true))
  expect(playback.currentTime.value).toBeGreaterThanOrEqual(20)
})

test('a citation is found without a sound, and played from there', async () => {
  const playback = openPlayback()
  playback.seekCitation(12)
  // Only a seek that plays asks the transcript to scroll; a citation leaves the request empty.
  expect(playback.seekRequest.value).toBeUndefined()
  await vi.waitFor(() => expect(AudioPlayer.currentTime).toBe(12))
  expect(playback).toMatchObject({ playing: { value: false }, currentTime: { value: 12 } })
  playback.toggle()
  await vi.waitFor(() => expect(playback.currentTime.value).toBeGreaterThan(12))
  expect(playback.currentTime.value).toBeLessThan(30)
})

test('the finger on the slider moves the page, not the player', () => {
  const playback = openPlayback()
  playback.previewSeek(90)
  // Held to the duration: 90 becomes 60.
  expect(playback.currentTime.value).toBe(60)
  // A preview doesn't claim the player, so no audio context has been made.
  expect(AudioPlayer._audioContext).toBeUndefined()
  page.isActive = false
  expect(playback.currentTime.value).toBe(0)
})

test('another record or space gives the player up and keeps the rate', async () => {
  const playback = openPlayback()
  playback.seek(5)
  setPlaybackRate(1.25)
  await vi.waitFor(() => expect(playback.playing.value).toBe(true))
  page.identity = 'two'
  // Needs no wait, since the player is released within the change of identity. The rate is read
  // before the player is destroyed and put back afterwards.
  expect(AudioPlayer).toMatchObject({ isPlaying: false, source: '', playbackRate: 1.25 })
  expect(playback.currentTime.value).toBe(0)

  playback.seek(5)
  const second = openPlayback()
  // Both playbacks read this target, so the first gives up its claim here. Its disposal below must
  // then leave the second one's sound alone.
  page.target = { id: 'aud_2', url: other, duration: 60 }
  second.seek(7)
  playback.dispose()
  expect(AudioPlayer._audioContext?.src).toBe(other)
  expect(second.currentTime.value).toBe(7)
})

test('nothing plays into a recording', () => {
  const playback = openPlayback()
  recordingStatus.value = 'recording'
  // During a recording both calls end before the player is claimed.
  playback.seek(5)
  playback.toggle()
  expect(AudioPlayer._audioContext).toBeUndefined()
})
