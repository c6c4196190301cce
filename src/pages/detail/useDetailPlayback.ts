import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { stripUrlQuery } from '@/common/records/soundAddress'
import {
  AudioPlayer,
  destroyAudio,
  loadAudio,
  pauseAudio,
  resumeAudio,
  seekAudio,
  setAudioSource,
  toPlayablePath,
} from '@/store/audioStore'
import { recordingStatus } from '@/store/recording/recordingState'

/** The sound of the record on the page. Times are in seconds. */
export interface PlaybackTarget {
  id: string
  url: string
  duration: number
}

interface DetailPlaybackHost {
  /** Changes with the user and the space. */
  identity: () => string
  /** Whether the user sees the transcript, which is where the sound is played. */
  active: () => boolean
  target: () => PlaybackTarget | null
}

/** Tells the transcript to go where the user wants to hear. Each has a number of its own. */
interface SeekRequest {
  sequence: number
  seconds: number
}

/** What the shared player held when this page took it. */
interface Claim {
  id: string
  identity: string
  /** Without its signature, which changes. */
  url: string
  context: typeof AudioPlayer._audioContext
}

interface PendingSeek {
  claim: Claim
  seconds: number
  autoplay: boolean
}

/** Whose page has the shared player: two pages of records never touch each other's sound. */
const activeDetailPlayback = shallowRef<object>()

/** Plays the sound of a record with the app's one player. */
export function useDetailPlayback(host: DetailPlaybackHost) {
  const owner = {}
  const isDisposed = ref(false)
  const claim = shallowRef<Claim>()
  /** Waits until the player can play. */
  const pending = shallowRef<PendingSeek>()
  /** Where the sound goes on; a silent player may report older positions. */
  const paused = shallowRef<PendingSeek>()
  /** Under the user's finger. */
  const preview = ref<number>()
  const seekRequest = shallowRef<SeekRequest>()
  let sequence = 0

  const url = computed(() => toPlayablePath(host.target()?.url ?? ''))
  const isUsable = () => !isDisposed.value && host.active() && url.value !== ''
  const isRecording = () => recordingStatus.value !== 'idle'

  const isValid = (claimed: Claim | undefined) =>
    claimed !== undefined &&
    activeDetailPlayback.value === owner &&
    url.value !== '' &&
    claimed.id === host.target()?.id &&
    claimed.identity === host.identity() &&
    claimed.url === stripUrlQuery(url.value) &&
    claimed.context === AudioPlayer._audioContext &&
    claimed.url === stripUrlQuery(AudioPlayer._audioContext?.src ?? '')

  const sourceMatches = computed(() => {
    const context = AudioPlayer._audioContext
    if (isDisposed.value || !url.value || !context) return false
    return claim.value ? isValid(claim.value) : context.src === url.value
  })

  const duration = computed(() => {
    const known = host.target()?.duration || (sourceMatches.value ? AudioPlayer.duration : 0)
    return Number.isFinite(known) ? Math.max(0, known) : 0
  })
  const currentTime = computed(() => {
    if (preview.value !== undefined && !isDisposed.value && host.active()) return preview.value
    const wanted = pending.value ?? (AudioPlayer.isPlaying ? undefined : paused.value)
    if (wanted && isValid(wanted.claim)) return wanted.seconds
    return sourceMatches.value ? AudioPlayer.currentTime : 0
  })

  const clamped = (seconds: number) =>
    Math.max(0, duration.value ? Math.min(seconds, duration.value) : seconds)

  function clearTransients() {
    pending.value = undefined
    paused.value = undefined
    preview.value = undefined
    seekRequest.value = undefined
  }

  function take(context: Claim['context']): Claim {
    const { id = '' } = host.target() ?? {}
    const taken = { id, identity: host.identity(), url: stripUrlQuery(url.value), context }
    claim.value = taken
    activeDetailPlayback.value = owner
    setAudioSource(0, 'detail')
    return taken
  }

  /** Gives the player up, unless somebody else has it by now. */
  function release() {
    const released = claim.value
    claim.value = undefined
    const isOurs =
      released !== undefined &&
      activeDetailPlayback.value === owner &&
      released.context === AudioPlayer._audioContext &&
      AudioPlayer.source === 'detail'
    if (!isOurs) return
    activeDetailPlayback.value = undefined
    const { playbackRate } = AudioPlayer
    destroyAudio()
    AudioPlayer.playbackRate = playbackRate
  }

  function applyPending() {
    const wanted = pending.value
    if (!wanted || !AudioPlayer.isCanplay) return
    pending.value = undefined
    if (!isUsable() || isRecording() || !isValid(wanted.claim)) return
    AudioPlayer.source = 'detail'
    if (!wanted.autoplay && !AudioPlayer.isPlaying) paused.value = wanted
    seekAudio(wanted.seconds, wanted.autoplay)
  }

  /** Has the player hold this sound; undefined when it can't. */
  function claimPlayer(): Claim | undefined {
    const isHeld = () => AudioPlayer._audioContext?.src === url.value
    if (claim.value?.context === AudioPlayer._audioContext && !isValid(claim.value)) release()
    if ((sourceMatches.value || isHeld()) && !AudioPlayer.isCanplay && !AudioPlayer.isLoading) {
      // It has failed, and only a new one loads again.
      take(AudioPlayer._audioContext)
      release()
    }
    if (!sourceMatches.value) {
      pauseAudio()
      setAudioSource(0, '')
      Object.assign(AudioPlayer, { currentTime: 0, startTime: 0, isPlaying: false, isPaused: true })
      loadAudio(url.value)
    }
    const context = AudioPlayer._audioContext
    const isSame = context && stripUrlQuery(context.src) === stripUrlQuery(url.value)
    return isSame ? take(context) : undefined
  }

  function seekTo(seconds: number, autoplay: boolean) {
    if (!isUsable() || !Number.isFinite(seconds)) return
    clearTransients()
    // The player tells the user why it doesn't play then.
    if (isRecording()) return loadAudio(url.value)
    AudioPlayer.startTime = 0
    const taken = claimPlayer()
    if (!taken) return
    const wanted = { claim: taken, seconds: clamped(seconds), autoplay }
    pending.value = wanted
    if (autoplay) requestSeek(wanted.seconds)
    applyPending()
  }

  function requestSeek(seconds: number) {
    seekRequest.value = { sequence: ++sequence, seconds }
  }

  /** Shows a position while the finger looks for it. */
  function previewSeek(seconds: number) {
    if (!isUsable() || isRecording() || !Number.isFinite(seconds)) return
    clearTransients()
    preview.value = clamped(seconds)
    requestSeek(preview.value)
  }

  function toggle() {
    if (isDisposed.value || !host.active()) return
    const wanted = pending.value
    if (sourceMatches.value && AudioPlayer.isPlaying) {
      clearTransients()
      pauseAudio()
    } else if (wanted) {
      // It is still loading: the position stays, and whether it starts is what changes.
      pending.value = { ...wanted, autoplay: !wanted.autoplay }
    } else if (paused.value && isValid(paused.value.claim)) seekTo(paused.value.seconds, true)
    else if (canResume()) {
      take(AudioPlayer._audioContext)
      resumeAudio()
    } else seekTo(AudioPlayer.isPlayEnd ? 0 : currentTime.value, true)
  }

  function canResume() {
    const { isCanplay, isPaused, isPlayEnd } = AudioPlayer
    return !isRecording() && sourceMatches.value && isCanplay && isPaused && !isPlayEnd
  }

  function pause() {
    clearTransients()
    const held = claim.value
    const isOurs =
      activeDetailPlayback.value === owner && held?.context === AudioPlayer._audioContext
    if (isOurs && held?.url === stripUrlQuery(held?.context?.src ?? '')) pauseAudio()
  }

  function dispose() {
    if (isDisposed.value) return
    isDisposed.value = true
    clearTransients()
    release()
  }

  watch([() => AudioPlayer.isCanplay, () => AudioPlayer.isLoading], ([isCanplay, isLoading]) => {
    if (isCanplay) applyPending()
    else if (!isLoading) clearTransients()
  })
  // At once: nothing of the last record or space may reach the player any more.
  watch(
    [host.identity, () => host.target()?.id, () => stripUrlQuery(url.value)],
    () => {
      clearTransients()
      if (claim.value && !isValid(claim.value)) release()
    },
    { flush: 'sync' },
  )
  watch([host.active, recordingStatus], clearTransients, { flush: 'sync' })
  onScopeDispose(dispose)

  return {
    currentTime,
    duration,
    playing: computed(() => sourceMatches.value && AudioPlayer.isPlaying),
    loading: computed(
      () => sourceMatches.value && (AudioPlayer.isLoading || AudioPlayer.isWaiting),
    ),
    sourceMatches,
    seekRequest,
    previewSeek,
    seek: (seconds: number) => seekTo(seconds, true),
    seekCitation: (seconds: number) => seekTo(seconds, false),
    shift: (difference: number) => seekTo(currentTime.value + difference, true),
    toggle,
    pause,
    dispose,
  }
}

export type DetailPlayback = ReturnType<typeof useDetailPlayback>
