import { expect, test } from 'vitest'
import { withoutOpenMarks } from './openMarks'

/** Each text with "^" where it is cut. */
test.each([
  ['a **b^c** d', 'a **b**'],
  ['a *^*bc** d', 'a '],
  ['a **bc*^* d', 'a **bc**'],
  ['a **b *c^d* e** f', 'a **b *c***'],
  ['a **b^ without an end', 'a **b'],
  ['a [b^c](https://d.e/f)', 'a [b](https://d.e/f)'],
  ['a [bc](https://d^.e/f)', 'a [bc](https://d.e/f)'],
  ['a\n#^# b', 'a\n'],
  ['a\n- ^b', 'a\n'],
  ['12^34', ''],
  ['---^', '---'],
  ['a\n\n| b^ | c |\n|---|---|\n| d | e |', 'a\n\n| b | c |\n|---|---|'],
  ['| b | c |^\n|---|---|', '| b | c |\n|---|---|'],
  ['| b | c |\n|--^-|---|', '| b | c |\n|---|---|'],
  ['```\na **b^c** d', '```\na **b'],
  ['```\na\n```\na **b^c** d', '```\na\n```\na **b**'],
  ['a\n^b', 'a\n'],
])('%j is drawn as %j', (marked, expected) => {
  expect(withoutOpenMarks(marked.replace('^', ''), marked.indexOf('^'))).toBe(expected)
})

test.each(['[', '[a](', '*', '**a', '~', '`', '[a]', '|', '1', '\n', '```\n'])(
  'many of %j take no time',
  (piece) => {
    const text = piece.repeat(50_000 / piece.length)
    const start = performance.now()
    for (const end of [1, 25_000, 49_999]) withoutOpenMarks(text, end)
    expect(performance.now() - start).toBeLessThan(300)
  },
)
