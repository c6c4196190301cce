/*
 * Compares the few lines that mainChangesOfText tells about a change with those expected. The
 * first entry of each row completes the title of its test.
 */
import { expect, test } from 'vitest'
import { mainChangesOfText } from './changeReview'

test.each([
  ['what is new', '- Old', '- **New** words', ['New words']],
  ['what goes, if nothing is new', 'One\nTwo', 'One', ['Two']],
  ['sentences before headings', '', '# Title\n1. First\n2) Second', ['First', 'Second']],
  ['headings, if there is nothing else', '', '## Title', ['Title']],
  ['each once, and not all', '', '- a\n* a\n+ b\n• c\n- d', ['a', 'b', 'c']],
  ['nothing of blank lines', 'a', 'a\n \n', []],
])('a review tells %s', (_what, before, after, told) => {
  expect(mainChangesOfText(before, after)).toEqual(told)
})
