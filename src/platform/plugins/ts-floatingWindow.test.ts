/*
 * Takes the floating subtitle through its life over two pages: shown, given new texts, dragged,
 * used to go back, and closed.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { pageOf, startPages } from '@/testing/pages'
import { middleOf, swipe } from '@/testing/touch'
import { openPage, openPages } from '../pages/pages'
import { isShowing, show, updateText } from './ts-floatingWindow'

test('the subtitle floats over the pages, stays in reach and leads back to the recording', async () => {
  const blank = { render: () => null }
  await startPages([pageOf('/recording', blank, { isEntry: true }), pageOf('/words', blank)])
  const icon = (name: string) => `/service/images/floating/ic_${name}.png`
  show('Good', true, '早上', false, icon('font_size'), icon('back'), icon('close'))
  updateText('Good morning everyone, and welcome to the harbour walk.', '各位早安。')
  const subtitle = page.getByRole('complementary')
  await expect.element(subtitle).toHaveTextContent('harbour walk.各位早安。')

  // The swipe aims far below the screen, yet the right and bottom edges have to stay inside it.
  await swipe(middleOf(subtitle.element()), { x: 200, y: 2000 })
  const { right, bottom } = subtitle.element().getBoundingClientRect()
  expect([right <= innerWidth, bottom <= innerHeight]).toEqual([true, true])

  // The window counts the pages opened since it was shown. This one makes that 1, which offers the
  // way back, and Back closes just that page.
  await openPage('/words')
  await page.getByRole('button', { name: 'Back' }).click()
  await expect.poll(() => openPages().length).toBe(1)
  await page.getByRole('button', { name: 'Close' }).click()
  expect(isShowing()).toBe(false)
})
