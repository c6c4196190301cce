/*
 * Checks the order and the keys of compared lines, and the size from which diffLines gives up.
 */
import { expect, test } from 'vitest'
import { diffLines } from './lineDiff'

const signs = { unchanged: ' ', added: '+', removed: '-' }

test.each([
  ['', '', []],
  ['x', 'y', ['0:0 -x', '1:0 +y']],
  ['a\nb', 'b\na', ['0:0 -a', '1:0  b', '2:1 +a']],
  ['', 'a', ['0:0 +a']],
  ['a\n', 'a', ['0:0  a', '1:1 -']],
  ['a\nb\nc', 'a\nB\nc', ['0:0  a', '1:1 -b', '2:1 +B', '2:2  c']],
])('from %j to %j', (before, after, expected) => {
  const { lines } = diffLines(before, after)
  expect(lines.map(({ key, kind, text }) => `${key} ${signs[kind]}${text}`)).toEqual(expected)
})

test('texts that are too long are not compared', () => {
  // 499 lines each make 500 × 500 = 250,000 cells, just within the limit; one more line makes 501
  // × 500 = 250,500.
  const text = (lines: number) => Array.from({ length: lines }, (_, at) => `${at}`).join('\n')
  expect(diffLines(text(499), text(499))).toMatchObject({ fallback: false, lines: { length: 499 } })
  expect(diffLines(text(500), text(499))).toEqual({ fallback: true, lines: [] })
})
