import { formatClock } from '../time'
import type { TranscriptSentence, TranscriptWord } from '../types/transcripts'

export type TranscriptDisplayMode = 'bilingual' | 'original' | 'translated'

type Translated = Pick<TranscriptSentence, 'translations' | 'translation_text'>

/** The sentence in the language, "" when there is none; without a language, in any that it has. */
export function sentenceTranslation(sentence: Translated, language: string): string {
  const { translations, translation_text } = sentence
  const code = language.trim()
  if (Object.hasOwn(translations, code)) return (translations[code] ?? '').trim()
  const texts = [translation_text, ...Object.values(translations)]
  return texts.map((text) => text.trim()).find(Boolean) ?? ''
}

/** Recognised words without a text show only while they are heard. */
export function hasOriginalContent(sentence: TranscriptSentence, isCurrent: boolean): boolean {
  return sentence.text.trim() !== '' || (isCurrent && sentence.words.length > 0)
}

export function isSentenceVisible(
  sentence: TranscriptSentence,
  mode: TranscriptDisplayMode,
  language: string,
  isCurrent: boolean,
): boolean {
  if (mode !== 'translated' && hasOriginalContent(sentence, isCurrent)) return true
  return mode !== 'original' && sentenceTranslation(sentence, language) !== ''
}

/** What is copied: when it was said, by whom if that is known, and below it the text. "" without a text. */
export function sentenceCopyText(
  sentence: TranscriptSentence,
  { mode, language, speaker }: { mode: TranscriptDisplayMode; language: string; speaker: string },
): string {
  const original = mode === 'translated' ? '' : sentence.text.trimEnd()
  const translation = mode === 'original' ? '' : sentenceTranslation(sentence, language)
  const body = [original, translation].filter(Boolean).join('\n')
  if (!body.trim()) return ''
  const head = [formatClock(Math.max(0, sentence.begintime) / 1000), speaker]
  return `${head.filter(Boolean).join(' ')}\n${body}`
}

/**
 * What follows each word in the sentence: its own punctuation, else what the text has there, so that
 * the sentence reads the same word by word.
 */
export function wordSeparators(text: string, words: readonly TranscriptWord[]): string[] {
  if (!text) return words.map(({ punctuation }) => punctuation)
  let at = 0
  return words.map((word, index) => {
    const found = text.indexOf(word.text, at)
    if (found >= 0) at = found + word.text.length
    const next = words.slice(index + 1).find((later) => later.text)
    if (word.punctuation) {
      if (!text.startsWith(word.punctuation, at)) return word.punctuation
      at += word.punctuation.length
      const isSpaced = text[at] === ' ' && next && !next.text.startsWith(' ')
      return isSpaced ? `${word.punctuation} ` : word.punctuation
    }
    const end = next ? text.indexOf(next.text, at) : text.length
    if (end < 0) return ''
    const separator = text.slice(at, end)
    at = end
    return separator
  })
}
