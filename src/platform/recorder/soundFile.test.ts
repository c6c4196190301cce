/*
 * Checks that openSoundFile writes the wanted samples once and in order, whatever mix of orders,
 * sources, sound and zeros it meets. Random steps are played inside the worker by feed(), while
 * wantedSound() works out from the same steps what should be in the file. The file, the frames
 * reported to the page and the reported size are then compared with that. A last test covers a
 * worker that never answers.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { openFiles, readFile } from '../files/files'
import { openSoundFile } from './soundFile'
import { headerSize, soundDuration } from './wav'

await openFiles()

/** Sound and silence come in so many pieces of 10 ms. */
type Step = { kind: 'take' | 'rest' | 'listen' } | { kind: 'sound' | 'zeros'; pieces: number }

/** Runs in the worker that writes the file, so that it hears orders and sound in just this order. */
async function feed(steps: Step[], isStream: boolean) {
  // Dispatching runs the listeners at once, without the queue that a real message would pass
  // through.
  const tell = (target: EventTarget, data: unknown) =>
    target.dispatchEvent(new MessageEvent('message', { data }))
  let port: MessagePort | undefined
  let stream: ReadableStreamDefaultController<AudioData> | undefined
  let heard = 0
  for (const step of steps) {
    if (!('pieces' in step)) {
      const { kind } = step
      if (kind !== 'listen') {
        tell(globalThis, { kind, givenAt: Date.now() })
        continue
      }
      stream?.close()
      port = new MessageChannel().port1
      // `start` runs within the constructor, so `stream` is set before the source is handed over.
      const source = isStream ? new ReadableStream({ start: (it) => void (stream = it) }) : port
      tell(globalThis, { kind, source })
      continue
    }
    for (let piece = 0; piece < step.pieces; piece++) {
      const samples = new Float32Array(160)
      // Each sample tells its place, so that none is taken for another.
      const next = () => ((heard++ % 30_000) + 1.5) / 0x7fff
      if (step.kind === 'sound') samples.forEach((_, at) => (samples[at] = next()))
      const format = { format: 'f32-planar', numberOfChannels: 1, sampleRate: 16_000 } as const
      const timestamp = performance.now() * 1000
      const sound = { ...format, numberOfFrames: samples.length, timestamp, data: samples }
      if (stream) stream.enqueue(new AudioData(sound))
      else if (port) tell(port, { samples, sampleRate: format.sampleRate })
    }
    // Gives pending reads of the stream a turn before the next step can bring an order.
    await new Promise((resolve) => setTimeout(resolve))
  }
}

/** All that was heard while it was wanted, but for what follows three seconds of zeros. */
function wantedSound(steps: Step[]): number[] {
  const sound: number[] = []
  let [heard, zeros, isTaking] = [0, 0, false]
  for (const step of steps) {
    if (!('pieces' in step)) {
      if (step.kind !== 'listen') isTaking = step.kind === 'take'
      continue
    }
    for (let piece = 0; piece < step.pieces; piece++) {
      // Zeros count on through a rest or a new source; only sound sets them back. Of 400 pieces in
      // a row, 299 are wanted and the other 101 are not.
      zeros = step.kind === 'zeros' ? zeros + 1 : 0
      for (let at = 0; at < 160; at++) {
        // Sound that is not wanted moves the counter too, just as in feed(), or the later values
        // would not match.
        const sample = step.kind === 'zeros' ? 0 : (heard++ % 30_000) + 1
        if (isTaking && zeros < 300) sound.push(sample)
      }
    }
  }
  return sound
}

function randomSteps(seed: number): Step[] {
  let state = seed
  const upTo = (most: number) => {
    // The same seed gives the same steps, so a failure can be repeated from its seed. The state
    // never becomes 0, so upTo(5) gives 1 to 5.
    state = (state * 48_271) % 0x7fffffff
    return Math.ceil((state / 0x7fffffff) * most)
  }
  const choices: (() => Step)[] = [
    () => ({ kind: 'sound', pieces: upTo(40) }),
    () => ({ kind: 'zeros', pieces: upTo(400) }),
    () => ({ kind: 'take' }),
    () => ({ kind: 'rest' }),
    () => ({ kind: 'listen' }),
  ]
  const start: Step[] = [{ kind: 'take' }, { kind: 'listen' }, { kind: 'sound', pieces: 5 }]
  return start.concat(
    Array.from({ length: 40 }, () => choices[upTo(choices.length) - 1]?.() ?? []).flat(),
  )
}

test.for([
  ['a stream', true],
  ['an audio context', false],
] as const)(
  'whatever happens, the sound of %s is in the file once and in order',
  async ([, isStream]) => {
    for (let seed = 1; seed <= 8; seed++) {
      const steps = randomSteps(seed * 7919)
      const fed = new BroadcastChannel(`fed ${isStream} ${seed}`)
      const isFed = new Promise((resolve) => fed.addEventListener('message', resolve))
      vi.stubGlobal(
        'Worker',
        class extends Worker {
          constructor(address: URL, options: WorkerOptions) {
            // feed() travels as its source text, so it may use only its parameters and what a
            // worker has globally, nothing from this module. The import comes first, so that the
            // recorder is listening by then.
            const script = `import '${address}'
            await (${feed})(${JSON.stringify(steps)}, ${isStream})
            new BroadcastChannel('${fed.name}').postMessage('')`
            super(URL.createObjectURL(new Blob([script], { type: 'text/javascript' })), options)
          }
        },
      )
      const frames: ArrayBuffer[] = []
      let size = 0
      const path = `/user/records/${isStream} ${seed}.wav`
      const file = openSoundFile(path, {
        written(frame, longer) {
          frames.push(frame)
          size = longer
        },
        muted: () => {},
        refused: () => {},
      })
      // The stub is needed only while openSoundFile creates its worker.
      vi.unstubAllGlobals()
      await file.made
      // Ending before the last step has been played would cut off sound that is wanted.
      await isFed
      await file.end()

      const samplesOf = async (sound: Blob) => [...new Int16Array(await sound.arrayBuffer())].join()
      const written = await samplesOf((await readFile(path)).slice(headerSize))
      const wanted = wantedSound(steps)
      expect(written === wanted.join(), `seed ${seed}`).toBe(true)
      // The clock and the live transcript go by what they are told.
      expect(await samplesOf(new Blob(frames))).toBe(written)
      // 16 samples make 1 ms.
      expect(soundDuration(size)).toBeCloseTo(wanted.length / 16)
    }
  },
)

test('a recorder that the network never brings is given up, whole', async () => {
  class SilentWorker extends Worker {
    constructor() {
      super(URL.createObjectURL(new Blob()))
    }
  }
  vi.stubGlobal('Worker', SilentWorker)
  // Has to come before openSoundFile, so that its time limit is set on the false clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const refused = vi.fn<() => void>()
  const file = openSoundFile('/user/records/lost.wav', {
    written: () => {},
    muted: () => {},
    refused,
  })
  vi.unstubAllGlobals()
  vi.advanceTimersByTime(30_000)
  await expect(file.made).rejects.toThrow('did not load')
  // Must resolve although the worker never answers.
  await file.end()
  // The disk has done nothing wrong.
  expect(refused).not.toHaveBeenCalled()
})
