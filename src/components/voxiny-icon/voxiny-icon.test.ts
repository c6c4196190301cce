/*
 * Checks an icon drawn as one glyph of a font: its box while the font is still missing and once it
 * is there, its line height, its glyph by name and its weight. The helpers look the element up
 * anew at each call.
 */
import { expect, test } from 'vitest'
import { draw } from '@/testing/draw'
import VoxinyIcon from './voxiny-icon.vue'

function icon() {
  const element = document.querySelector<HTMLElement>('.voxiny-icon')
  if (!element) throw new Error('there is no icon')
  return element
}

function box() {
  return [icon().offsetWidth, icon().offsetHeight]
}

// The first test, because the first icon asks for the font.
test('is a square of its size before and after its font has come', async () => {
  draw(VoxinyIcon, { name: 'xuanzhong', size: 20 })
  expect(box()).toEqual([20, 20])
  await document.fonts.load('20px voxiny', '\uE745')
  expect(box()).toEqual([20, 20])
})

test('is as high as its line when that is given', () => {
  const redraw = draw(VoxinyIcon, { name: 'xuanzhong', size: 20 })
  expect(icon().style.lineHeight).toBe('')
  redraw({ lineHeight: 32 })
  expect(icon().offsetHeight).toBe(32)
})

// "constructor" is among the unknown names because plain objects inherit a property of that name,
// so a careless lookup would find that and miss the fallback glyph.
test.each([
  ['xiangzuo', '\uE745'],
  ['no-such-icon', '\uE734'],
  ['constructor', '\uE734'],
  ['', '\uE734'],
  [undefined, '\uE734'],
])('%j shows its glyph, or a person', (name, glyph) => {
  draw(VoxinyIcon, { name })
  expect(icon().textContent).toBe(glyph)
})

test.each([
  [{}, '400'],
  [{ weight: 500 }, '500'],
  [{ weight: 500, bold: true }, '700'],
])('%j gives the weight %s', (props, weight) => {
  draw(VoxinyIcon, { name: 'xuanzhong', ...props })
  expect(icon().style.fontWeight).toBe(weight)
})
