import { sentenceAfter, sentenceBehind } from '../speech/conversations.ts'
import { languageSaid, wordsIn, type SpokenLanguage } from '../speech/languages.ts'
import { withSpeakers } from '../speech/liveTranscript.ts'
import { between, type Stretch } from '../speech/stretches.ts'
import {
  mostSentences,
  sentencesIn,
  speakingTime,
  wordsOf,
  type Sentence,
} from '../speech/transcript.ts'
import type { AudioRecord } from './records.ts'

// In ms. People breathe, and the last words of a recording come without their sound.
const shortestGap = 3000
const breath = 2000
/** What was heard until the end is less than this behind it. */
const shortestRest = 1000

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
  const firstKnown = live.find((sentence) => sentence.known)
  let place = -1
  let passed = 0
  for (const gap of between([...covered, ...known], duration * 1000)) {
    if (sentences.length > mostSentences) break
    const [begin, end] = gap
    if (end - begin < shortestGap) continue
    // Both go on in the order of time.
    for (; (live[passed]?.begin ?? Infinity) < begin; passed++) {
      if (live[passed]?.known) place = passed
    }
    const before = live[place]
    const near = before ?? firstKnown
    const spoken = (near?.known && languageSaid(near.text, near.known)) ?? language
    const isCutOff = before && begin - before.end < breath
    const continued = isCutOff ? saidUntil(end, before, spoken) : undefined
    if (continued) sentences[place] = continued
    const next = (index: number) =>
      before?.known ? sentenceBehind(before.known, index + 1) : sentenceAfter(conversation, index)
    sentences.push(...sentencesIn([continued?.end ?? begin, end], spoken, next))
  }
  // After a short break, the next connection heard the next sentence at once.
  for (const [place, next] of live.slice(1).entries()) {
    const sentence = sentences[place]
    const spoken = sentence?.known && languageSaid(sentence.text, sentence.known)
    const whole = spoken && inFull(sentence, spoken)
    if (whole) sentences[place] = { ...whole, end: Math.min(whole.end, next.begin) }
  }
  // After the last one, there may have been no time for the next.
  const last = sentences[live.length - 1]
  const spoken = last?.known && languageSaid(last.text, last.known)
  const isOver = last && duration * 1000 - last.end < shortestRest
  const continued = spoken && !isOver && saidUntil(duration * 1000, last, spoken)
  if (continued) sentences[live.length - 1] = continued
  return withSpeakers(sentences)
}

/**
 * The connection was lost in the middle of the sentence: what followed was said all the same, up to
 * this time. Undefined when nothing did.
 */
function saidUntil(end: number, sentence: Sentence, language: SpokenLanguage) {
  const whole = inFull(sentence, language)
  if (!whole || whole.end <= end) return whole
  const text = sentence.text.trim()
  const rest = wordsOf(
    { text: whole.text.slice(text.length), begin: sentence.end, end: whole.end },
    language,
  )
  const said = rest.filter((word) => word.end <= end)
  const words = said.map((word) => word.text + word.punctuation).join('')
  return { ...whole, text: text + words, end }
}

/** Undefined when it isn't cut off. */
function inFull(sentence: Sentence, language: SpokenLanguage): Sentence | undefined {
  const text = sentence.known ? wordsIn(language, sentence.known) : ''
  const rest = text.slice(sentence.text.trim().length)
  if (!rest) return undefined
  const end = sentence.end + speakingTime(rest, language)
  return { ...sentence, text, end, words: undefined, translation: '' }
}
