import { sentenceAfter, sentenceBehind } from '../speech/conversations.ts'
import { languageSaid, wordsIn, type SpokenLanguage } from '../speech/languages.ts'
import { withSpeakers } from '../speech/liveTranscript.ts'
import { between, type Stretch } from '../speech/stretches.ts'
import { sentencesIn, speakingTime, type Sentence } from '../speech/transcript.ts'
import type { AudioRecord } from './records.ts'

// In ms. People breathe, and the last words of a recording come without their sound.
const shortestGap = 3000
const breath = 2000

/**
 * Adds what was said while the phone had no connection. It comes last, so that the sentences and
 * voices that were heard keep their numbers.
 */
export function withUnheard(
  { heard, duration, conversation, language }: AudioRecord,
  live: Sentence[],
): Sentence[] {
  const sentences = [...live]
  const known = live.map(({ begin, end }): Stretch => [begin, end])
  // Another space doesn't know the session: there, what comes before the last words counts as heard.
  const covered = heard?.length ? heard : ([[0, live.at(-1)?.end ?? 0]] as const)
  for (const gap of between([...covered, ...known], duration * 1000)) {
    const [begin, end] = gap
    if (end - begin < shortestGap) continue
    const place = live.findLastIndex((sentence) => sentence.known && sentence.begin < begin)
    const before = live[place]
    const near = before ?? live.find((sentence) => sentence.known)
    const spoken = (near?.known && languageSaid(near.text, near.known)) ?? language
    const whole = before && completed(before, spoken, gap)
    if (whole) sentences[place] = whole
    const next = (index: number) =>
      before?.known ? sentenceBehind(before.known, index + 1) : sentenceAfter(conversation, index)
    sentences.push(...sentencesIn([whole?.end ?? begin, end], spoken, next))
  }
  // After a short break, the next connection heard the next sentence at once.
  for (const [place, next] of live.slice(1).entries()) {
    const sentence = sentences[place]
    const spoken = sentence?.known && languageSaid(sentence.text, sentence.known)
    const whole = spoken && inFull(sentence, spoken)
    if (whole) sentences[place] = { ...whole, end: Math.min(whole.end, next.begin) }
  }
  return withSpeakers(sentences)
}

/** The connection was lost in the middle of the sentence: its end was said all the same. */
function completed(sentence: Sentence, language: SpokenLanguage, [begin, end]: Stretch) {
  const whole = begin - sentence.end < breath ? inFull(sentence, language) : undefined
  return whole && whole.end <= end ? whole : undefined
}

/** Undefined when it isn't cut off. */
function inFull(sentence: Sentence, language: SpokenLanguage): Sentence | undefined {
  const text = sentence.known ? wordsIn(language, sentence.known) : ''
  const rest = text.slice(sentence.text.trim().length)
  if (!rest) return undefined
  const end = sentence.end + speakingTime(rest, language)
  return { ...sentence, text, end, words: undefined, translation: '' }
}
