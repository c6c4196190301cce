import type { Text } from '../../src/texts.ts'
import { bicycles } from './bicycles.ts'
import type { Chapter, Conversation } from './conversation.ts'
import { market } from './market.ts'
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
}

export const knownSentences: KnownSentence[] = Object.entries(conversations).flatMap(
  ([conversation, { chapters }]) =>
    chapters.flatMap((chapter) =>
      chapter.lines.map(([speaker, words]) => ({ conversation, chapter, speaker, words })),
    ),
)

const byWords = new Map(
  knownSentences.flatMap((sentence) => sentence.words.map((words) => [words, sentence])),
)

/** Finds a sentence by its words in any language. */
export function knownSentence(words: string) {
  return byWords.get(words.trim())
}

/** What people say after so many sentences: the rest of a conversation, then the others. */
export function sentenceAfter(conversation: string, sentences: number): KnownSentence {
  const start = knownSentences.findIndex((known) => known.conversation === conversation)
  const index = (Math.max(0, start) + sentences) % knownSentences.length
  return knownSentences[index] as KnownSentence
}
