import { expect, test } from 'vitest'
import { sentenceAfter } from '../speech/conversations.ts'
import type { AudioRecord } from './records.ts'
import { withUnheard } from './unheardWords.ts'

const known = sentenceAfter('bicycles', 2)
const [, , text] = known.words
const record = { conversation: 'bicycles', language: 'en-US' } as AudioRecord
const firstWord = { begin: 500, end: 1000, speaker: 0, text: 'Spring ', translation: '', known }

test.each([
  ['the connection was lost', 2, []],
  ['the connection was lost', 5, []],
  ['the next connection heard no other one', 2, [[0, 2000]]],
  ['the next connection heard no other one', 5, [[0, 5000]]],
] as const)(
  'a last sentence that was cut off after its first word goes on to the end: %s, %i s',
  (_, duration, heard) => {
    const said = withUnheard({ ...record, duration, heard }, [firstWord])
    expect(said).toHaveLength(1)
    expect(text.startsWith(said[0]?.text ?? '')).toBe(true)
    // In English, people say 14 characters a second.
    expect(said[0]?.text.length).toBeGreaterThan(duration * 14 - 20)
    expect(said[0]?.end).toBeLessThanOrEqual(duration * 1000)
  },
)
