import type { Text } from '../../src/texts.ts'

/** Something that people could have said, in each language, with what a listener would note of it. */
export interface Conversation {
  title: Text
  /** Its key points. */
  topics: Text[]
  speakers: Text[]
  chapters: Chapter[]
  todos: Text[]
  /** What a listener would propose to do besides, and which speaker could; -1 for none of them. */
  suggestions: (readonly [speaker: number, title: Text])[]
}

export interface Chapter {
  title: Text
  summary: Text
  lines: Line[]
}

/** A sentence and who says it, by their place among the speakers. */
type Line = readonly [speaker: number, words: Text]
