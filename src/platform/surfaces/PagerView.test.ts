/*
 * Swipes through three pages and checks that the owner has the last word: the pager reports where
 * a swipe led, but rests on the page that the owner names in "current". Most tests use an owner
 * that hands the reported index straight back. The reports gather in one shared list, which is
 * emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { draw } from '@/testing/draw'
import { swipe } from '@/testing/touch'
import { sleep } from '../sleep'
import PagerView from './PagerView.vue'
import ScrollView from './ScrollView.vue'

const changes: [index: number, source: string][] = []
const middle = { x: 195, y: 300 }
/** Each 50 px high. */
const row = (width: number) =>
  h(ScrollView, { direction: 'horizontal' }, () =>
    h('p', { style: `width: ${width}px; height: 50px; margin: 0` }, '-'),
  )
/**
 * The wide row lies at 0 to 50 px and the one that fits at 50 to 100 px, so the height of a touch
 * picks the row. The tall block lets the page itself scroll.
 */
const list = () => [row(900), row(300), h('input'), h('div', { style: 'height: 2000px' })]
const pages = () =>
  [0, 1, 2].map((page) =>
    h('div', { key: page, style: 'height: 100%' }, [h(ScrollView, null, list)]),
  )

beforeEach(() => void changes.splice(0))

function pager() {
  const element = document.querySelector('.pager')
  if (!element) throw new Error('there is no pager')
  return element
}

/** An owner that follows every change. */
function drawFollowed(props = {}) {
  const redraw = draw(PagerView, { current: 0, ...props }, pages)
  const onChange = (index: number, source: string) => {
    changes.push([index, source])
    redraw({ current: index })
  }
  // Comes in a second step, because the listener needs the redraw that the first drawing returns.
  redraw({ onChange })
  return redraw
}

test('a swipe goes one page on and says that it was a touch', async () => {
  drawFollowed()
  await swipe({ ...middle, x: 350 }, { x: 40 })
  await vi.waitFor(() => expect(pager().scrollLeft).toBe(innerWidth))
  expect(changes).toEqual([[1, 'touch']])
})

test('goes back when its owner does not follow', async () => {
  const changed = vi.fn<(index: number) => void>()
  draw(PagerView, { current: 0, onChange: changed }, pages)
  await swipe({ ...middle, x: 350 }, { x: 40 })
  // The owner hears of the change but leaves "current" at 0, so the pager has to scroll back by
  // itself.
  await vi.waitFor(() => expect(changed).toHaveBeenCalledWith(1, 'touch'))
  await vi.waitFor(() => expect(pager().scrollLeft).toBe(0))
})

test('after a swipe its owner can go back and forth', async () => {
  const redraw = drawFollowed({ duration: 50 })
  await swipe({ ...middle, x: 350 }, { x: 40 })
  await vi.waitFor(() => expect(pager().scrollLeft).toBe(innerWidth))
  // The swipe has made the owner's page 1, so 0 comes first to be a real change.
  for (const current of [0, 1]) {
    redraw({ current })
    await vi.waitFor(() => expect(pager().scrollLeft).toBe(current * innerWidth))
  }
})

test('moves to the page of its owner in the given time, and reports nothing', async () => {
  const redraw = drawFollowed({ duration: 300 })
  redraw({ current: 2 })
  const isOnItsWay = () => pager().scrollLeft > 0 && pager().scrollLeft < 2 * innerWidth
  // Looks often enough to catch the pager between two pages during the 300 ms; a jump would fail
  // here.
  await vi.waitUntil(isOnItsWay, { interval: 10 })
  await vi.waitFor(() => expect(pager().scrollLeft).toBe(2 * innerWidth))
  expect(changes).toEqual([])
})

test('stays while touch is off', async () => {
  drawFollowed({ touchable: false })
  await swipe({ ...middle, x: 350 }, { x: 40 })
  // Nothing is expected to happen, so there is nothing to wait for but time.
  await sleep(300)
  expect(pager().scrollLeft).toBe(0)
  expect(changes).toEqual([])
})

test('leaves a swipe to a row that scrolls in the page, and the focus to the page in sight', async () => {
  drawFollowed()
  await swipe({ x: 250, y: 30 }, { x: 100 })
  await sleep(300)
  expect(document.querySelector('.pager p')?.parentElement?.scrollLeft).toBeGreaterThan(50)
  expect(pager().scrollLeft).toBe(0)

  const [, hidden] = document.querySelectorAll('input')
  // This field is on the second page, out of sight. Were it focused, the browser would scroll the
  // pager to it.
  hidden?.focus()
  expect(document.activeElement).not.toBe(hidden)

  const rowThatFits = { x: 350, y: 75 }
  // At 75 px the finger is on the row with nothing to scroll, so the swipe is left to the pager.
  await swipe(rowThatFits, { x: 40 })
  await vi.waitFor(() => expect(changes).toEqual([[1, 'touch']]))
})
