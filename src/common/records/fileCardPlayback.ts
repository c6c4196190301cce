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
import { formatCardClock } from '../time'
import type { HomeListItem } from './homeListItem'

/** What the player does with the record of a card. */
export interface CardPlayback {
  /** The player holds this record. */
  playbackActive: boolean
  playing: boolean
  loading: boolean
  seekable: boolean
  durationSeconds: number
  elapsed: string
  duration: string
  /** In percent. */
  progress: number
}

type Item = Pick<HomeListItem, 'id' | 'durationSeconds' | 'canPlay' | 'audioUrl'>

/**
 * Lets the cards of one list play with the app's one player. `scope` names the list: a card of
 * another list or space never counts as the playing one.
 */
export function createFileCardPlayback(scope: () => string) {
  /** The card that this list has played last. */
  let lastTag = ''

  const tagOf = ({ id }: Item) =>
    `file-card:${encodeURIComponent(scope())}:${encodeURIComponent(id)}`
  const isActive = (item: Item) => AudioPlayer.source === tagOf(item)

  const lengthOf = (item: Item) => {
    const known = isActive(item) && AudioPlayer.duration > 0
    return Math.max(0, known ? AudioPlayer.duration : item.durationSeconds)
  }

  function present<Shown extends Item>(item: Shown): Shown & CardPlayback {
    const playbackActive = isActive(item)
    const length = lengthOf(item)
    const elapsed = playbackActive ? Math.min(Math.max(0, AudioPlayer.currentTime), length) : 0
    return {
      ...item,
      playbackActive,
      playing: playbackActive && AudioPlayer.isPlaying,
      loading: playbackActive && (AudioPlayer.isLoading || AudioPlayer.isWaiting),
      seekable: playbackActive && AudioPlayer.isCanplay && length > 0,
      durationSeconds: length,
      elapsed: formatCardClock(elapsed),
      duration: formatCardClock(length),
      progress: length ? (elapsed / length) * 100 : 0,
    }
  }

  function toggle(item: Item) {
    if (!item.canPlay || !item.audioUrl) return
    // The player tells the user why it doesn't play then.
    if (recordingStatus.value !== 'idle') return playAudio(item.audioUrl)
    if (!isActive(item)) return start(item)
    // It must not begin to play after this tap.
    if (AudioPlayer.isLoading) reset()
    else if (AudioPlayer.isPlaying) pauseAudio()
    else if (!AudioPlayer.isCanplay) start(item)
    else if (AudioPlayer.isPlayEnd) seekAudio(0)
    else resumeAudio()
  }

  function start(item: Item, startTime = 0) {
    destroyAudio()
    lastTag = tagOf(item)
    setAudioSource(0, lastTag)
    Object.assign(AudioPlayer, { currentTime: startTime, duration: 0, startTime })
    playAudio(item.audioUrl)
  }

  /**
   * For a card that has left the list: nobody could pause it any more. What it plays goes on with the
   * card that stands for the same record now.
   */
  function handOver(item: Item, successor?: Item) {
    if (!isActive(item)) return
    const { isPlaying, currentTime } = AudioPlayer
    if (isPlaying && successor?.canPlay) start(successor, currentTime)
    else reset()
  }

  function seek(item: Item, { id, progress }: { id: string; progress: number }) {
    const length = lengthOf(item)
    if (id !== item.id || !isActive(item) || !AudioPlayer.isCanplay) return
    if (!Number.isFinite(progress) || !length) return
    seekAudio((Math.min(100, Math.max(0, progress)) / 100) * length)
  }

  /** Gives the player up, unless somebody else has it by now. */
  function reset() {
    if (lastTag && AudioPlayer.source === lastTag) {
      destroyAudio()
      setAudioSource(0, '')
    }
    lastTag = ''
  }

  return { present, toggle, seek, handOver, reset }
}
