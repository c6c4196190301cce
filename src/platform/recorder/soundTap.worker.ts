// Runs on the browser's audio thread.

declare abstract class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare const sampleRate: number
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

/** Sends on all that it hears. */
class SoundTap extends AudioWorkletProcessor {
  private listener: MessagePort | undefined

  constructor() {
    super()
    this.port.addEventListener('message', ({ data }) => (this.listener = data))
    this.port.start()
  }

  process([input]: Float32Array[][]) {
    // The browser uses the same memory again.
    const samples = input?.[0]?.slice()
    if (samples) this.listener?.postMessage({ samples, sampleRate }, [samples.buffer])
    return true
  }
}

registerProcessor('sound-tap', SoundTap)
