import { sleep } from '../sleep'
// oxlint-disable-next-line import/default -- Vite gives the address of the built file
import soundTapAddress from './soundTap.worker.ts?worker&url'
import type { SoundSource } from './soundTask'

export interface OpenSource {
  source: SoundSource
  close: () => void
}

/** Known to Chromium, also for sound. */
declare class MediaStreamTrackProcessor {
  constructor(init: { track: MediaStreamTrack; maxBufferSize: number })
  readable: ReadableStream<AudioData>
}

/** In pieces of 10 ms: a disk may keep the writer waiting for so long. */
const patience = 1000

/** In ms. An audio context that doesn't run by then may never do. */
const wakingPatience = 1000

/**
 * A microphone's sound, on a way that doesn't lead through the page. `changed` tells when the browser
 * has stopped it by itself, and when it goes on.
 */
export async function openSource(
  track: MediaStreamTrack,
  changed: (isAsleep: boolean) => void,
): Promise<OpenSource> {
  if (!('MediaStreamTrackProcessor' in globalThis)) return tapSound(track, changed)
  // An audio context would have to keep time with a loudspeaker, and leaves out what it misses.
  const { readable } = new MediaStreamTrackProcessor({ track, maxBufferSize: patience })
  return { source: readable, close: () => {} }
}

/** For browsers that let only an audio context hear the sound itself. */
async function tapSound(
  track: MediaStreamTrack,
  changed: (isAsleep: boolean) => void,
): Promise<OpenSource> {
  // Large steps: a busy phone misses small ones. At its own rate: some browsers refuse a microphone's
  // sound to a context that has another.
  const context = new AudioContext({ latencyHint: 0.1 })
  await context.audioWorklet.addModule(soundTapAddress)
  const tap = new AudioWorkletNode(context, 'sound-tap', {
    channelCount: 1,
    channelCountMode: 'explicit',
  })
  const { port1, port2 } = new MessageChannel()
  tap.port.postMessage(port1, [port1])
  new MediaStreamAudioSourceNode(context, { mediaStream: new MediaStream([track]) }).connect(tap)
  tap.connect(context.destination)

  const closed = new AbortController()
  const { signal } = closed
  // Phones stop it for a call. Some wait to be asked before it goes on, or for a tap.
  const wake = async () => {
    if (context.state !== 'running') await context.resume().catch(() => {})
  }
  const noteState = () => changed(context.state !== 'running')
  document.addEventListener('visibilitychange', wake, { signal })
  document.addEventListener('click', wake, { signal, capture: true })
  await Promise.race([wake(), sleep(wakingPatience)])
  context.addEventListener('statechange', noteState, { signal })
  noteState()
  return {
    source: port2,
    close() {
      closed.abort()
      void context.close()
    },
  }
}
