/*
 * Checks a list that draws only the rows near the screen: that what is being read stays put when
 * rows change, that focus survives scrolling, how rows are padded, and what a long press by finger
 * or menu key reports. Rows are built from keys such as r12, and the number also gives the height,
 * so heights differ but stay the same at each draw. The tests measure the real layout, so they
 * wait until rows are drawn before they scroll or press.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, nextTick, type Component } from 'vue'
import { draw } from '@/testing/draw'
import { middleOf, putFinger } from '@/testing/touch'
import UniViewListOf from './uni-view-list.vue'

const UniViewList = UniViewListOf as Component

const keysTo = (count: number) => Array.from({ length: count }, (_, index) => `r${index}`)
const toRows = (keys: string[]) => keys.map((key) => ({ key }))

/** Rows of different heights, as records have them. */
function drawRow({ row }: { row: { key: string } }) {
  // Heights run from 60 to 240 pixels in steps of 30: r0 gets 60, r6 gets 240 and r7 is back at
  // 60.
  const height = 60 + (Number(row.key.slice(1)) % 7) * 30
  return h('div', { class: 'row', id: row.key, style: `height: ${height}px` }, row.key)
}

function drawList(keys: string[], props = {}) {
  return draw(UniViewList, { rows: toRows(keys), ...props }, drawRow as () => unknown)
}

const rowsDrawn = () => [...document.querySelectorAll<HTMLElement>('.row')]
const scroller = () => document.querySelector<HTMLElement>('.scroller') ?? document.body
const topOf = (id: string) => document.getElementById(id)?.getBoundingClientRect().top
const nextFrame = () => new Promise(requestAnimationFrame)

async function scrollTo(top: number) {
  scroller().scrollTop = top
  await vi.waitFor(() => expect(firstInView()).toBeDefined())
  // The offset need not be exact, but the list must not be thrown back to the top: after a scroll
  // to 20,000, anything above 10,000 will do.
  await vi.waitFor(() => expect(scroller().scrollTop).toBeGreaterThan(top / 2))
}

/**
 * Sorts by place on the screen, because the order in the document need not be the same. The first
 * row whose bottom is below the top edge counts, even when its upper part is cut off.
 */
function firstInView() {
  return rowsDrawn()
    .toSorted((one, other) => one.getBoundingClientRect().top - other.getBoundingClientRect().top)
    .find((row) => row.getBoundingClientRect().bottom > 0)?.id
}

test('of ten thousand rows, only those near the screen are drawn', async () => {
  drawList(keysTo(10_000))
  await vi.waitFor(() => expect(rowsDrawn().length).toBeGreaterThan(5))
  await scrollTo(400_000)
  // Rows are 150 pixels high on average, so 400,000 lies more than two thousand rows down, and
  // still fewer than 40 may exist.
  expect(rowsDrawn().length).toBeLessThan(40)
})

// Keys from r9000 up can't clash with the 2000 rows, r0 to r1999. The last case puts r9000 to
// r9049 on top and drops r0, so the list grows by 49 rows above the reader.
test.for<[string, (keys: string[], first: number) => string[]]>([
  ['three come at the top', (keys) => ['r9001', 'r9002', 'r9003', ...keys]],
  ['the first two go', (keys) => keys.slice(2)],
  ['one goes just above the screen', (keys, at) => keys.toSpliced(at - 1, 1)],
  ['fifty come above and one goes', (keys) => [...keysTo(9050).slice(9000), ...keys.slice(1)]],
])('what the reader sees stays where it is while %s', async ([, change]) => {
  const keys = keysTo(2000)
  const redraw = drawList(keys)
  await vi.waitFor(() => expect(rowsDrawn().length).toBeGreaterThan(5))
  await scrollTo(20_000)
  // Scrolling has to settle before the place is noted, or a late shift would pass for a jump
  // caused by the change.
  await new Promise((resolve) => setTimeout(resolve, 300))
  const first = firstInView() ?? ''
  const top = topOf(first)

  redraw({ rows: toRows(change(keys, keys.indexOf(first))) })
  // The place is noted frame by frame, because a jump that is mended one frame later would still
  // be seen.
  const tops: (number | undefined)[] = []
  for (let frame = 0; frame < 12; frame++) {
    await nextFrame()
    // After the layout of this frame, as it is painted.
    await new Promise((resolve) => setTimeout(resolve))
    tops.push(topOf(first))
  }
  // With 0 digits, toBeCloseTo allows less than half a pixel. A row that was taken away gives
  // undefined and fails as well.
  for (const seen of tops) expect(seen).toBeCloseTo(top ?? 0, 0)
})

test('at the top, a new row shows', async () => {
  const redraw = drawList(keysTo(50))
  await vi.waitFor(() => expect(firstInView()).toBe('r0'))
  redraw({ rows: toRows(['r99', ...keysTo(50)]) })
  await vi.waitFor(() => expect(firstInView()).toBe('r99'))
  expect(scroller().scrollTop).toBe(0)
})

test('a row keeps the focus while the list scrolls away from it', async () => {
  const slot = ({ row }: { row: { key: string } }) => h('button', { class: 'row' }, row.key)
  draw(UniViewList, { rows: toRows(keysTo(2000)) }, slot as () => unknown)
  await vi.waitFor(() => expect(rowsDrawn().length).toBeGreaterThan(5))
  const [row] = rowsDrawn()
  row?.focus()
  await scrollTo(20_000)
  await nextFrame()
  // The very same element must still be in the document, though far off the screen: a browser
  // drops the focus of an element that is removed.
  expect(document.activeElement).toBe(row)
})

test('rows have their own padding above, and the last one that of the list below', async () => {
  const rows = [{ key: 'r1', paddingTop: 20 }, { key: 'r2' }]
  draw(UniViewList, { rows, bottomPadding: 30 }, drawRow as () => unknown)
  await vi.waitFor(() => expect(rowsDrawn()).toHaveLength(2))
  const paddings = rowsDrawn().map((row) => row.parentElement?.style.padding)
  // The second row names no padding and gets 8 pixels above; only the last row gets the 30 of the
  // list below it.
  expect(paddings).toEqual(['20px 12px 0px', '8px 12px 30px'])
})

test('a finger that rests on a row tells which, and taps nothing when it is lifted', async () => {
  const onLongpress = vi.fn<(index: number, row: object) => void>()
  const onClick = vi.fn<() => void>()
  const slot = (props: { row: { key: string } }) => h('div', { onClick }, [drawRow(props)])
  draw(UniViewList, { rows: toRows(keysTo(5)), onLongpress }, slot as () => unknown)
  await vi.waitFor(() => expect(rowsDrawn()).toHaveLength(5))
  await nextTick()

  const finger = await putFinger(middleOf(document.getElementById('r2') ?? document.body))
  await vi.waitFor(() => expect(onLongpress).toHaveBeenCalledExactlyOnceWith(2, { key: 'r2' }))
  await finger.lift()
  expect(onClick).not.toHaveBeenCalled()
})

// The number is the mouse button that the contextmenu event carries in each browser.
test.each([
  ['Chrome', 0],
  ['Firefox', 2],
])('where %s tells of a finger that rests, it and the next press count', async (_, button) => {
  const onLongpress = vi.fn<(index: number, row: object) => void>()
  const onClick = vi.fn<() => void>()
  const slot = ({ row }: { row: { key: string } }) =>
    h('button', { class: 'row', onClick }, row.key)
  draw(UniViewList, { rows: toRows(keysTo(5)), onLongpress }, slot as () => unknown)
  await vi.waitFor(() => expect(rowsDrawn()).toHaveLength(5))

  // No finger of a test gets that far: on Android, no click follows.
  const finger = { pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true }
  // dispatchEvent gives false when a handler prevented the default. Only the contextmenu may be
  // stopped, which keeps the browser's own menu away.
  const isLeftToBrowser = ['pointerdown', 'contextmenu', 'pointerup'].map((type) =>
    rowsDrawn()[2]?.dispatchEvent(
      new PointerEvent(type, { ...finger, button: type === 'contextmenu' ? button : 0 }),
    ),
  )
  expect(isLeftToBrowser).toEqual([true, false, true])
  expect(onLongpress).toHaveBeenCalledExactlyOnceWith(2, { key: 'r2' })

  // As screen readers press it.
  rowsDrawn()[2]?.click()
  // No click followed the long press, so the list must not still be waiting to swallow one when
  // this press comes.
  expect(onClick).toHaveBeenCalledOnce()
})

test('the menu key counts as a finger that rests on the row', async () => {
  const onLongpress = vi.fn<(index: number, row: object) => void>()
  const slot = ({ row }: { row: { key: string } }) => h('button', { class: 'row' }, row.key)
  draw(UniViewList, { rows: toRows(keysTo(5)), onLongpress }, slot as () => unknown)
  await vi.waitFor(() => expect(rowsDrawn()).toHaveLength(5))
  // A key press goes to the focused element, so the focus is what picks row 2.
  rowsDrawn()[2]?.focus()
  await userEvent.keyboard('{ContextMenu}')
  await vi.waitFor(() => expect(onLongpress).toHaveBeenCalledExactlyOnceWith(2, { key: 'r2' }))
})
