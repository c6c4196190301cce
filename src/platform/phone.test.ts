/*
 * Loads the phone stylesheet and reads the computed font size of an input and a textarea in a
 * card: 13px around them becomes 16px, while 18px stays 18px.
 */
import { expect, onTestFinished, test } from 'vitest'

await import('./phone.css')

test('no iPhone zooms in on a field among small texts, and a large field stays large', () => {
  const card = document.createElement('div')
  card.innerHTML = '<input><textarea></textarea>'
  document.body.append(card)
  onTestFinished(() => card.remove())
  const sizes = (around: string) => {
    card.style.fontSize = around
    return [...card.children].map((field) => getComputedStyle(field).fontSize)
  }
  expect(sizes('13px')).toEqual(['16px', '16px'])
  expect(sizes('18px')).toEqual(['18px', '18px'])
})
