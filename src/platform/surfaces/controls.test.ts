/*
 * Works a slider and a wheel picker with simulated touches or a mouse, and checks both the values
 * they tell and what they show. The tests also play the owner, who hands in new values through
 * redraw, even in the middle of a gesture.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '@/testing/draw'
import { middleOf, pressMouse, putFinger, swipe, tap } from '@/testing/touch'
import { sleep } from '../sleep'
import SliderBar from './SliderBar.vue'
import WheelPicker from './WheelPicker.vue'

test.each([
  ['finger', putFinger],
  ['mouse', pressMouse],
])('a slider follows a %s and tells the last value when it is let go', async (_, press) => {
  const changing = vi.fn<(value: number) => void>()
  const change = vi.fn<(value: number) => void>()
  const redraw = draw(SliderBar, { value: 50, onChanging: changing, onChange: change })
  const slider = page.getByRole('slider')

  const pointer = await press(middleOf(slider.element()))
  await pointer.moveTo({ x: 240 })
  await pointer.moveTo({ x: 290, y: 300 })
  expect(change).not.toHaveBeenCalled()
  // A value from the owner must not move the slider while it is held. It shows once the pointer is
  // lifted, as the last check expects.
  redraw({ value: 10 })
  await expect.element(slider).not.toHaveValue('10')
  await pointer.lift()

  await vi.waitFor(() => expect(change).toHaveBeenCalledOnce())
  const last = change.mock.lastCall?.[0]
  expect(last).toBeGreaterThan(65)
  expect(changing.mock.lastCall?.[0]).toBe(last)
  await expect.element(slider).toHaveValue('10')
})

test('a slider takes a tap, but no finger that scrolls the page', async () => {
  const change = vi.fn<(value: number) => void>()
  draw(SliderBar, { value: 10, onChange: change })
  const middle = middleOf(page.getByRole('slider').element())
  await swipe(middle, { y: middle.y + 100 })
  await tap(middle)
  // Had the vertical swipe changed the value, its call would stand beside the one from the tap.
  await vi.waitFor(() => expect(change.mock.calls).toEqual([[50]]))
})

test('a wheel picker tells each row that reaches the band and keeps turning', async () => {
  const columns = [24, 12].map((count) => Array.from({ length: count }, (_, row) => `${row}`))
  const changes: number[][] = []
  const redraw = draw(WheelPicker, { columns, positions: [10, 3] })
  redraw({
    onChange(positions: number[]) {
      changes.push(positions)
      // Handing the positions straight back, as a bound value does, must not stop the wheel.
      redraw({ positions })
    },
  })
  const hours = page.getByRole('listbox').first().element()
  // Rows are 50 px high, so position 10 lies at 500.
  expect(hours.scrollTop).toBe(500)

  await swipe({ x: 100, y: 230 }, { y: 20 })
  await vi.waitFor(() => expect(hours.scrollTop % 50).toBe(0))
  // A turning wheel also passes multiples of 50, so the check above may succeed too early.
  await sleep(500)
  expect(changes.length).toBeGreaterThan(1)
  expect(changes.at(-1)).toEqual([hours.scrollTop / 50, 3])

  // The second column shrinks from 12 rows to 2 while it stands at row 3. It is asked for row 1,
  // and no slip to row 0 may be told on the way.
  redraw({ columns: [columns[0], ['0', '1']], positions: [0, 1] })
  await sleep(100)
  expect(hours.scrollTop).toBe(0)
  expect(changes.at(-1)).not.toEqual([0, 0])
})
