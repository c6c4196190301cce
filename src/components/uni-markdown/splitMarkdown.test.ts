/*
 * Checks where long texts are cut, and what is repeated around the pieces.
 */
import { expect, test } from 'vitest'
import { splitMarkdown } from './splitMarkdown'

// The limit is 24. The table's head takes 10, which leaves room for two rows of 7. The emoji
// starts at 23 and takes two places, so it moves on whole.
test.each([
  ['short texts stay whole', 'One\n\nTwo', ['One\n\nTwo']],
  [
    'longer ones are cut between blocks',
    'A first block.\n\nA second one.\n\nThird.',
    ['A first block.\n\n', 'A second one.\n\nThird.'],
  ],
  [
    'a blank line in code ends no block',
    'Text before it.\n\n```\none\n\ntwo\n```\n\nText behind it.',
    ['Text before it.\n\n', '```\none\n\ntwo\n```\n\n', 'Text behind it.'],
  ],
  [
    'each piece of a long table has its head',
    '|a|\n|---|\n|1234|\n|5678|\n|9012|\n|3456|',
    ['|a|\n|---|\n|1234|\n|5678|\n', '|a|\n|---|\n|9012|\n|3456|'],
  ],
  [
    'each piece of long code is code',
    '```\n12345678\n12345678\n12345678\n```',
    ['```\n12345678\n\n```\n', '```\n12345678\n\n```\n', '```\n12345678\n```\n'],
  ],
  ['no character is cut', `${'a'.repeat(23)}😀b`, ['a'.repeat(23), '😀b']],
])('%s', (_, text, pieces) => {
  expect(splitMarkdown(text, 24)).toEqual(pieces)
})
