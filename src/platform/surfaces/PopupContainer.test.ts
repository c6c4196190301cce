import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { draw } from '@/testing/draw'
import { middleOf, swipe, tap } from '@/testing/touch'
import { pressBackOnSurfaces } from '../backPress'
import PopupContainer from './PopupContainer.vue'

const events: string[] = []
const listeners = {
  onAfterEnter: () => events.push('after-enter'),
  onAfterLeave: () => events.push('after-leave'),
  onOverlayTap: () => events.push('overlay-tap'),
}
const pause = (duration: number) => new Promise((resolve) => setTimeout(resolve, duration))
const sheet = () => h('div', { style: 'height: 300px' }, 'Sheet')

afterEach(() => void events.splice(0))

function open(props = {}) {
  return draw(PopupContainer, { shown: true, duration: 100, ...listeners, ...props }, sheet)
}

test('tells when it has come and gone', async () => {
  const redraw = open()
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  redraw({ shown: false })
  await vi.waitFor(() => expect(events).toEqual(['after-enter', 'after-leave']))
  await expect.element(page.getByText('Sheet')).not.toBeInTheDocument()
})

test('closed half way through opening, it only tells that it has gone', async () => {
  const redraw = open()
  await pause(40)
  redraw({ shown: false })
  await pause(300)
  expect(events).toEqual(['after-leave'])
})

test('opened again while it closes, it stays and has not gone', async () => {
  const redraw = open()
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  redraw({ shown: false })
  await pause(40)
  redraw({ shown: true })
  await pause(300)
  expect(events).toEqual(['after-enter', 'after-enter'])
  await expect.element(page.getByText('Sheet')).toBeVisible()
})

test('a tap or a back press beside it is for its owner', async () => {
  open()
  await tap({ x: 195, y: 100 })
  await vi.waitFor(() => expect(events).toContain('overlay-tap'))
  events.length = 0
  expect(pressBackOnSurfaces()).toBe(true)
  expect(events).toEqual(['overlay-tap'])
})

test('an owner with an answer of its own to the back press gets that alone', async () => {
  const onBackPress = vi.fn<() => void>()
  open({ onBackPress })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  pressBackOnSurfaces()
  expect(onBackPress).toHaveBeenCalledOnce()
  expect(events).not.toContain('overlay-tap')
})

test('slides away with the finger, and back after a short way', async () => {
  open({ closeOnSlideDown: true })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  const from = middleOf(page.getByText('Sheet').element())
  await swipe(from, { y: from.y + 60 }, 20)
  await pause(300)
  expect(middleOf(page.getByText('Sheet').element())).toEqual(from)
  await swipe(from, { y: from.y + 140 }, 20)
  await vi.waitFor(() => expect(events).toEqual(['after-enter', 'after-leave']))
})

function Page({ covered }: { covered: boolean }) {
  const moving = { transform: 'translateX(100%)', overflow: 'hidden', height: '50px' }
  const popup = h(PopupContainer, { shown: true, ...listeners }, sheet)
  const visibility = { contentVisibility: covered ? 'hidden' : 'visible' }
  return h('div', { 'data-page': '', style: visibility }, [
    h('main', [h('div', { style: moving }, [popup])]),
  ])
}

test('lies in its page, free of what moves there, and hidden with it', async () => {
  const redraw = draw(Page, { covered: false })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  const panel = page.getByRole('dialog').element()
  expect(panel.getBoundingClientRect()).toMatchObject({ left: 0, bottom: innerHeight })
  expect(panel.closest('main')).not.toBeNull()

  redraw({ covered: true })
  expect(pressBackOnSurfaces()).toBe(false)
})
