import type { Text } from '../../src/texts.ts'
import { bicycles } from './bicycles.ts'
import type { Chapter, Conversation } from './conversation.ts'
import { market } from './market.ts'
import { otherWords, type OtherWords } from './otherLanguages.ts'
import { sleep } from './sleep.ts'

/** All that the service can hear. It doesn't recognise speech: these are prepared texts. */
export const conversations = { market, sleep, bicycles } satisfies Record<string, Conversation>

export function conversationNamed(name: string): Conversation | undefined {
  return Object.entries(conversations).find(([known]) => known === name)?.[1]
}

/** A sentence in all languages, with its place. */
export interface KnownSentence {
  conversation: string
  chapter: Chapter
  speaker: number
  words: Text
  otherWords: OtherWords
}

export const knownSentences: KnownSentence[] = Object.entries(conversations).flatMap(
  ([conversation, { chapters }]) =>
    chapters
      .flatMap((chapter) => chapter.lines.map((line) => ({ chapter, line })))
      .map(({ chapter, line: [speaker, words] }, index) => ({
        conversation,
        chapter,
        speaker,
        words,
        otherWords: otherWords[conversation]?.[index] ?? ['', '', '', ''],
      })),
)

const byWords = new Map(
  knownSentences.flatMap((sentence) =>
    [...sentence.words, ...sentence.otherWords].map((words) => [words, sentence]),
  ),
)

/** Fewer characters could be the beginning of anything. */
const shortestBeginning = 4

/** Finds a sentence by its words in any language; also one that the end of a recording cut off. */
export function knownSentence(words: string) {
  const said = words.trim()
  const known = byWords.get(said)
  if (known || said.length < shortestBeginning) return known
  return [...byWords].find(([whole]) => whole.startsWith(said))?.[1]
}

/** What people say after so many sentences: the rest of a conversation, then the others. */
export function sentenceAfter(conversation: string, sentences: number): KnownSentence {
  const start = knownSentences.findIndex((known) => known.conversation === conversation)
  return sentenceAt(Math.max(0, start) + sentences)
}

/** What people say next; with a number, so many sentences later, or earlier. */
export function sentenceBehind(known: KnownSentence, sentences = 1): KnownSentence {
  return sentenceAt(knownSentences.indexOf(known) + sentences)
}

function sentenceAt(index: number) {
  return knownSentences.at(index % knownSentences.length) as KnownSentence
}
