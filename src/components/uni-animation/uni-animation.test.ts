/*
 * Checks that the drawing keeps moving, rests while it is hidden and then goes on, and that its
 * text line exists only when there is a text.
 */
import { expect, test, vi } from 'vitest'
import { sleep } from '@/platform/sleep'
import { draw } from '@/testing/draw'
import UniAnimation from './uni-animation.vue'

test('moves on and on, and rests while nobody sees it', async () => {
  draw(UniAnimation, {})
  const drawing = await vi.waitUntil(() => document.querySelector('.uni-animation svg'))
  const frame = () => drawing.innerHTML
  // Compares the markup of the drawing 100 ms apart; the callers poll it, as a rest or a restart
  // may come late.
  const movesOn = async () => {
    const before = frame()
    await sleep(100)
    return frame() !== before
  }
  await expect.poll(movesOn).toBe(true)

  const host = drawing.closest<HTMLElement>('body > div')
  // This skips the rendering of the contents but leaves the component mounted.
  if (host) host.style.contentVisibility = 'hidden'
  await expect.poll(movesOn).toBe(false)
  if (host) host.style.contentVisibility = ''
  await expect.poll(movesOn).toBe(true)
})

test('a text stands below it, and no empty line', () => {
  const redraw = draw(UniAnimation, { text: 'Transcribing...' })
  expect(document.querySelector('p')?.textContent).toBe('Transcribing...')
  redraw({ text: '' })
  expect(document.querySelector('p')).toBeNull()
})
