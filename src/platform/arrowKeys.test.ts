/*
 * Presses real keys on a small page with a menu, to check the arrow key and Escape handling
 * together with the focus that useMenu moves.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, shallowRef } from 'vue'
import { draw } from '@/testing/draw'
import { followArrowKeys } from './arrowKeys'
import { pressBackWithEscape } from './pages/pressBack'
import { useMenu } from './surfaces/useMenu'

const isOpen = shallowRef(false)
const menu = shallowRef<HTMLElement | null>(null)

const PageWithMenu = {
  setup() {
    useMenu(menu, () => (isOpen.value = false))
    return () => [
      h('button', { onClick: () => (isOpen.value = true) }, 'More'),
      isOpen.value &&
        h('div', { role: 'menu', ref: menu }, [
          h('button', { role: 'menuitem' }, 'Rename'),
          h('button', { role: 'menuitem' }, 'Delete'),
        ]),
      h('button', 'Behind'),
    ]
  },
}

test('a menu has the keyboard until Escape gives it back to its button', async () => {
  followArrowKeys()
  pressBackWithEscape()
  draw(PageWithMenu, {})
  const focusAfter = async (keys: string) => {
    await userEvent.keyboard(keys)
    return document.activeElement?.textContent
  }
  ;(page.getByText('More').element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('menu')).toHaveFocus()
  // The menu itself has the focus and is no entry, so its index is -1, and one step down gives 0,
  // the first entry.
  expect(await focusAfter('{ArrowDown}')).toBe('Rename')
  expect(await focusAfter('{Tab}')).toBe('Delete')
  // From the last of two entries, (1 + 1) % 2 leads back to 0; "Behind" is never reached.
  expect(await focusAfter('{Tab}')).toBe('Rename')
  expect(await focusAfter('{ArrowUp}')).toBe('Delete')
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('More')).toHaveFocus()
})
