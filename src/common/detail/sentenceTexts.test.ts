/*
 * Pins down how one transcript sentence becomes text: what stands after each word, what a copy
 * contains, and when the sentence is shown at all. The copy and visibility tests share one
 * sentence and spread it into a new object for each case, so no case changes what another reads.
 */
import { expect, test } from 'vitest'
import type { TranscriptSentence } from '../types/transcripts'
import { isSentenceVisible, sentenceCopyText, wordSeparators } from './sentenceTexts'

/**
 * It begins 3,725,400 ms in, which is 1 h 2 min 5.4 s and is copied as 01:02:05. The space after
 * the exclamation mark must be missing from the copy.
 */
const sentence: TranscriptSentence = {
  sentenceid: 1,
  channelid: 0,
  begintime: 3_725_400,
  endtime: 3_727_000,
  speakerid: 0,
  text: 'See you, Ken! ',
  words: [],
  translations: {},
  translation_text: '',
}

test.for([
  ['what the text has between them', 'Hello, world!', ['Hello', 'world'], ['', ''], [', ', '!']],
  ['their own punctuation', 'Hello. world', ['Hello', 'world'], ['.', ''], ['. ', '']],
  ['nothing where the text was changed', 'Bye now', ['Hello', 'now'], ['', ''], ['Bye ', '']],
  [
    'the same between repeated words',
    'no, no no',
    ['no', 'no', 'no'],
    ['', '', ''],
    [', ', ' ', ''],
  ],
  ['their punctuation without a text', '', ['Hello'], ['!'], ['!']],
] as const)('words are followed by %s', ([, text, words, marks, separators]) => {
  const times = { begintime: 0, endtime: 0 }
  const spoken = words.map((word, at) => ({ text: word, punctuation: marks[at] ?? '', ...times }))
  expect(wordSeparators(text, spoken)).toEqual(separators)
})

test.for([
  ['both texts', 'bilingual', { ja: 'またね' }, '01:02:05 Anna\nSee you, Ken!\nまたね'],
  ['the translation alone', 'translated', { ja: 'またね' }, '01:02:05 Anna\nまたね'],
  ['no text of another language', 'translated', { ja: '' }, ''],
] as const)('a copied sentence has %s', ([, mode, translations, copied]) => {
  // An entry for the asked language wins even when it is empty, so さようなら may turn up in no result.
  const translated = { ...sentence, translations, translation_text: 'さようなら' }
  expect(sentenceCopyText(translated, { mode, language: 'ja', speaker: 'Anna' })).toBe(copied)
})

test('words without a text show only while they are heard', () => {
  const words = [{ text: 'hm', punctuation: '', begintime: 0, endtime: 9 }]
  const silent = { ...sentence, text: ' ', words }
  expect(isSentenceVisible(silent, 'original', '', false)).toBe(false)
  expect(isSentenceVisible(silent, 'original', '', true)).toBe(true)
})
