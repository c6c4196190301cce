import { expect, test } from 'vitest'
import { readings } from '../../scripts/speech/readings.ts'
import { locales } from '../../src/texts.ts'
import { knownSentence, knownSentences, sentenceAfter, sentenceBehind } from './conversations.ts'
import { translationLanguages, wordsIn } from './languages.ts'
import { readLiveTranscript } from './liveTranscript.ts'
import { lengthOf, speechIn, spokenTranscript } from './spoken.ts'
import { speakerSummary } from './summaries.ts'
import { prepareTranscript, wordsOf } from './transcript.ts'

test.each([1, 3, 41, 600, 5 * 60 * 60])(
  'people talk as long as a recording of %d seconds lasts',
  (seconds) => {
    for (const locale of locales) {
      const sentences = prepareTranscript('sleep', locale, seconds * 1000)
      expect(sentences.length).toBeGreaterThan(seconds / 12)
      let clock = 0
      for (const sentence of sentences) {
        const { begin, end, text } = sentence
        const words = wordsOf(sentence, locale)
        expect(words.map((word) => word.text + word.punctuation).join('')).toBe(text)
        for (const time of [begin, ...words.flatMap((word) => [word.begin, word.end]), end]) {
          expect(time).toBeGreaterThanOrEqual(clock)
          clock = time
        }
      }
      expect(clock).toBeLessThanOrEqual(seconds * 1000)
    }
  },
)

test('a file that claims to last for years has no endless transcript', () => {
  expect(prepareTranscript('market', 'en-US', 1e15).length).toBeLessThan(50_000)
})

test('each sentence of the sample speech has its time', () => {
  for (const locale of locales) {
    const sentences = spokenTranscript(speechIn[locale], locale)
    expect(sentences).toHaveLength(readings.length)
    expect(sentences.at(-1)?.end).toBeLessThanOrEqual(lengthOf(speechIn[locale]) * 1000)
  }
})

test('each prepared sentence can be heard in every language, also when it is cut off', () => {
  for (const known of knownSentences) {
    for (const { language } of translationLanguages) {
      const words = wordsIn(language, known)
      expect(knownSentence(words)).toBe(known)
      expect(knownSentence(words.slice(0, Math.max(4, words.length - 1)))).toBe(known)
    }
  }
  expect(knownSentence('Something else')).toBe(undefined)
})

const liveSentence = (begin_time: number, text: string) => {
  const words = [{ begin_time, end_time: begin_time + 400, punctuation: '', text }]
  return `${JSON.stringify({ begin_time, sentence_end: true, text, words, translation_text: '' })},`
}

test('a sentence that was cut off after its first word is known by those beside it', async () => {
  for (const first of knownSentences) {
    const said = [0, 1, 2].map((number) => sentenceBehind(first, number))
    for (const cutOff of said) {
      const file = said.map((known, number) => {
        const text = known.words[2]
        return liveSentence(number * 1000, known === cutOff ? text.replace(/ .*/, '') : text)
      })
      const read = await readLiveTranscript(file.join(''))
      expect(read.map(({ known }) => known)).toEqual(said)
    }
  }
})

test('in a live transcript the last sentence of each begin time counts, in the order of time', async () => {
  const halfWritten = liveSentence(9000, 'Lost').slice(0, -20)
  const file =
    liveSentence(2000, 'Too') +
    halfWritten +
    ',' +
    liveSentence(0, 'One') +
    liveSentence(2000, 'Two') +
    liveSentence(4000, 'Thr') +
    liveSentence(4000, '') +
    halfWritten
  expect(await readLiveTranscript(file)).toMatchObject([
    { begin: 0, end: 400, text: 'One' },
    { begin: 2000, end: 2400, text: 'Two', words: [{ text: 'Two' }] },
  ])
  expect(await readLiveTranscript('')).toEqual([])
})

test('a sentence of several lines is one point of what its speaker said', () => {
  const known = sentenceAfter('sleep', 0)
  const sentence = {
    begin: 0,
    end: 900,
    speaker: 0,
    text: 'Sleep.\nTwice.',
    translation: '',
    known,
  }
  const { content } = JSON.parse(speakerSummary([sentence], 'en-US')) as { content: unknown }
  expect(content).toEqual([{ speaker: 0, content: '- Sleep. Twice.' }])
})
