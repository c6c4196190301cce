/*
 * Draws the sheet for editing a lexicon by itself and checks that its Confirm button stays above a
 * soft keyboard.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { draw } from '@/testing/draw'
import { coverPage } from '@/testing/softKeyboard'
import LexiconSheet from './uni-keywords-lexicon-popup.vue'

await import('@/platform/phone.css')

test('a lexicon can be saved while the keyboard is up', async () => {
  onTestFinished(() => coverPage(0))
  setAppLocale('en-US')
  draw(LexiconSheet, {
    visible: true,
    initialTitle: 'Names',
    initialWords: 'Mei',
    place: ['lexicon', 'test'],
    submitting: false,
    maxWordsPerLexicon: 100,
  })
  // In a window 800 high, a keyboard of 336 leaves 464, and the lower edge of the button may be at
  // 464 at most.
  coverPage(336)
  const save = page.getByRole('button', { name: 'Confirm' })
  const lowerEdge = () => save.element().getBoundingClientRect().bottom
  await expect.poll(lowerEdge).toBeLessThanOrEqual(innerHeight - 336)
})
