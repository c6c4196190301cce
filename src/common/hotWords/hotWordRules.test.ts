/*
 * Checks how a typed list is split into words and how long a word counts.
 */
import { expect, test } from 'vitest'
import { hotWordLength, splitHotWords } from './hotWordRules'

test('words are separated as people write lists, and may hold blanks and full-width semicolons', () => {
  const text = ' Voxiny,聞箋;語音，辨識、 deep learning \r\nA；B,,A；B\n'
  const words = ['Voxiny', '聞箋', '語音', '辨識', 'deep learning', 'A；B', 'A；B']
  expect(splitHotWords(text)).toEqual(words)
  expect(splitHotWords(' ,，\n')).toEqual([])
})

test('a Chinese character counts as two', () => {
  // Four characters plus one extra for each of the two Chinese ones; kana get none.
  expect(hotWordLength('語音AI')).toBe(6)
  expect(hotWordLength('かな')).toBe(2)
})
