import { sleep } from '../sleep'
// oxlint-disable-next-line import/default -- Vite gives the address of the built file
import soundFramesAddress from './soundFrames.worker.ts?worker&url'
import type { SoundOrder } from './soundTask'
import { sampleRate } from './wav'

/** Takes a microphone's sound on the browser's audio thread, past the page. */
export interface SoundTaker {
  listenTo: (track: MediaStreamTrack) => void
  order: (order: 'take' | 'rest' | 'end') => void
  close: () => void
}

/** Known to Chromium. Without a loudspeaker of its own, it outlives the loss of any. */
interface Options extends AudioContextOptions {
  sinkId: { type: 'none' }
}

/** In ms; a browser that wants a tap first may let the sound wait for ever. */
const startPatience = 2000

/** Tells when the browser has stopped its sound, and when that goes on. */
export async function openSoundTaker(
  sound: MessagePort,
  changed: (isAsleep: boolean) => void,
): Promise<SoundTaker> {
  const options: Options = { sampleRate, sinkId: { type: 'none' } }
  const context = new AudioContext(options)
  const closed = new AbortController()
  const close = () => {
    closed.abort()
    void context.close()
  }
  try {
    await context.audioWorklet.addModule(soundFramesAddress)
    await Promise.race([context.resume(), sleep(startPatience)])
  } catch (reason) {
    close()
    throw reason
  }
  const frames = new AudioWorkletNode(context, 'sound-frames', {
    channelCount: 1,
    channelCountMode: 'explicit',
  })
  frames.connect(context.destination)
  const order = (task: SoundOrder, transfer: Transferable[] = []) =>
    frames.port.postMessage(task, transfer)
  order(sound, [sound])
  followSleep(context, closed.signal, changed)

  let source: AudioNode | undefined
  return {
    listenTo(track) {
      source?.disconnect()
      source = new MediaStreamAudioSourceNode(context, { mediaStream: new MediaStream([track]) })
      source.connect(frames)
    },
    order,
    close,
  }
}

function followSleep(
  context: AudioContext,
  signal: AbortSignal,
  changed: (isAsleep: boolean) => void,
) {
  let isFrozen = false
  const note = () => changed(isFrozen || context.state !== 'running')
  const noteFrozen = ({ type }: Event) => {
    isFrozen = type === 'freeze'
    note()
    wake()
  }
  // Phones stop the sound for a call, and a few wait to be asked before it goes on.
  const wake = () => {
    if (!isFrozen && context.state !== 'running') context.resume().catch(() => {})
  }
  context.addEventListener('statechange', note, { signal })
  // A frozen page tells by nothing else.
  document.addEventListener('freeze', noteFrozen, { signal })
  document.addEventListener('resume', noteFrozen, { signal })
  document.addEventListener('visibilitychange', wake, { signal })
  note()
  wake()
}
