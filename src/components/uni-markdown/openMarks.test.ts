/*
 * Checks how `withoutOpenMarks` completes or trims a text that is still growing, and that it stays
 * quick on long runs of marks. Each pair holds the text so far and what is drawn for it.
 */
import { expect, test } from 'vitest'
import { withoutOpenMarks } from './openMarks'

// Complete earlier lines stay as they are, except a table header still waiting for its dashes.
// Inside a fence, marks are left alone.
test.each([
  ['a **b', 'a **b**'],
  ['a **', 'a '],
  ['a **b*', 'a **b**'],
  ['a **b *c', 'a **b *c*\u200b**'],
  ['a `b*c', 'a `b*c`'],
  ['a ** b', 'a ** b'],
  ['a **b\nc', 'a **b\nc'],
  ['a [b', 'a '],
  ['a [b]', 'a '],
  ['a **[b](https://c.d/e', 'a '],
  ['a [b] c', 'a [b] c'],
  [`[0, 1) ${'a'.repeat(40)}`, `[0, 1) ${'a'.repeat(40)}`],
  ['a<br', 'a'],
  ['a\n## ', 'a\n'],
  ['a\n- **', 'a\n'],
  ['a\n12', 'a\n'],
  ['a\n2026.', 'a\n'],
  ['a\n2026.9', 'a\n2026.9'],
  ['a\n---\n', 'a\n---\n'],
  ['a\n| b | c', 'a\n'],
  ['a\n| b | c |\n|---|-', 'a\n'],
  ['a\n| b | c |\n|---|---', 'a\n| b | c |\n|---|---'],
  ['| b |\n|---|\n| **c', '| b |\n|---|\n| **c**'],
  ['| a\nb', '| a\nb'],
  ['```\n| a **b', '```\n| a **b'],
  ['```\na\n``', '```\na\n'],
  ['  ```\n  a\n  ', '  ```\n  a\n'],
  ['```\na\n```\na **b', '```\na\n```\na **b**'],
])('%j is drawn as %j while it goes on', (text, expected) => {
  expect(withoutOpenMarks(text)).toBe(expected)
})

test.each(['[', '[a](', '*', '**a', '*a ', '~', '`', '[a]', '|', '1', ' ', '\n', '|\n', '```\n'])(
  'many of %j take no time',
  { retry: 5 },
  (piece) => {
    // About 50,000 characters, the length at which prepared texts are cut.
    const text = piece.repeat(50_000 / piece.length)
    const start = performance.now()
    // Tries a beginning, a middle and an almost full text, so that the last piece is sometimes cut
    // through.
    for (const end of [1, 25_000, 49_999]) withoutOpenMarks(text.slice(0, end))
    expect(performance.now() - start).toBeLessThan(300)
  },
)
