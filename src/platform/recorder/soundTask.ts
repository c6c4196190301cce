/** Where a microphone's sound comes from: past the page, which may be blocked. */
export type SoundSource = ReadableStream<AudioData> | MessagePort

export type WriterOrder =
  | { kind: 'listen'; source: SoundSource }
  /** Begins or stops to keep what is heard. */
  | { kind: 'take' | 'rest' }
  /** What was taken before goes into the file, too. */
  | { kind: 'write'; content: string }
  | { kind: 'end' }
  /** Completes the file of a recording that was killed. */
  | { kind: 'mend'; content: string }

export type WriterNotice =
  | { kind: 'written'; frame: ArrayBuffer; size: number }
  | { kind: 'ended'; size: number }
  | { kind: 'refused'; reason: unknown }
