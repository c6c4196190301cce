/*
 * Puts the popup through its ways of closing in a browser page and checks which events it emits,
 * in which order, and where it stands afterwards. The listeners write what they hear as short
 * strings into one shared array. That array is emptied before each test and again once `open` has
 * seen the popup arrive, so a later comparison holds just what the act under test caused. A table
 * pairs acts and props with the expected events, and two separate tests cover closing by the owner
 * and the position above the keyboard.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { sleep } from '@/platform/sleep'
import { draw } from '@/testing/draw'
import { middleOf, pressMouse, swipe, tap } from '@/testing/touch'
import UniMovePopup from './uni-move-popup.vue'

const events: string[] = []
const told = (name: string) => () => events.push(name)
const listeners = {
  'onUpdate:visible': (visible: boolean) => events.push(`visible ${visible}`),
  onClose: told('close'),
  onOpened: told('opened'),
  onAfterLeave: told('after-leave'),
  onDismissRequest: told('dismiss-request'),
}

beforeEach(() => void events.splice(0))

/**
 * Returns only when `opened` was the sole event, and takes it out of the list in the same step, so
 * the caller starts with an empty one.
 */
async function open(props = {}) {
  const content = () => h('div', { style: 'height: 300px' }, 'Content')
  const redraw = draw(UniMovePopup, { visible: true, ...listeners, ...props }, content)
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['opened']))
  return redraw
}

function find(selector: string) {
  const element = document.querySelector(selector)
  if (!element) throw new Error(`there is no ${selector}`)
  return element
}

/**
 * Gives undefined once the popup has left the document, and otherwise a plain object whose numbers
 * `toEqual` can compare.
 */
const place = () => document.querySelector('.uni-move-popup')?.getBoundingClientRect().toJSON()

const tapMask = () => tap({ x: 195, y: 100 })
const slideDown = () => swipe({ x: 195, y: 600 }, { y: 800 })

/**
 * The table runs it with 101 px, which must close the popup, and with 100 px, which must not, so
 * the limit is pinned between the two.
 */
async function dragHandle(distance = 101) {
  const from = middleOf(find('.uni-move-popup-handle'))
  await swipe(from, { y: from.y + distance }, 20)
}

async function dragHandleByMouse() {
  const from = middleOf(find('.uni-move-popup-handle'))
  const mouse = await pressMouse(from)
  await mouse.moveTo({ y: from.y + 101 })
  await mouse.lift()
}

/**
 * The order differs on purpose: here the popup leaves first and tells its owner afterwards, while
 * in the list below the owner hears of it before the popup has left.
 */
const closedByUser = ['after-leave', 'visible false', 'close']
const closedUnasked = ['visible false', 'close', 'after-leave']
const managed = { managedDismiss: true }
const byHandle = { slideHandleOnly: true }

test.each([
  ['a tap beside it', {}, tapMask, closedByUser],
  ['a tap beside it, which does not close it', { maskClosable: false }, tapMask, []],
  ['a tap beside it, which asks its owner', managed, tapMask, ['dismiss-request']],
  ['a finger that slides it down', {}, slideDown, closedByUser],
  ['a finger that slides it down, whatever its owner manages', managed, slideDown, closedUnasked],
  ['a finger that slides it down, when it stays', { moveFlag: false }, slideDown, []],
  ['a finger that slides it down beside the handle', byHandle, slideDown, []],
  ['a drag of its handle', byHandle, dragHandle, closedByUser],
  ['a short drag of its handle', byHandle, () => dragHandle(100), []],
  ['a drag of its handle with the mouse', byHandle, dragHandleByMouse, closedByUser],
  [
    'a drag of its handle, which asks its owner',
    { ...byHandle, ...managed },
    dragHandle,
    ['dismiss-request'],
  ],
  [
    'a back press, whatever its owner manages',
    { ...managed, maskClosable: false },
    pressBackOnSurfaces,
    closedUnasked,
  ],
])('%s', async (_, props, act, expected: string[]) => {
  await open(props)
  const before = place()
  await act()
  // A `dismiss-request` alone does not count as closed: the owner has only been asked, so the
  // popup must still be in its old place.
  const isClosed = expected.includes('close')
  // What stays has had the time to leave.
  if (!isClosed) await sleep(500)
  await vi.waitFor(() => {
    expect(events).toEqual(expected)
    expect(place()).toEqual(isClosed ? undefined : before)
  })
})

test('closed by its owner, it only tells that it has left; opened again meanwhile, it stays', async () => {
  const redraw = await open()
  redraw({ visible: false })
  // One frame lets the leaving begin, so that the reopening interrupts it instead of merging with
  // the change before.
  await new Promise(requestAnimationFrame)
  redraw({ visible: true })
  // An `after-leave` from the interrupted closing would have arrived by now and would stand in the
  // list beside `opened`.
  await sleep(600)
  await vi.waitFor(() => expect(events.splice(0)).toEqual(['opened']))

  redraw({ visible: false })
  await vi.waitFor(() => expect(events).toEqual(['after-leave']))
})

test('lies above the keyboard and never beyond the upper edge, in the colours of its space', async () => {
  const theme = resolveWorkspaceTheme('team')
  const redraw = await open({ theme, ModelBottom: 300, aiList: true, maskOpacity: 0 })
  // The lower edge must rise to 700 px above the bottom of the window while the upper one stays at
  // 0, so the panel has to shrink to the space between.
  redraw({ ModelBottom: 700 })
  await vi.waitFor(() => {
    const { top, bottom } = find('.uni-move-popup').getBoundingClientRect()
    expect([top, bottom]).toEqual([0, innerHeight - 700])
  })
  redraw({ ModelBottom: 600 })
  // Only one tick passes here, so the upper edge must be right at once and not merely after things
  // have settled.
  await nextTick()
  expect(find('.uni-move-popup').getBoundingClientRect().top).toBe(0)

  const panel = getComputedStyle(find('.uni-move-popup'))
  expect(panel.backgroundColor).toBe('rgb(244, 246, 246)')
  expect(getComputedStyle(find('.popup-overlay')).backgroundColor).toBe('rgba(0, 0, 0, 0)')
  const content = getComputedStyle(find('.uni-move-popup-content'))
  expect(content.getPropertyValue('--main-color')).toBe(theme.accent)
  expect(content.getPropertyValue('--main-back-secondary-color')).toBe(theme.cardStatusBackground)
})
