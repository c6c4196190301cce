/*
 * Checks that a label takes new text after its text node has been replaced by an element, as
 * browser translation does.
 */
import { expect, test } from 'vitest'
import { draw } from '@/testing/draw'
import TranscriptLabel from './TranscriptLabel.vue'

test('the time of a sentence takes the place of a text that the browser has translated', () => {
  const redraw = draw(TranscriptLabel, { text: 'Recognizing...' })
  const label = document.querySelector('.label')
  const text = document.evaluate('//text()[contains(., "Recognizing")]', document).iterateNext()
  const translated = document.createElement('font')
  translated.textContent = 'Wird erkannt …'
  text?.parentNode?.replaceChild(translated, text)
  redraw({ text: '00:07' })
  // Signs may precede the time, but leftover translated words would fail the match.
  expect(label?.textContent).toMatch(/^\W*00:07$/)
})
