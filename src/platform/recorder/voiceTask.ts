import type { SoundSource } from './soundTask'

/** "listen" comes again for each microphone that takes the place of a lost one. */
export type VoiceOrder = { kind: 'listen'; source: SoundSource } | { kind: 'end' }

export type VoiceNotice =
  /** Whether the browser can make m4a files of speech. Comes once, before anything else. */
  | { kind: 'able'; isAble: boolean }
  /** How loud it was since the last notice, from 0 to 1. */
  | { kind: 'level'; level: number }
  /** The whole file; without sound, it is empty. */
  | { kind: 'ended'; file: ArrayBuffer }
  | { kind: 'failed'; message: string }
