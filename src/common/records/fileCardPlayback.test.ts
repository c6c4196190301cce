/*
 * Checks what the cards of a list ask of the app's one player and what they show of it. The
 * player's operations are replaced by stubs that do nothing, whereas `setAudioSource` stays real:
 * `AudioPlayer.source` follows the cards, but whether it plays or loads is set by the tests.
 * `asked` empties the record of calls, so each expectation covers only what came since the last
 * one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  AudioPlayer,
  destroyAudio,
  pauseAudio,
  playAudio,
  resumeAudio,
  seekAudio,
  setAudioSource,
} from '@/store/audioStore'
import { recordingStatus } from '@/store/recording/recordingState'
import { createFileCardPlayback } from './fileCardPlayback'

vi.mock('@/store/audioStore', { spy: true })

const card = { id: 'aud_1', durationSeconds: 100, canPlay: true, audioUrl: 'https://example.com/1' }
const other = { ...card, id: 'aud_2', audioUrl: 'https://example.com/2' }

const operations = { playAudio, pauseAudio, resumeAudio, seekAudio, destroyAudio }

/** What the player was asked for since the last time. */
function asked() {
  // The result is in the order of `operations`, not of time: `playAudio` stands before
  // `destroyAudio`, although a card that starts destroys first.
  return Object.entries(operations).flatMap(([name, operation]) => {
    const calls = vi.mocked(operation).mock.calls.map((given) => [name, ...given].join(' '))
    vi.mocked(operation).mockClear()
    return calls
  })
}

beforeEach(() => {
  for (const operation of Object.values(operations)) {
    vi.mocked(operation)
      .mockImplementation(() => {})
      .mockClear()
  }
  recordingStatus.value = 'idle'
  setAudioSource(0, '')
  Object.assign(AudioPlayer, { isCanplay: false, isPlaying: false, isLoading: false })
  Object.assign(AudioPlayer, { isPlayEnd: false, duration: 0, currentTime: 0 })
})

test('a tap starts a card, pauses it, goes on with it and plays it once more', () => {
  const { toggle } = createFileCardPlayback(() => 'home')
  toggle(card)
  expect(asked()).toEqual(['playAudio https://example.com/1', 'destroyAudio'])
  // The changes add up. In the last step `isPlayEnd` is still true, yet the card starts anew,
  // because `toggle` looks at `isCanplay` first.
  for (const [change, operation] of [
    [{ isCanplay: true, isPlaying: true }, ['pauseAudio']],
    [{ isPlaying: false }, ['resumeAudio']],
    [{ isPlayEnd: true }, ['seekAudio 0']],
    // It could not be played.
    [{ isCanplay: false }, ['playAudio https://example.com/1', 'destroyAudio']],
  ] as const) {
    Object.assign(AudioPlayer, change)
    toggle(card)
    expect(asked()).toEqual(operation)
  }
  toggle({ ...other, canPlay: false })
  expect(asked()).toEqual([])
  toggle(other)
  expect(asked()).toEqual(['playAudio https://example.com/2', 'destroyAudio'])
  // It is still loading: its user doesn't want to hear it any more.
  AudioPlayer.isLoading = true
  toggle(other)
  expect(asked()).toEqual(['destroyAudio'])
  expect(AudioPlayer.source).toBe('')
})

test('while something is recorded, the player refuses and nothing else changes', () => {
  const { toggle } = createFileCardPlayback(() => 'home')
  recordingStatus.value = 'recording'
  toggle(card)
  // `toggle` leaves before it would destroy what is there or set a source, so the refused card
  // never becomes the active one.
  expect(asked()).toEqual(['playAudio https://example.com/1'])
  expect(AudioPlayer.source).toBe('')
})

test('only the card that plays, in its own list, shows where the player is', () => {
  let scope = 'home:1'
  const { present, toggle, seek } = createFileCardPlayback(() => scope)
  toggle(card)
  // The player's 200 seconds replace the card's 100, so 50 seconds are 25 percent. The other card
  // keeps its own length, 01:40.
  Object.assign(AudioPlayer, { isCanplay: true, duration: 200, currentTime: 50 })
  const clock = { elapsed: '00:50', duration: '03:20', progress: 25, seekable: true }
  expect(present(card)).toMatchObject({ playbackActive: true, ...clock })
  expect(present(other)).toMatchObject({
    playbackActive: false,
    elapsed: '00:00',
    duration: '01:40',
  })

  asked()
  // 150 percent is cut to 100, which is second 200; NaN and a card that doesn't play are ignored.
  seek(card, { id: card.id, progress: 150 })
  seek(card, { id: card.id, progress: NaN })
  seek(other, { id: other.id, progress: 10 })
  expect(asked()).toEqual(['seekAudio 200'])
  // The scope is part of a card's tag, so the same id no longer matches the player's source.
  scope = 'home:2'
  expect(present(card).playbackActive).toBe(false)
})

test('a record that is uploaded while it plays goes on with its new card, or ends', () => {
  const { toggle, handOver } = createFileCardPlayback(() => 'home')
  toggle(card)
  Object.assign(AudioPlayer, { isPlaying: true, currentTime: 50 })
  asked()
  handOver(other)
  expect(asked()).toEqual([])
  // The successor starts at second 50, where the old card was; without a successor, as below, the
  // player is given up.
  handOver(card, other)
  expect(asked()).toEqual(['playAudio https://example.com/2', 'destroyAudio'])
  expect(AudioPlayer).toMatchObject({ source: 'file-card:home:aud_2', startTime: 50 })
  handOver(other)
  expect(asked()).toEqual(['destroyAudio'])
  expect(AudioPlayer.source).toBe('')
})

test('a list that gives up the player leaves that of another list alone', () => {
  const home = createFileCardPlayback(() => 'home')
  const search = createFileCardPlayback(() => 'search')
  home.toggle(card)
  search.toggle(card)
  asked()
  // The source now carries the tag of the search list, so this only makes the home list forget its
  // card.
  home.reset()
  expect(asked()).toEqual([])
  search.reset()
  expect(asked()).toEqual(['destroyAudio'])
  expect(AudioPlayer.source).toBe('')
})
