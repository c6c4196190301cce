import { textIn, type Locale } from '../../src/texts.ts'
import { knownSentences, type KnownSentence } from './conversations.ts'
import { wordsIn, type SpokenLanguage } from './languages.ts'
import type { Stretch } from './stretches.ts'

/** A sentence of a recording. Times are milliseconds from its start. */
export interface Sentence {
  begin: number
  end: number
  speaker: number
  text: string
  /** As they were heard. Others get theirs from `wordsOf` when somebody reads them. */
  words?: Word[]
  /** In the language into which it was translated while it was recorded, or "". */
  translation: string
  /** Translations that somebody corrected, by the app's code of the language. */
  corrections?: Readonly<Record<string, string>>
  /** Tells its chapter, and how it reads in other languages. */
  known?: KnownSentence
}

export interface Word {
  begin: number
  end: number
  text: string
  /** All that stands before the next word. */
  punctuation: string
}

/** How many characters people speak in a second. */
const pace: Record<SpokenLanguage, number> = {
  'zh-CN': 4.5,
  'zh-TW': 4.5,
  'en-US': 14,
  'ja-JP': 7,
  ko: 7,
  es: 15,
  fr: 15,
  de: 14,
}
export const pause = 500

/** Those of a whole day: a damaged file may claim to last for years. */
export const mostSentences = 20_000

/**
 * Has people talk at their usual pace until a recording ends: first the given conversation, then the
 * others. Of a recording whose length nobody knows, there is the first one only.
 */
export function prepareTranscript(
  conversation: string,
  locale: Locale,
  duration: number,
): Sentence[] {
  const found = knownSentences.findIndex((known) => known.conversation === conversation)
  const start = Math.max(0, found)
  const order = [...knownSentences.slice(start), ...knownSentences.slice(0, start)]
  const length = order.filter((known) => known.conversation === conversation).length
  const speakers = [...new Set(order.map(voiceOf))]
  const sentences: Sentence[] = []

  for (let index = 0, begin = pause; duration ? begin < duration : index < length; index++) {
    const known = order[index % order.length]
    if (!known || index === mostSentences) break
    const text = textIn(locale, known.words)
    const end = begin + speakingTime(text, locale)
    // Nobody finishes what the recording cuts off; but a short one has a sentence, too.
    if (duration && end > duration && index > 0) break
    sentences.push({
      begin,
      end: duration ? Math.min(end, duration) : end,
      speaker: speakers.indexOf(voiceOf(known)),
      text,
      translation: '',
      known,
    })
    begin = end + pause
  }
  return sentences
}

/** What people say in a part of a recording, given each next sentence. Nobody is cut off. */
export function sentencesIn(
  [start, stop]: Stretch,
  language: SpokenLanguage,
  sentenceNumber: (index: number) => KnownSentence,
): Sentence[] {
  const sentences: Sentence[] = []
  for (let begin = start + pause; sentences.length < mostSentences;) {
    const known = sentenceNumber(sentences.length)
    const text = wordsIn(language, known)
    const end = begin + speakingTime(text, language)
    if (end > stop) break
    sentences.push({ begin, end, speaker: 0, text, translation: '', known })
    begin = end + pause
  }
  return sentences
}

export function speakingTime(text: string, language: SpokenLanguage) {
  return Math.round((text.length / pace[language]) * 1000)
}

export function voiceOf({ conversation, speaker }: KnownSentence) {
  return `${conversation} ${speaker}`
}

/** Gives each word its share of the time. */
export function wordsOf(
  { text, begin, end }: Pick<Sentence, 'text' | 'begin' | 'end'>,
  language: SpokenLanguage,
): Word[] {
  const timeAt = (index: number) => Math.round(begin + ((end - begin) * index) / text.length)
  const words: Word[] = []
  for (const { segment, index, isWordLike } of segmenter(language).segment(text)) {
    const last = words.at(-1)
    if (isWordLike || !last) {
      const times = { begin: timeAt(index), end: timeAt(index + segment.length) }
      words.push({ ...times, text: segment, punctuation: '' })
    } else last.punctuation += segment
  }
  return words
}

const segmenters = new Map<SpokenLanguage, Intl.Segmenter>()

function segmenter(language: SpokenLanguage) {
  const known = segmenters.get(language) ?? new Intl.Segmenter(language, { granularity: 'word' })
  segmenters.set(language, known)
  return known
}
