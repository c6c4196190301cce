/*
 * Tests the back arrow on a real stack of pages, a home page and a detail page that carries the
 * header. The pages are started once for all tests, so each test begins by returning to home with
 * the shared variables reset. A test sets isBackFlag for the page, and the page reports taps
 * through backs.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { openPage, openPages, restartAt } from '@/platform/pages/pages'
import { sleep } from '@/platform/sleep'
import { pageOf, startPages } from '@/testing/pages'
import { doubleTap, middleOf } from '@/testing/touch'
import UniHeader from './uni-header.vue'

/**
 * A plain variable that is read when the detail page is drawn. A test has to set it before opening
 * the page, as a later change redraws nothing.
 */
let isBackFlag = true
/** The open pages at each tap on the arrow, as the page learns of it. */
const backs: string[][] = []

const names = () => openPages().map(({ route }) => route)

beforeAll(async () => {
  const onHandleBack = () => backs.push(names())
  await startPages([
    pageOf('/home', () => h('p', 'Home'), { isEntry: true, isQuit: true }),
    pageOf('/detail', () => h(UniHeader, { title: 'Detail', isBackFlag, onHandleBack })),
  ])
})

beforeEach(async () => {
  backs.length = 0
  isBackFlag = true
  await restartAt('/home')
})

test('the arrow tells the page and then closes it', async () => {
  await openPage('/detail')
  await goBack()
  await vi.waitFor(() => expect(names()).toEqual(['home']))
  // The detail page is still in the recorded stack, so the page hears of the tap before it is
  // closed.
  expect(backs).toEqual([['home', 'detail']])
})

test('the arrow leaves the way back to a page that wants it', async () => {
  isBackFlag = false
  await openPage('/detail')
  await goBack()
  expect(backs).toHaveLength(1)
  expect(names()).toEqual(['home', 'detail'])
})

/** Safari counts each tap as a first one. */
async function doubleTapOnIphone({ x, y }: { x: number; y: number }) {
  // The tap of the test before is no half of this one.
  await sleep(300)
  // Poses as Safari, where both clicks carry a detail of 1, so the click count cannot reveal the
  // second tap.
  const vendor = vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.')
  const tap = { detail: 1, clientX: x, clientY: y, bubbles: true, cancelable: true }
  for (let taps = 0; taps < 2; taps++) {
    document.elementFromPoint(x, y)?.dispatchEvent(new MouseEvent('click', tap))
    // Lets Vue redraw between the taps, so the second one hits whatever is there by then.
    await nextTick()
  }
  vendor.mockRestore()
}

test.each([
  [' of an iPhone', doubleTapOnIphone],
  ['', doubleTap],
])('a double tap on the arrow%s closes one page', async (_, tapTwice) => {
  // With two detail pages above home, closing one leaves ['home', 'detail'], and closing both
  // would leave ['home'].
  await openPage('/detail', { animation: 'none' })
  await openPage('/detail', { animation: 'none' })
  await tapTwice(middleOf(page.getByRole('button').last().element()))
  // Gives a wrong second closing the time to show.
  await sleep(100)
  expect(names()).toEqual(['home', 'detail'])
})

test('from a page that has none below it, the arrow leads home', async () => {
  await restartAt('/detail')
  await goBack()
  await vi.waitFor(() => expect(names()).toEqual(['home']))
})

async function goBack() {
  // Several headers can be in the document at once; the last one belongs to the page on top.
  await page.getByRole('button').last().click()
}
