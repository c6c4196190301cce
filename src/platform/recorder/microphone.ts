import { currentPermission, whileAskingFor } from '../permissions'
import { sleep } from '../sleep'
import { openSoundTaker, type SoundTaker } from './soundTaker'

/**
 * Why no sound comes: there is no microphone, another app has it, or the browser has stopped the
 * page. The gravest first.
 */
const silences = ['lost', 'muted', 'asleep'] as const
export type Silence = (typeof silences)[number]

interface MicrophoneEvents {
  /** Nothing when the sound comes again. */
  silenced: (silence: Silence | undefined) => void
  /** The user has taken back the permission: no other microphone is looked for. */
  withdrawn: () => void
}

export interface Microphone {
  order: SoundTaker['order']
  close: () => void
}

/** What browsers do to the sound of calls takes most of a lecture's steady voice away. */
const constraints = { echoCancellation: false, noiseSuppression: false, channelCount: 1 }

/** In ms; not every browser tells of a new device. */
const searchAgainAfter = 1000

/**
 * Sends its sound to the port, once ordered to. One that is lost is replaced by the next that can be
 * had. Rejects when there is none to begin with.
 */
export async function openMicrophone(
  sound: MessagePort,
  { silenced, withdrawn }: MicrophoneEvents,
): Promise<Microphone> {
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

  let track = await openTrack()
  const taker = await openSoundTaker(sound, (isAsleep) => note('asleep', isAsleep)).catch(
    (reason) => {
      track.stop()
      throw reason
    },
  )
  const listen = () => {
    const noteMuted = () => note('muted', track.muted)
    track.addEventListener('mute', noteMuted, { signal })
    track.addEventListener('unmute', noteMuted, { signal })
    track.addEventListener('ended', () => void findAnother(), { signal })
    taker.listenTo(track)
    noteMuted()
    note('lost', false)
  }
  const findAnother = async () => {
    note('lost', true)
    while (!signal.aborted) {
      if (await isWithdrawn()) return withdrawn()
      const found = await openTrack().catch(() => undefined)
      if (!found) {
        await sleep(searchAgainAfter)
      } else if (signal.aborted) {
        found.stop()
      } else {
        track = found
        return listen()
      }
    }
  }
  listen()

  return {
    order: taker.order,
    close() {
      closed.abort()
      track.stop()
      taker.close()
    },
  }
}

async function openTrack(): Promise<MediaStreamTrack> {
  const stream = await whileAskingFor('microphone', () =>
    navigator.mediaDevices.getUserMedia({ audio: constraints }),
  )
  const [track] = stream.getAudioTracks()
  if (!track) throw new DOMException('no microphone', 'NotFoundError')
  return track
}
