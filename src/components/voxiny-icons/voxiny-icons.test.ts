/*
 * Checks an icon that leaves no element behind when its name is unknown, empty or missing, and
 * whose line height follows its size, 16 pixels when none is given.
 */
import { expect, test } from 'vitest'
import { draw } from '@/testing/draw'
import VoxinyIcons from './voxiny-icons.vue'

const icon = () => document.querySelector<HTMLElement>('.voxiny-icons')

test('shows the glyph of its name, and nothing at all for any other', () => {
  const redraw = draw(VoxinyIcons, { name: 'xiangzuo' })
  expect(icon()?.textContent).toBe('\uE7AE')
  const others = ['no-such-icon', 'constructor', '', undefined]
  const drawn = others.map((name) => {
    // Read right after each redraw, without a wait.
    redraw({ name })
    return icon()
  })
  expect(drawn).toEqual([null, null, null, null])
})

test('its line is as high as the icon', () => {
  const redraw = draw(VoxinyIcons, { name: 'shouji' })
  expect(icon()?.style.lineHeight).toBe('16px')
  redraw({ size: 14 })
  expect(icon()?.style.lineHeight).toBe('14px')
})
