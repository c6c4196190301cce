/** An open transcription socket. */
export interface SoundReceiver {
  /** False when it can't take the frame. */
  send: (frame: Uint8Array<ArrayBuffer>) => boolean
  /** What it has taken and not sent yet, in bytes. */
  waiting: () => number
  /** The network will never catch up with the recording. */
  giveUp: () => void
}

interface Frame {
  /** In ms of the recording. */
  begin: number
  sound: Uint8Array<ArrayBuffer>
  /** When it last went into a connection, in ms since 1970. */
  sentAt: number
}

const bytesPerMs = 32
/** In ms. Words of a longer gap come with the transcript of the whole file. */
const longestGap = 5 * 60_000
/** A connection that has died is noticed within this time, in ms: what was sent earlier arrived. */
const doubtfulTime = 30_000
/** In bytes. Behind more, the app's own messages would come too late. */
const queueLimit = 64 * 1024

let receiver: SoundReceiver | undefined

/** From now on the recorder's sound goes into this connection, until the answer is called. */
export function leadSoundInto(next: SoundReceiver): () => void {
  receiver = next
  return () => {
    if (receiver === next) receiver = undefined
  }
}

/**
 * Brings a recording's sound to the speech recognition: 16-bit samples of one channel at 16 kHz. What
 * a broken connection may have lost, and what nobody took, the next one gets first.
 */
export function openSoundStream() {
  let frames: Frame[] = []
  /** How many of them have gone into `sentTo`. */
  let sent = 0
  let sentTo: SoundReceiver | undefined
  let isPaused = false
  /** Of the whole recording, in ms. */
  let duration = 0

  function sendFrames() {
    if (!receiver || isPaused) return
    if (receiver !== sentTo) sent = 0
    sentTo = receiver
    for (const frame of frames.slice(sent)) {
      if (receiver.waiting() > queueLimit || !receiver.send(frame.sound)) break
      frame.sentAt = performance.now()
      sent++
    }
  }

  function forget(count: number) {
    if (count <= 0) return
    frames.splice(0, count)
    sent = Math.max(0, sent - count)
  }

  /** Drops the first of the frames that have been sent, up to one that is still needed. */
  function forgetSent(isNeeded: (frame: Frame) => boolean) {
    const needed = frames.findIndex(isNeeded)
    forget(needed < 0 ? sent : Math.min(sent, needed))
  }

  function tidy() {
    const arrived = performance.now() - doubtfulTime
    if (receiver && receiver === sentTo) forgetSent(({ sentAt }) => sentAt > arrived)
    const excess = frames.findIndex(({ begin }) => begin >= duration - longestGap)
    if (excess <= 0) return
    if (!receiver || isPaused || excess <= sent) return forget(excess)
    frames = []
    sent = 0
    receiver.giveUp()
  }

  return {
    /** The frame is the latest of the recording, which is now so long. */
    add(frame: ArrayBuffer, recorded: number) {
      const begin = recorded - frame.byteLength / bytesPerMs
      duration = recorded
      frames.push({ begin, sound: new Uint8Array(frame), sentAt: 0 })
      sendFrames()
      tidy()
    },
    pause() {
      isPaused = true
    },
    resume() {
      isPaused = false
    },
    /** Where the sound begins that goes out next, in ms of the recording. */
    position(): number {
      const next = frames[receiver && receiver === sentTo ? sent : 0]
      return Math.round(next?.begin ?? duration)
    },
    /** The words up to this time have come back. */
    noteHeard(time: number) {
      forgetSent(({ begin }) => begin >= time)
    },
  }
}
