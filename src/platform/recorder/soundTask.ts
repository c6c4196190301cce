/** What the audio thread is told. First comes the port of the worker that writes. */
export type SoundOrder = MessagePort | 'take' | 'rest' | 'end'

/** What the worker that writes gets from the audio thread: samples, then the end. */
export type SoundMessage = ArrayBuffer | 'end'

export type WriterOrder =
  | { kind: 'write'; content: string; sound: MessagePort }
  /** The audio thread no longer answers. */
  | { kind: 'end' }
  /** Tells the length of a recording that a kill ended. */
  | { kind: 'mend'; content: string }

export type WriterNotice =
  | { kind: 'written'; frame: ArrayBuffer; size: number }
  | { kind: 'ended'; size: number }
  | { kind: 'refused'; reason: unknown }
