/*
 * Draws a ScrollView with rows of known height, moves it by touch or by new props, and checks
 * which events it tells and where its content lies. The shared listeners write event names into
 * one array, so a test can compare the whole sequence, including events that should not have come.
 * Props change through the function that draw returns, and the tests then wait, because the effect
 * shows only later.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { draw } from '@/testing/draw'
import { swipe } from '@/testing/touch'
import { sleep } from '../sleep'
import ScrollView from './ScrollView.vue'

const events: string[] = []
const told = (name: string) => () => events.push(name)
const listeners = {
  onRefresherrefresh: told('refresh'),
  onRefresherrestore: told('restore'),
  onRefresherabort: told('abort'),
  onScrolltolower: told('lower'),
  onScrolltoupper: told('upper'),
}
/**
 * Swipes start here, so a target of y 420 is a pull of 120 px, y 340 one of 40 px, and y 200 a
 * push up by 100 px.
 */
const middle = { x: 195, y: 300 }

/** Each 100 px high. */
const rows = (count: number) => () =>
  Array.from({ length: count }, (_, row) =>
    h('div', { id: `row-${row}`, style: 'height: 100px' }, row),
  )

// Emptied in place, because the listeners hold on to this very array.
beforeEach(() => void events.splice(0))

function scroller() {
  const element = document.querySelector('.scroller')
  if (!element) throw new Error('there is no scroll view')
  return element
}

test('a pull beyond the threshold refreshes, holds open, and tells when it is back', async () => {
  const pulls: number[] = []
  const pulled = ({ detail }: { detail: { dy: number } }) => pulls.push(detail.dy)
  const props = { ...listeners, refresherEnabled: true, onRefresherpulling: pulled }
  const redraw = draw(ScrollView, props, rows(20))
  // Plays the owner that takes up the refresh. It needs redraw, which exists only after the first
  // drawing, so it replaces the shared listener afterwards.
  const refresh = () => {
    events.push('refresh')
    redraw({ refresherTriggered: true })
  }
  redraw({ onRefresherrefresh: refresh })

  await swipe(middle, { y: 420 })
  // Long enough for a "restore" that comes too early to land in the events.
  await sleep(400)
  expect(events).toEqual(['refresh'])
  // Equal to its own sorted copy means that the distance never shrank during the pull.
  expect(pulls).toEqual(pulls.toSorted((one, other) => one - other))
  expect(pulls.at(-1)).toBeGreaterThan(40)
  // While the refresh is triggered, the content stays 40 px down, although the finger has gone.
  expect(scroller().getBoundingClientRect().top).toBe(40)

  redraw({ refresherTriggered: false })
  await vi.waitFor(() => expect(events).toEqual(['refresh', 'restore']))
  expect(scroller().getBoundingClientRect().top).toBe(0)
})

test('a pull that its owner does not take up goes back', async () => {
  draw(ScrollView, { ...listeners, refresherEnabled: true }, rows(20))
  await swipe(middle, { y: 420 })
  // Nobody sets refresherTriggered here, so "restore" has to follow without any change of props.
  await vi.waitFor(() => expect(events).toEqual(['refresh', 'restore']))
})

test('a refresher switched off during a refresh goes back, and comes again with it', async () => {
  const props = { ...listeners, refresherEnabled: true, refresherTriggered: true }
  const redraw = draw(ScrollView, props, rows(20))
  const top = () => scroller().getBoundingClientRect().top
  await vi.waitFor(() => expect(top()).toBe(40))
  redraw({ refresherEnabled: false })
  // The refresh came from the prop and not from a pull, so "restore" stands alone, without a
  // "refresh" before it.
  await vi.waitFor(() => expect(events).toEqual(['restore']))
  expect(top()).toBe(0)
  // refresherTriggered is still true, so switching the refresher on is enough to open it again.
  redraw({ refresherEnabled: true })
  await vi.waitFor(() => expect(top()).toBe(40))
})

test('a short pull is abandoned', async () => {
  draw(ScrollView, { ...listeners, refresherEnabled: true }, rows(20))
  await swipe(middle, { y: 340 })
  await sleep(400)
  expect(events).toEqual(['abort'])
  expect(scroller().getBoundingClientRect().top).toBe(0)
})

test.for<[string, () => unknown]>([
  ['an inner list that can scroll up', () => innerList().scrollTo({ top: 50 })],
  ['selected text', () => document.getSelection()?.selectAllChildren(innerList())],
])('a pull on %s is left to it', async ([, prepare]) => {
  draw(ScrollView, { ...listeners, refresherEnabled: true }, listInList)
  // Only after drawing, since the inner list has to exist before it can be scrolled or selected.
  prepare()
  await swipe(middle, { y: 420 })
  await sleep(300)
  // Before the check, so that a failure leaves no selection behind for the next test.
  document.getSelection()?.removeAllRanges()
  expect(events).toEqual([])
})

function listInList() {
  // The rows take 2000 px in a box of 500 px, so this list has a scroll offset of its own to go
  // back from.
  const inner = h('div', { id: 'inner', style: 'height: 500px; overflow: auto' }, rows(20)())
  return [inner, ...rows(20)()]
}

function innerList() {
  const list = document.querySelector('#inner')
  if (!list) throw new Error('there is no inner list')
  return list
}

test('the content follows a new offset, not the same one again', async () => {
  const redraw = draw(ScrollView, { scrollTop: 300 }, rows(20))
  expect(scroller().scrollTop).toBe(300)
  // Stands for the user scrolling on. Handing in 300 once more is no change and must not pull them
  // back.
  scroller().scrollTop = 500
  redraw({ scrollTop: 300 })
  await nextTick()
  expect(scroller().scrollTop).toBe(500)

  // Each offset gets a tick of its own, as Vue joins changes within one tick and would pass on
  // only the last.
  redraw({ scrollTop: 1 })
  await nextTick()
  redraw({ scrollTop: 0 })
  await nextTick()
  expect(scroller().scrollTop).toBe(0)
})

test('brings an element to the top, at once or moving', async () => {
  const redraw = draw(ScrollView, {}, rows(30))
  redraw({ scrollIntoView: 'row-7' })
  await nextTick()
  // Seven rows of 100 px lie above row 7.
  expect(scroller().scrollTop).toBe(700)

  redraw({ scrollIntoView: 'row-12', scrollWithAnimation: true })
  await nextTick()
  // Still on its way after one tick, which tells a movement from a jump.
  expect(scroller().scrollTop).toBeLessThan(1200)
  await vi.waitFor(() => expect(scroller().scrollTop).toBe(1200))
})

test('tells once that the end is near, again when the list grew, and with a new touch', async () => {
  let count = 20
  // Reads count anew at each drawing, so an empty redraw is enough to show a longer list.
  const redraw = draw(ScrollView, listeners, () => rows(count)())
  const scrollNearEnd = async () => {
    for (const distance of [45, 20, 0]) {
      // Leaves 45, 20 and then 0 px below a view as high as the window. All three stops are near
      // the end, yet together they may tell "lower" only once.
      scroller().scrollTop = count * 100 - innerHeight - distance
      await sleep(50)
    }
  }
  await scrollNearEnd()
  expect(events).toEqual(['lower'])

  count = 40
  redraw({})
  await scrollNearEnd()
  expect(events).toEqual(['lower', 'lower'])

  // The list has not grown since the last "lower", so only the new touch can bring the third.
  await swipe(middle, { y: 200 })
  await vi.waitFor(() => expect(events).toEqual(['lower', 'lower', 'lower']))
})

test('a list too short to scroll asks for more when it is pushed up', async () => {
  // Three rows take 300 px and leave nothing to scroll, so the push itself has to bring the event.
  draw(ScrollView, listeners, rows(3))
  await swipe(middle, { y: 200 })
  await vi.waitFor(() => expect(events).toEqual(['lower']))
})
