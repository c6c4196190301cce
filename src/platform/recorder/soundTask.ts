/** Where a microphone's sound comes from: past the page, which may be blocked. */
export type SoundSource = ReadableStream<AudioData> | MessagePort

/**
 * Begins or stops to keep what is heard, or completes the file. A busy disk can hold the writer up, so
 * the order tells when it was given, in ms since 1970: it counts for the sound from then on.
 */
export interface SoundOrder {
  kind: 'take' | 'rest' | 'end'
  givenAt: number
}

export type WriterOrder =
  | { kind: 'listen'; source: SoundSource }
  | SoundOrder
  /** What was taken before goes into the file, too. */
  | { kind: 'write'; content: string }
  /** Completes the file of a recording that was killed. */
  | { kind: 'mend'; content: string }

export type WriterNotice =
  /** Comes once, before anything else. */
  | { kind: 'loaded' }
  | { kind: 'written'; frame: ArrayBuffer; size: number }
  /** The microphone gives no sound, whatever it says itself. Nothing is written until it does. */
  | { kind: 'muted'; isMuted: boolean }
  | { kind: 'ended'; size: number }
  | { kind: 'refused'; reason: unknown }
