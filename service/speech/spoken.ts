import { readFileSync } from 'node:fs'
import { textIn, type Locale } from '../../src/texts.ts'
import { knownSentences } from './conversations.ts'
import type { Sentence } from './transcript.ts'

/** The one conversation that was really spoken, in three languages: the files lie in `sounds/`. */
export const spokenConversation = 'market'
export type Speech = 'zh' | 'en' | 'ja'

export const speechIn: Record<Locale, Speech> = {
  'zh-CN': 'zh',
  'zh-TW': 'zh',
  'en-US': 'en',
  'ja-JP': 'ja',
}

export const soundFolder = new URL('./sounds/', import.meta.url)

/** When each sentence begins and ends, as measured. */
const times: Record<Speech, [begin: number, end: number][]> = JSON.parse(
  readFileSync(new URL('times.json', soundFolder), 'utf8'),
)

export function spokenTranscript(speech: Speech, locale: Locale): Sentence[] {
  return knownSentences
    .filter(({ conversation }) => conversation === spokenConversation)
    .flatMap((known, index) => {
      const [begin, end] = times[speech][index] ?? []
      if (begin === undefined || end === undefined) return []
      return {
        begin,
        end,
        speaker: known.speaker,
        text: textIn(locale, known.words),
        translation: '',
        known,
      }
    })
}

/** In whole seconds, like that of every record. */
export function lengthOf(speech: Speech) {
  return Math.ceil((times[speech].at(-1)?.[1] ?? 0) / 1000)
}
