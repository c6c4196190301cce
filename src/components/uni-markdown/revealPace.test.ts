/*
 * Checks where a cut may fall beside citation links, and that finding it stays quick.
 */
import { expect, test } from 'vitest'
import { extendPastCitation } from './revealPace'

// In the first rows the link spans 2 to 21: a cut at either edge stays, one inside moves to 21.
test.each([
  ['ab[1](#agent-cite-c1)c', 2, 2],
  ['ab[1](#agent-cite-c1)c', 3, 21],
  ['ab[1](#agent-cite-c1)c', 20, 21],
  ['ab[1](#agent-cite-c1)c', 21, 21],
  ['[1](#agent-cite-c1)[[2](#agent-cite-c22)', 20, 40],
  ['[a][1](#agent-cite-c1)', 2, 2],
  ['[a\n1](#agent-cite-c1)', 4, 4],
  ['1](#agent-cite-c1)', 4, 4],
  ['[1](#agent-cite-c)', 4, 4],
])('%j cut at %i is shown up to %i', (text, cut, expected) => {
  expect(extendPastCitation(text, cut)).toBe(expected)
})

test('open brackets take no time', { retry: 5 }, () => {
  const text = '['.repeat(50_000)
  const start = performance.now()
  for (let cut = 0; cut < text.length; cut += 500) extendPastCitation(text, cut)
  expect(performance.now() - start).toBeLessThan(500)
})
