import { asFailure } from '../failure'
import { fileAddress, readFile } from '../files/files'
import { pathOfAddress } from '../files/paths'
import { isWebAddress } from '../webAddress'
import { playsIndexed, soundIndex } from './soundIndex'

export interface SoundPlayer {
  /** A file of the phone or a web address. A new one is loaded at once. */
  src: string
  playbackRate: number
  /** In seconds; 0 until it is known. */
  readonly duration: number
  readonly currentTime: number
  /** False when the phone refuses. */
  play: () => Promise<boolean>
  pause: () => void
  seek: (seconds: number) => void
  /** After an error: the sound is there, but the browser can't play it. */
  isUnplayable: () => Promise<boolean>
  /** After this, nothing more is heard of it. */
  destroy: () => void
}

const passedOn = ['canplay', 'play', 'waiting', 'playing', 'pause', 'ended', 'timeupdate'] as const

export type SoundEvent = (typeof passedOn)[number] | 'error'

/** Each player takes it over from the last one: Safari lets it play on its own after the first tap. */
const element = new Audio()

/**
 * Plays one sound, and no other than the newest player does. Browsers decide by themselves about the
 * mute switch, the loudspeaker and the sounds of other apps.
 */
export function createSoundPlayer(onEvent: (event: SoundEvent, errMsg: string) => void) {
  const life = new AbortController()
  let source = ''
  /** Some files don't tell how long they are. Their end does, and a look there is nobody's business. */
  let isMeasuring = false

  for (const event of passedOn) {
    listen(event, () => {
      if (!isMeasuring) onEvent(event, '')
    })
  }
  listen('error', () => onEvent('error', element.error?.message || 'the sound is not playable'))
  listen('loadedmetadata', () => {
    isMeasuring = element.duration === Infinity
    if (isMeasuring) element.currentTime = Number.MAX_SAFE_INTEGER
  })
  listen('seeked', () => {
    if (!isMeasuring) return
    isMeasuring = element.currentTime > 0
    if (isMeasuring) element.currentTime = 0
    else onEvent('canplay', '')
  })

  function listen(event: keyof HTMLMediaElementEventMap, listener: () => void) {
    element.addEventListener(event, listener, { signal: life.signal })
  }

  async function load() {
    const wanted = source
    try {
      const address = isWebAddress(wanted) ? wanted : await addressOfFile(pathOfAddress(wanted))
      if (wanted === source && !life.signal.aborted) element.src = address
    } catch (reason) {
      if (wanted === source && !life.signal.aborted) onEvent('error', asFailure(reason).errMsg)
    }
  }

  async function addressOfFile(path: string) {
    const file = await readFile(path)
    const index = playsIndexed(navigator.userAgent) && (await soundIndex(piecesOf(file)))
    if (!index || life.signal.aborted) return fileAddress(path)
    const address = URL.createObjectURL(new Blob([index, file], { type: 'audio/mp4' }))
    life.signal.addEventListener('abort', () => URL.revokeObjectURL(address))
    return address
  }

  const player: SoundPlayer = {
    get src() {
      return source
    },
    set src(next) {
      source = next
      isMeasuring = false
      // In the tap itself, for Safari: the address of a file comes too late.
      element.load()
      void load()
    },
    get playbackRate() {
      return element.playbackRate
    },
    set playbackRate(rate) {
      // A new source starts with the default.
      element.defaultPlaybackRate = rate
      element.playbackRate = rate
    },
    get duration() {
      return Number.isFinite(element.duration) ? element.duration : 0
    },
    get currentTime() {
      return element.currentTime
    },
    async play() {
      try {
        await element.play()
        return true
      } catch (reason) {
        // A pause or a new source came first, which is no refusal.
        return reason instanceof DOMException && reason.name === 'AbortError'
      }
    },
    pause: () => element.pause(),
    seek(seconds) {
      element.currentTime = seconds
    },
    async isUnplayable() {
      // It is also this error when a server refuses the sound.
      if (element.error?.code !== MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED) return false
      try {
        const { ok, body } = await fetch(element.src, { signal: AbortSignal.timeout(5000) })
        void body?.cancel()
        return ok
      } catch {
        return false
      }
    },
    destroy() {
      life.abort()
      element.pause()
      element.removeAttribute('src')
      element.load()
    },
  }
  return player
}

/** Much faster than slices. Older browsers have no loop over a stream. */
async function* piecesOf(file: Blob) {
  const reader = file.stream().getReader()
  try {
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return
      yield value
    }
  } finally {
    reader.cancel().catch(() => {})
  }
}
