import { computed, nextTick, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { sentenceKey } from '@/common/detail/transcriptSentences'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { heardSentence } from './heardSentence'
import type { TranscriptPlayback } from './transcriptView'

/** In ms. */
const tickLasts = 100
const tapLasts = 3000

interface FollowedTranscript {
  sentences: () => readonly TranscriptSentence[]
  /** None is missing. */
  isWhole: () => boolean
  playback: () => TranscriptPlayback
  /** The transcript is in view. */
  isActive: () => boolean
  /** A finger moves the list: it isn't taken away from under it. */
  isTouched: () => boolean
  /** Brings a sentence to the top of the view. */
  show: (sentence: TranscriptSentence) => void
}

/** Marks the sentence that is heard and keeps it in view, until the user looks elsewhere. */
export function useTranscriptFollow(transcript: FollowedTranscript) {
  const current = shallowRef<TranscriptSentence | null>(null)
  /** In seconds. */
  const playTime = ref(0)
  /** The user has scrolled to another place while the sound goes on. */
  const isAway = ref(false)
  /** Stays marked until the player has arrived there. */
  let tapped: { sentence: TranscriptSentence; time: number } | undefined
  let tapTimer: ReturnType<typeof setTimeout> | undefined
  let lastTick = -Infinity
  /** The step on to the next sentence. */
  let frame = 0

  const isMoving = () => transcript.playback().isPlaying || transcript.playback().isChanging

  function hear(seconds: number) {
    const sentences = transcript.sentences()
    const heard = heardSentence(sentences, seconds * 1000)
    const isOnItsWay =
      !transcript.isWhole() && heard === sentences.at(-1) && seconds * 1000 > (heard?.endtime ?? 0)
    playTime.value = seconds
    current.value = isOnItsWay ? null : heard
  }

  /** As the sound goes on. */
  function followOn() {
    if (isMoving() && !isAway.value && !transcript.isTouched()) showCurrent()
  }

  function showCurrent() {
    if (current.value && transcript.isActive()) transcript.show(current.value)
  }

  function forgetTap() {
    clearTimeout(tapTimer)
    tapped = undefined
  }

  /** Goes to what is heard and stays with it. */
  function follow() {
    isAway.value = false
    if (!transcript.sentences().length) return
    if (!tapped) hear(transcript.playback().currentTime)
    showCurrent()
  }

  /** At once, before the player has moved. */
  function goTo(sentence: TranscriptSentence, time: number) {
    forgetTap()
    tapped = { sentence, time }
    tapTimer = setTimeout(forgetTap, tapLasts)
    isAway.value = false
    current.value = sentence
    void nextTick(showCurrent)
  }

  watch(
    () => transcript.playback().currentTime,
    (seconds) => {
      const now = performance.now()
      if (!isMoving() || now - lastTick < tickLasts) return
      lastTick = now
      const time = seconds * 1000
      playTime.value = seconds
      const isThere = tapped && time >= tapped.time - 300 && time <= tapped.time + tapLasts
      if (isThere) forgetTap()
      else if (!tapped) hear(seconds)
    },
  )

  watch(current, (sentence, before) => {
    if (!sentence || (before && sentenceKey(sentence) === sentenceKey(before))) return
    cancelAnimationFrame(frame)
    // Marked in one frame, and moved in the next: both are too much for one on a slow phone.
    frame = requestAnimationFrame(() => (frame = requestAnimationFrame(followOn)))
  })

  watch(
    () => transcript.playback().isPlaying,
    (isPlaying) => {
      if (isPlaying && !isAway.value) follow()
      if (!isPlaying && !transcript.playback().isChanging) isAway.value = false
    },
  )

  let handledRequest = 0
  watch(
    () => {
      const request = transcript.playback().seekRequest
      return request && transcript.isActive() && transcript.sentences().length ? request : null
    },
    (request) => {
      if (!request || request.sequence === handledRequest) return
      handledRequest = request.sequence
      isAway.value = false
      playTime.value = request.seconds
      const isOfTap = tapped && Math.abs(tapped.time - request.seconds * 1000) < 1
      if (!isOfTap) {
        forgetTap()
        hear(request.seconds)
      }
      showCurrent()
    },
    { immediate: true },
  )

  watch(transcript.sentences, (sentences, before) => {
    if (!before.length || !sentences.length) {
      forgetTap()
      current.value = null
      playTime.value = 0
    }
    if (sentences.length && isMoving()) hear(transcript.playback().currentTime)
  })

  onBeforeUnmount(() => {
    forgetTap()
    cancelAnimationFrame(frame)
  })

  return {
    currentKey: computed(() => (current.value ? sentenceKey(current.value) : '')),
    playTime,
    isAway,
    isMoving,
    follow,
    goTo,
    mark: (sentence: TranscriptSentence | null) => (current.value = sentence),
  }
}
