/*
 * Checks where the page popup opens, that it reports entering and leaving the right number of
 * times, and which taps, swipes and back presses close it. The listeners fill one shared list, and
 * most steps empty it as they compare, so the next one sees only new events. The popups are drawn
 * with a duration of 100 ms, and the fixed waits are longer than that, which gives an unwanted
 * event time to show up.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { providePage } from '@/platform/pages/pageLife'
import type { StackPage } from '@/platform/pages/stack'
import { sleep } from '@/platform/sleep'
import { drawDriven } from '@/testing/draw'
import { swipe, tap } from '@/testing/touch'
import UniPagePopup from './uni-page-popup.vue'

const events: string[] = []
const listeners = {
  onMaskClick: () => events.push('mask-click'),
  onAfterEnter: () => events.push('after-enter'),
  onAfterLeave: () => events.push('after-leave'),
}
const beside = { x: 20, y: 20 }

beforeEach(() => void events.splice(0))

function drawPopup(props = {}) {
  return drawDriven(UniPagePopup, { duration: 100, ...listeners, ...props }, () =>
    h('div', { style: 'width: 200px; height: 200px' }, 'Content'),
  )
}

function place() {
  const { left, top } = page.getByText('Content').element().getBoundingClientRect()
  return [left, top]
}

// The numbers fit a window of 390 by 844 and content of 200 by 200: right is 390 - 200 = 190, the
// centre is (390 - 200) / 2 = 95 and (844 - 200) / 2 = 322, the bottom is 844 - 200 = 644. An
// empty or absent side falls back to the property, also after another side was used.
test('opens where its property says, or for once where it is told', async () => {
  const popup = drawPopup({ position: 'right' })
  for (const [side, expected] of [
    ['', [190, 0]],
    ['center', [95, 322]],
    ['bottom', [0, 644]],
    [undefined, [190, 0]],
  ] as const) {
    popup.open(side)
    await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))
    expect(place()).toEqual(expected)
    popup.close()
    await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-leave']))
  }
})

test('tells once that it has left, however it was closed', async () => {
  const popup = drawPopup()
  // Closing what was never opened must tell nothing.
  popup.close()
  await sleep(300)
  expect(events).toEqual([])

  // Opened and closed in one go, it never enters, yet it owes its owner one `after-leave`, and the
  // second `close` adds none.
  popup.open()
  popup.close()
  popup.close()
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-leave']))

  popup.open()
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))
  popup.close()
  // The leaving has begun after one frame; opening again must turn it round, with a new
  // `after-enter` and no `after-leave`.
  await new Promise(requestAnimationFrame)
  popup.open()
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))

  // A browser in the background moves nothing.
  const frames = vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0)
  onTestFinished(() => frames.mockRestore())
  // No frame is called back from here on, so the end of the closing must be told without one, and
  // the wait below shows that it is not told twice.
  popup.close()
  await vi.waitFor(() => expect(events).toEqual(['after-leave']))
  await sleep(200)
  expect(events).toEqual(['after-leave'])
})

test.each(['center', 'bottom', 'left'] as const)(
  'a tap beside one at the %s closes it only when that is allowed',
  async (position) => {
    // A drawer at the left, 200 px wide, covers the usual point at 20, so the tap goes to 300.
    const at = position === 'left' ? { x: 300, y: 20 } : beside
    const kept = drawPopup({ position })
    kept.open()
    await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))
    await tap(at)
    await sleep(300)
    expect(events).toEqual([])
    kept.close()
    await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-leave']))

    drawPopup({ position, maskClick: true }).open()
    await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))
    // The second tap meets a popup that is already closing and must not count as another
    // `mask-click`.
    await tap(at)
    await tap(at)
    await vi.waitFor(() => expect(events).toEqual(['mask-click', 'after-leave']))
  },
)

test('a drawer that may be slid away closes by a swipe to its edge', async () => {
  drawPopup({ position: 'right', closeOnSlideDown: true }).open()
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  // The drawer spans 190 to 390, so the swipe starts on it and goes 80 px towards its edge.
  await swipe({ x: 250, y: 400 }, { x: 330 })
  await vi.waitFor(() => expect(events).toEqual(['after-enter', 'after-leave']))
})

test('a back press is a tap beside it, or else for its page, and never closes the page', async () => {
  // The handler declines by returning false, yet the press must still count as taken, or it would
  // go on to close the page.
  const handler = vi.fn<() => boolean>(() => false)
  const Page = defineComponent({
    props: ['maskClick'],
    setup(props) {
      providePage({ backPressHandlers: new Set([handler]) } as Partial<StackPage> as StackPage)
      return () => h(UniPagePopup, { ...listeners, ...props, duration: 100, ref: open })
    },
  })
  // Vue calls a function ref with the instance when it mounts and with null when it unmounts,
  // hence the optional call.
  const open = (popup: unknown) => (popup as InstanceType<typeof UniPagePopup> | null)?.open()

  drawDriven(Page, { maskClick: false })
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))
  expect(pressBackOnSurfaces()).toBe(true)
  expect(handler).toHaveBeenCalledOnce()
  await sleep(200)
  expect(events).toEqual([])

  drawDriven(Page, { maskClick: true })
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['after-enter']))
  expect(pressBackOnSurfaces()).toBe(true)
  // Still once in total: a popup that may be closed takes the press itself and does not ask the
  // page.
  expect(handler).toHaveBeenCalledOnce()
  await vi.waitFor(() => expect(events).toEqual(['mask-click', 'after-leave']))
})
