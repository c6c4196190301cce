import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pressMouse, putFinger } from '@/testing/touch'
import { followDrag } from './drag'
import { sleep } from './sleep'

/** Start, moves without their number, and end, with their place and the fingers left. */
const events: string[] = []
const tapped = vi.fn<() => void>()

beforeEach(() => {
  events.length = 0
  tapped.mockClear()
  const button = document.createElement('button')
  button.textContent = 'Open'
  button.style.cssText = 'position: fixed; inset: 0; user-select: none; touch-action: pan-y'
  button.addEventListener('click', tapped)
  document.body.append(button)
  const stop = followDrag(button, {
    started: ({ x, y, fingers }) => events.push(`start ${x} ${y} ${fingers}`),
    moved: ({ fingers }) => events.at(-1) === 'move 1' || events.push(`move ${fingers}`),
    ended: ({ x, y, fingers }, isCancelled) =>
      events.push(`end ${x} ${y} ${fingers} ${isCancelled}`),
  })
  onTestFinished(() => {
    stop()
    button.remove()
  })
})

test.each([
  ['finger', putFinger],
  ['mouse', pressMouse],
])('a %s taps or drags, but never both', async (_, press) => {
  await (await press({ x: 100, y: 200 })).lift()
  await vi.waitFor(() => expect(tapped).toHaveBeenCalledOnce())
  expect(events.splice(0)).toEqual(['start 100 200 1', 'end 100 200 0 false'])

  const pointer = await press({ x: 100, y: 200 })
  await pointer.moveTo({ x: 260 })
  await pointer.lift()
  await sleep(50)
  expect(events).toEqual(['start 100 200 1', 'move 1', 'end 260 200 0 false'])
  expect(tapped).toHaveBeenCalledOnce()
})

test('a finger is followed on when what it touched is removed', async () => {
  const row = document.createElement('p')
  row.style.cssText = 'position: absolute; inset: 0'
  document.querySelector('button')?.append(row)
  const finger = await putFinger({ x: 100, y: 200 })
  row.remove()
  await finger.moveTo({ x: 260 })
  await finger.lift()
  await vi.waitFor(() => expect(events.at(-1)).toBe('end 260 200 0 false'))
  expect(events).toEqual(['start 100 200 1', 'move 1', 'end 260 200 0 false'])
})

test('a mouse on text selects it', async () => {
  const text = document.createElement('p')
  text.style.cssText = 'user-select: text; font-size: 40px; text-align: start'
  text.textContent = 'A sentence worth copying'
  document.querySelector('button')?.prepend(text)
  const { left, top } = text.getBoundingClientRect()
  const mouse = await pressMouse({ x: left + 5, y: top + 20 })
  await mouse.moveTo({ x: left + 200 })
  await mouse.lift()
  expect(events).toEqual([])
})
