import { asFailure, PhoneError } from '../failure'
import { deleteFile, fileExists } from '../files/files'
import { logFor } from '../log'
import { recordingsDir } from '../media/keptRecordings'
import { holdWhileRecording } from '../singleCopy'
import { askBeforeLeaving } from './askBeforeLeaving'
import { openMicrophone, type Silence } from './microphone'
import { openSoundFile } from './soundFile'
import { stayAwake } from './stayAwake'
import { headerSize, soundDuration } from './wav'

const { warn } = logFor('platform/recorder')

interface RecordingEvents {
  started: () => void
  /** Why no sound comes, though it should; nothing when it comes again. */
  silenced: (silence: Silence | undefined) => void
  /** 100 ms of sound are in the file. */
  written: (frame: ArrayBuffer) => void
  /** It has ended by itself. The file holds all up to here. */
  failed: (cause: RecordingFailure) => void
}

export type RecordingFailure = 'no microphone' | 'microphone in use' | 'withdrawn' | 'disk'

/** One sound file, which grows while the microphone hears something. */
export interface Recording {
  path: string
  pause: () => void
  /** Answers why no sound comes, if so: `silenced` tells when it does. */
  resume: () => Silence | undefined
  isCapturing: () => boolean
  /** In ms; only the sound in the file counts. */
  duration: () => number
  /** Resolves when the file is whole. */
  end: () => Promise<void>
}

export function startRecording(events: RecordingEvents): Recording {
  const path = freePath()
  const releases = [holdWhileRecording(), stayAwake(), askBeforeLeaving()]
  let state: 'starting' | 'recording' | 'paused' | 'ended' = 'starting'
  /** What the microphone says, and what one can hear. */
  let saidSilence: Silence | undefined
  let isHeardMuted = false
  let silence: Silence | undefined
  let size = headerSize
  let ending: Promise<void> | undefined

  const file = openSoundFile(path, {
    written(frame, longer) {
      size = longer
      events.written(frame)
    },
    muted(isMuted) {
      isHeardMuted = isMuted
      noteSilence()
    },
    refused: () => void fail('disk'),
  })
  const takeSound = () => file.order(state === 'paused' || saidSilence ? 'rest' : 'take')
  takeSound()
  const microphone = openMicrophone({
    opened: file.listenTo,
    silenced(now) {
      if (now === saidSilence) return
      saidSilence = now
      takeSound()
      noteSilence()
    },
    withdrawn: () => void fail('withdrawn'),
  })
  Promise.all([microphone, file.made]).then(begin, (reason) => {
    warn('no recording:', asFailure(reason).errMsg)
    void fail(causeOf(reason))
  })

  function noteSilence() {
    const now = saidSilence ?? (isHeardMuted ? 'muted' : undefined)
    if (now === silence) return
    silence = now
    if (state === 'recording') events.silenced(now)
  }

  function begin() {
    if (state === 'ended') return
    state = 'recording'
    events.started()
    if (silence) events.silenced(silence)
  }

  async function fail(cause: RecordingFailure) {
    if (state === 'ended') return
    await end()
    events.failed(cause)
  }

  function end() {
    ending ??= finish()
    return ending
  }

  async function finish() {
    const hasBegun = state !== 'starting'
    state = 'ended'
    await file.end()
    // Nobody was told of it, so nobody would look for it.
    if (!hasBegun) deleteFile(path)
    // It may be open only after the user has answered the browser.
    microphone.then(
      (close) => close(),
      () => {},
    )
    for (const release of releases) release()
  }

  return {
    path,
    pause() {
      if (state !== 'recording') return
      state = 'paused'
      takeSound()
    },
    resume() {
      if (state === 'paused') state = 'recording'
      takeSound()
      return silence
    },
    isCapturing: () => state === 'recording' && !silence,
    duration: () => soundDuration(size),
    end,
  }
}

/** It may not be on the disk yet, or may be about to go. */
let latestPath = ''

/** Its names tell when recordings began, so that they stand in order. */
function freePath(): string {
  const pathAt = (time: number) => `${recordingsDir}/${time}.wav`
  let time = Date.now()
  while (pathAt(time) === latestPath || fileExists(pathAt(time))) time++
  latestPath = pathAt(time)
  return latestPath
}

function causeOf(reason: unknown): RecordingFailure {
  if (reason instanceof PhoneError) return 'disk'
  const isBusy = reason instanceof DOMException && reason.name === 'NotReadableError'
  return isBusy ? 'microphone in use' : 'no microphone'
}
