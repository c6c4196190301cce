import type { SoundSource } from './soundTask'

/** Of the files, a second. */
export const voiceBitRate = 24_000

export type VoiceOrder =
  /** Comes again for each microphone that takes the place of a lost one. */
  | { kind: 'listen'; source: SoundSource }
  /** `recording`: what the browser has recorded itself; the file is made of that. */
  | { kind: 'end'; recording?: Blob }

export type VoiceNotice =
  /** Whether the browser can make m4a files of speech. Comes once, before anything else. */
  | { kind: 'able'; isAble: boolean }
  /** How loud it was since the last notice, from 0 to 1. */
  | { kind: 'level'; level: number }
  /** The whole file; without sound, it is empty. */
  | { kind: 'ended'; file: ArrayBuffer }
  | { kind: 'failed'; message: string }
