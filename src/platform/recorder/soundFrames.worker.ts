import type { SoundOrder } from './soundTask'
import { sampleRate } from './wav'

// Runs on the browser's audio thread, which neither a blocked nor a hidden page holds up.

declare abstract class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

/** 100 ms: what a kill can cost at most. */
const frameLength = sampleRate / 10

/** Hands the microphone's sound to the worker that writes it, frame by frame. */
class SoundFrames extends AudioWorkletProcessor {
  private frame = new Int16Array(frameLength)
  private filled = 0
  private isTaking = false
  private writer: MessagePort | undefined

  constructor() {
    super()
    this.port.addEventListener('message', ({ data }: MessageEvent<SoundOrder>) => {
      if (data instanceof MessagePort) this.writer = data
      else this.follow(data)
    })
    this.port.start()
  }

  private follow(order: 'take' | 'rest' | 'end') {
    this.isTaking = order === 'take'
    if (!this.isTaking) this.handOver()
    if (order === 'end') this.writer?.postMessage('end')
  }

  /** Also called while no microphone is connected: there is no channel then. */
  process([input]: Float32Array[][]) {
    const sound = input?.[0]
    if (!this.isTaking || !sound) return true
    for (const sample of sound) {
      this.frame[this.filled++] = Math.max(-1, Math.min(1, sample)) * 0x7fff
      if (this.filled === frameLength) this.handOver()
    }
    return true
  }

  private handOver() {
    if (!this.filled) return
    const { buffer } = this.frame.slice(0, this.filled)
    this.writer?.postMessage(buffer, [buffer])
    this.filled = 0
  }
}

registerProcessor('sound-frames', SoundFrames)
