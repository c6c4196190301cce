/*
 * Gives parsers and editing functions input that is small to send but costly for a careless
 * algorithm, and checks both the result and the time. This work is synchronous: while it runs, the
 * service can answer nobody else.
 */
import { expect, test } from 'vitest'
import { readExportContent } from './data/exportContent.ts'
import type { AudioRecord } from './data/records.ts'
import { correctSentences, type NumberedSentence } from './data/transcriptEdits.ts'
import { withUnheard } from './data/unheardWords.ts'
import { readMarkdown } from './documents/markdown.ts'
import type { World } from './world.ts'

const day = 86_400_000
const many = <T>(count: number, make: (index: number) => T) =>
  Array.from({ length: count }, (_, index) => make(index))
const sentenceAt = (begin: number, number: number): NumberedSentence => ({
  begin,
  end: begin + 1000,
  speaker: 0,
  text: 'a',
  translation: '',
  number,
})

test.each<[string, () => unknown, unknown]>([
  ['lists in quotations', () => readMarkdown(`${'> - '.repeat(24)}\na`).length, 1],
  ['quotations in each other', () => readMarkdown(`${'>'.repeat(5000)}a`).length, 1],
  [
    'sentences days apart',
    () => {
      // One second of speech every two days: filling the silence between them in small steps would
      // yield a huge list.
      const live = many(1000, (index) => sentenceAt(index * 2 * day, index))
      const duration = (2000 * day) / 1000
      const record = { conversation: 'bicycles', language: 'en-US', heard: [[0, 1]], duration }
      return withUnheard(record as unknown as AudioRecord, live).length < 50_000
    },
    true,
  ],
  [
    'one output, named again and again',
    () => {
      const items = many(50_000, () => ({ type: 'summary' }))
      return readExportContent(JSON.stringify({ type: 'aggregate', items }))
    },
    { kind: 'outputs', outputs: [{ type: 'summary' }] },
  ],
  [
    'corrections, the last of which is none',
    () => {
      const sentences = many(20_000, (index) => sentenceAt(index, index))
      // Each edit names the last sentence. Searching from the start for each would take 400,000 ×
      // 20,000 = 8 billion steps. The empty edit at the end has the whole request refused.
      const edits = many(400_000, () => ({ sentence_id: 19_999, text: 'b' }))
      const body = { channel_id: 0, sentences: [...edits, {}] }
      const refusal = correctSentences({} as World, {} as AudioRecord, sentences, body)
      return refusal !== undefined
    },
    true,
  ],
])('what one person writes holds up nobody: %s', (_, read, result) => {
  // Making the input happens inside `read` and counts towards the four seconds.
  const start = performance.now()
  expect(read()).toEqual(result)
  expect(performance.now() - start).toBeLessThan(4000)
})
