/*
 * Runs one table of texts through finding, highlighting and replacing, so that the three agree on
 * what counts as a match.
 */
import { expect, test } from 'vitest'
import { replaceLiteral } from '@/common/detail/literalText'
import { findSentences, highlightSegments } from './transcriptSearch'

// Each row holds its name, the text, the query, the replacement and the text expected afterwards.
// `$&` must arrive as those two characters, not as the match.
test.each([
  ['its signs for what they are', 'a.b*(c) abb', 'B*(C', '$&', 'a.$&) abb'],
  ['letters in either width and case', 'ＡＢＣ abc', 'ａB', 'x', 'xＣ xc'],
  ['katakana in either width', 'ｶﾞｲﾄﾞとガイド', 'ガイド', 'x', 'xとx'],
  ['narrow katakana', 'ガイド', 'ｶﾞｲ', 'x', 'xド'],
  ['an accent that stands behind its letter', 'Cafe\u0301!', 'é', 'e', 'Cafe!'],
  ['a letter that has its accent in it', 'Café か\u3099', 'fe\u0301', 'fé', 'Café か\u3099'],
  ['nothing for blanks', 'a b', ' ', 'x', 'a b'],
])('a search finds %s', (_, text, query, replacement, replaced) => {
  const isFound = query.trim() !== ''
  const segments = highlightSegments(text, query)
  expect(findSentences([{ text }], query)).toHaveLength(isFound ? 1 : 0)
  expect(segments.some(({ isHit }) => isHit)).toBe(isFound)
  // Highlighting may cut the text up but must not normalise or lose a character.
  expect(segments.map((segment) => segment.text).join('')).toBe(text)
  expect(replaceLiteral(text, query, replacement, true)).toBe(replaced)
})
