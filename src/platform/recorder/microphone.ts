import { currentPermission, whileAskingFor } from '../permissions'
import { sleep } from '../sleep'
import { openSource, type OpenSource } from './soundSource'
import type { SoundSource } from './soundTask'

/**
 * Why no sound comes: there is no microphone, another app has it, or the browser has stopped the
 * page. The gravest first.
 */
const silences = ['lost', 'muted', 'asleep'] as const
export type Silence = (typeof silences)[number]

interface MicrophoneEvents {
  /** Comes again for each microphone that takes the place of a lost one. */
  opened: (source: SoundSource, track: MediaStreamTrack) => void
  /** Nothing when the sound comes again. */
  silenced: (silence: Silence | undefined) => void
  /** The user has taken back the permission: no other microphone is looked for. */
  withdrawn: () => void
}

/** What browsers do to the sound of calls takes most of a lecture's steady voice away. */
const constraints = { echoCancellation: false, noiseSuppression: false, channelCount: 1 }

/** In ms; not every browser tells of a new device. */
const searchAgainAfter = 1000

/**
 * Rejects when there is none to begin with; a lost one is replaced by the next that can be had. The
 * answer closes it.
 */
export async function openMicrophone({ opened, silenced, withdrawn }: MicrophoneEvents) {
  const closed = new AbortController()
  const { signal } = closed
  const current = new Set<Silence>()
  const note = (silence: Silence, isSilent: boolean) => {
    if (isSilent) current.add(silence)
    else current.delete(silence)
    if (!signal.aborted) silenced(silences.find((one) => current.has(one)))
  }

  const permission = await currentPermission('microphone')
  const isWithdrawn = async () => {
    const now = await currentPermission('microphone')
    return now !== 'granted' && now !== permission
  }

  async function open() {
    const track = await openTrack()
    const noteMuted = () => note('muted', track.muted)
    track.addEventListener('mute', noteMuted, { signal })
    track.addEventListener('unmute', noteMuted, { signal })
    let source: OpenSource | undefined
    const close = () => {
      track.stop()
      source?.close()
    }
    signal.addEventListener('abort', close)
    try {
      source = await openSource(track, (isAsleep) => note('asleep', isAsleep))
      // It tells that only once, and nobody has listened yet.
      if (track.readyState === 'ended') throw new DOMException('it has gone', 'NotFoundError')
    } catch (reason) {
      close()
      throw reason
    }
    if (signal.aborted) return close()
    track.addEventListener('ended', () => {
      close()
      void openAnother()
    })
    opened(source.source, track)
    noteMuted()
    note('lost', false)
  }

  async function openAnother() {
    if (signal.aborted) return
    note('lost', true)
    while (current.has('lost') && !signal.aborted) {
      if (await isWithdrawn()) return withdrawn()
      await open().catch(() => sleep(searchAgainAfter))
    }
  }

  await open()
  // A frozen page tells by nothing else.
  document.addEventListener('freeze', () => note('asleep', true), { signal })
  document.addEventListener('resume', () => note('asleep', false), { signal })
  return () => closed.abort()
}

async function openTrack(): Promise<MediaStreamTrack> {
  const stream = await whileAskingFor('microphone', () =>
    navigator.mediaDevices.getUserMedia({ audio: constraints }),
  )
  const [track] = stream.getAudioTracks()
  if (!track) throw new DOMException('no microphone', 'NotFoundError')
  return track
}
