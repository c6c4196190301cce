/*
 * Opens popups and works them by touch, keyboard, back press and focus. What a popup tells its
 * owner goes into one shared list in the order it comes, and comparing the whole list also proves
 * that nothing else was told. The tests play the owner: a popup reports a tap or a slide, and goes
 * only when it is redrawn with "shown" off. The list is emptied after each test, so what one popup
 * told doesn't count for the next.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { draw } from '@/testing/draw'
import { coverPage } from '@/testing/softKeyboard'
import { doubleTap, middleOf, putFinger, swipe, tap, tapWithSecond } from '@/testing/touch'
import { pressBackOnSurfaces } from '../backPress'
import { pressBackWithEscape } from '../pages/pressBack'
import { sleep } from '../sleep'
import { keepFocus } from './focus'
import PopupContainer from './PopupContainer.vue'

const events: string[] = []
const listeners = {
  onAfterEnter: () => events.push('after-enter'),
  onAfterLeave: () => events.push('after-leave'),
  onOverlayTap: () => events.push('overlay-tap'),
}
const sheet = () => [
  h('div', { class: 'handle' }, 'Handle'),
  h('div', { style: 'width: 200px; height: 300px' }, 'Sheet'),
]

/** Two of the browser's own records would count as equal wherever they lie. */
const place = (): DOMRect => page.getByRole('dialog').element().getBoundingClientRect().toJSON()

afterEach(() => void events.splice(0))

/**
 * The given props come last, so a test can replace the listeners and the duration as well.
 */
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
  const redraw = open({ duration: 1000 })
  // After 40 of 1000 ms it is still opening, so its arrival must never be told.
  await sleep(40)
  redraw({ shown: false })
  await vi.waitFor(() => expect(events).toEqual(['after-leave']))
})

test('opened again while it closes, it stays and has not gone', async () => {
  const redraw = open()
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  // The long duration keeps it closing when it is opened again 40 ms later. The short one after
  // that lets it arrive within the 300 ms of waiting, in which a belated "after-leave" would show
  // up too.
  redraw({ shown: false, duration: 1000 })
  await sleep(40)
  redraw({ shown: true, duration: 100 })
  await sleep(300)
  expect(events).toEqual(['after-enter', 'after-enter'])
  await expect.element(page.getByText('Sheet')).toBeVisible()
})

test('a double tap that opens it is no tap beside it', async () => {
  const redraw = open({ shown: false })
  const opener = document.createElement('button')
  opener.style.cssText = 'position: fixed; top: 300px'
  document.body.append(opener)
  // The first tap removes the button and opens the popup, so the second one lands where the
  // popup's surroundings now are. It must not count as a tap there, which would close the popup at
  // once for most owners.
  opener.addEventListener('click', () => {
    opener.remove()
    redraw({ shown: true })
  })
  await doubleTap(middleOf(opener))
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
})

test('a tap or a back press beside it is for its owner', async () => {
  open()
  await tap({ x: 195, y: 100 })
  await vi.waitFor(() => expect(events).toContain('overlay-tap'))
  // Emptied so that the back press has to add its own entry. It is told before the call returns,
  // hence no waiting below.
  events.length = 0
  expect(pressBackOnSurfaces()).toBe(true)
  expect(events).toEqual(['overlay-tap'])
})

test('screen readers have a button for a tap beside it', async () => {
  // With "closes" there is a button named "Close". It only reports a tap beside the popup; whether
  // to close is still up to the owner.
  open({ closes: true })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  ;(page.getByRole('button', { name: 'Close' }).element() as HTMLElement).click()
  expect(events).toEqual(['after-enter', 'overlay-tap'])
})

test('an owner with an answer of its own to the back press gets that alone', async () => {
  const onBackPress = vi.fn<() => void>()
  // A listener for the back press takes the place of the overlay tap, which the other listeners
  // would still record.
  open({ onBackPress })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  pressBackOnSurfaces()
  expect(onBackPress).toHaveBeenCalledOnce()
  expect(events).not.toContain('overlay-tap')
})

// The last two columns are ways of the finger as [right, down] in px: the short one must bring the
// popup back, the far one must close it. Some pairs pin the limit exactly: by the handle 100 px
// goes back and 101 px closes, and towards a side it is 63 and 64 px.
test.each([
  ['down', { position: 'bottom' }, [0, 60], [0, 240]],
  ['down from the centre', { position: 'center' }, [0, 60], [0, 240]],
  ['down by its handle', { slideHandle: '.handle' }, [0, 100], [0, 101]],
  ['to its left edge', { position: 'left' }, [-63, 0], [-64, 0]],
  ['to its right edge', { position: 'right' }, [63, 0], [64, 0]],
])('slides %s with the finger, and back after a short way', async (_, props, short, far) => {
  const redraw = open({ slides: true, duration: 50, ...props })
  // Added once there is a redraw to call. This owner agrees to the slide by hiding the popup.
  redraw({ onSlideAway: () => redraw({ shown: false }) })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  const before = place()
  const from = middleOf(page.getByText('Handle').element())

  // Answers how far the popup had moved while the finger was still down. A way left or up is
  // negative, but the distance is not, so one check serves all directions.
  const slide = async ([right = 0, down = 0]: number[]) => {
    const finger = await putFinger(from)
    await finger.moveTo({ x: from.x + right, y: from.y + down }, 2)
    const { x, y } = place()
    // A finger that rests before it lets go does not flick.
    await sleep(120)
    await finger.lift()
    return Math.hypot(x - before.x, y - before.y)
  }
  expect(await slide(short)).toBeGreaterThan(20)
  // It must be back in place before the second slide, which measures from the same starting point.
  await vi.waitFor(() => expect(place()).toEqual(before))
  expect(events).toEqual(['after-enter'])
  expect(await slide(far)).toBeGreaterThan(60)
  await vi.waitFor(() => expect(events).toEqual(['after-enter', 'after-leave']))
})

test('slides only towards its own edge, by its handle, and back to an owner that keeps it', async () => {
  // This owner notes the slide but keeps "shown" on, so the popup has to return to its place.
  const redraw = open({ position: 'right', slides: true, onSlideAway: () => events.push('away') })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  const before = place()
  const middle = middleOf(page.getByText('Sheet').element())
  await swipe(middle, { x: middle.x - 100 }, 3)
  // The first swipe leads away from the right edge, and this one goes as far down as to the right.
  // Neither may count; only the straight one after them does.
  await swipe(middle, { x: middle.x + 100, y: middle.y + 100 }, 3)
  expect(events).toEqual(['after-enter'])
  await swipe(middle, { x: middle.x + 100 }, 3)
  expect(events).toEqual(['after-enter', 'away'])
  await vi.waitFor(() => expect(place()).toEqual(before))

  redraw({ position: 'bottom', slideHandle: '.handle' })
  // The finger starts on the content, not on the handle, so even a swipe to the bottom of the
  // screen moves nothing.
  await swipe(middleOf(page.getByText('Sheet').element()), { y: innerHeight }, 3)
  expect(events).toEqual(['after-enter', 'away'])
})

test.each([
  ['sheet', { slideHandle: '.handle' }, { x: 0, y: 60 }],
  ['drawer', { position: 'right' }, { x: 50, y: 0 }],
])('a %s goes back when a second finger comes down on it', async (_, props, way) => {
  open({ slides: true, ...props })
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  const before = place()
  const from = middleOf(page.getByText('Handle').element())
  const to = { x: from.x + way.x, y: from.y + way.y }
  const finger = await putFinger(from)
  // The finger stays down here while a second one taps, and is not lifted before the popup is
  // back.
  await finger.moveTo(to)
  expect(place()).not.toEqual(before)
  await tapWithSecond(to, middleOf(page.getByText('Sheet').element()))
  await vi.waitFor(() => expect(place()).toEqual(before))
})

function Page({ covered }: { covered: boolean }) {
  // A transform makes an element the frame of reference for fixed content inside it. A popup
  // placed right here would be shifted by a full width and cut off at 50 px.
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
  // It has left the moving element but not its page, so whatever hides the page hides the popup
  // too.
  expect(panel.closest('main')).not.toBeNull()

  redraw({ covered: true })
  // A popup in a covered page must leave the back press to others, as the user can't see what it
  // would close.
  expect(pressBackOnSurfaces()).toBe(false)
})

/**
 * Both sheets are there from the start and the titles say which are open, so a sheet can open over
 * another and close again on its own.
 */
function PageWithSheets({ titles }: { titles: readonly string[] }) {
  const sheets = ['First', 'Second'].map((title) =>
    h(PopupContainer, { shown: titles.includes(title), duration: 0 }, () => [
      h('h2', title),
      h('button', `In ${title}`),
    ]),
  )
  return h('div', { 'data-page': '' }, [h('main', [h('button', 'Behind'), ...sheets])])
}

test.each(['bottom', 'center'] as const)(
  'what its owner keeps above the keyboard goes along when the browser moves the page (%s)',
  async (position) => {
    // Takes the keyboard away even when a check fails, or the tests that follow would run on a
    // covered page.
    onTestFinished(() => coverPage(0))
    const redraw = open({ position })
    await vi.waitFor(() => expect(events).toEqual(['after-enter']))
    const { top } = place()
    // Stands for a keyboard of 300 px for which the browser has moved the page by 120 px. The
    // popup goes along by those 120 px, and returns to its first place once it is told not to mind
    // the keyboard.
    coverPage(300, { shift: 120 })
    await expect.poll(() => place().top).toBe(top + 120)
    redraw({ position, aboveKeyboard: false })
    await expect.poll(() => place().top).toBe(top)
  },
)

test('only the front sheet can be reached, and the focus comes back to where it was', async () => {
  const redraw = draw(PageWithSheets, { titles: [] })
  // Looks up through the ancestors, as "inert" on any of them shuts off all that is inside.
  const isOutOfReach = (name: string) =>
    page.getByText(name, { exact: true }).element().closest('[inert]') !== null
  const behind = page.getByText('Behind').element() as HTMLElement
  // The focus needs a known place before the first sheet takes it, to which it can return at the
  // end.
  behind.focus()

  redraw({ titles: ['First'] })
  await expect.element(page.getByRole('dialog', { name: 'First' })).toHaveFocus()
  expect(['Behind', 'In First'].map(isOutOfReach)).toEqual([true, false])
  redraw({ titles: ['First', 'Second'] })
  await expect.element(page.getByRole('dialog', { name: 'Second' })).toHaveFocus()
  expect(['Behind', 'In First', 'In Second'].map(isOutOfReach)).toEqual([true, true, false])
  redraw({ titles: ['First'] })
  // Closing the second sheet must free the first one, while the page behind stays shut off until
  // that one closes as well.
  await vi.waitFor(() => expect(isOutOfReach('In First')).toBe(false))
  redraw({ titles: [] })
  await vi.waitFor(() => expect(document.activeElement).toBe(behind))
  expect(isOutOfReach('Behind')).toBe(false)
})

test.each([
  ['focuses', (button: HTMLElement) => button.focus()],
  // iPhones don't focus it.
  ['only presses', (button: HTMLElement) => button.click()],
])('a button that somebody %s names its sheet, and its neighbour follows it', async (_, press) => {
  // The keys tie each button to its row. Without them, Vue would reuse the button of "Two" for
  // "Three", and the pressed one would never go away.
  const Rows = ({ rows, shown }: { rows: readonly string[]; shown: boolean }) =>
    h('div', { 'data-page': '' }, [
      h('main', [
        ...rows.map((row) => h('section', { key: row }, [h('button', row)])),
        h(PopupContainer, { shown, duration: 0 }, () => h('button', 'Delete')),
      ]),
    ])
  // Called before the press: click() from a script doesn't move the focus, so in that case the
  // focus alone can't tell which button was used.
  keepFocus()
  const redraw = draw(Rows, { rows: ['One', 'Two', 'Three'], shown: false })
  const row = (name: string) => page.getByRole('button', { name })
  press(row('Two').element() as HTMLElement)
  redraw({ shown: true })
  await expect.element(page.getByRole('dialog', { name: 'Two' })).toHaveFocus()
  // The pressed button goes as the sheet closes, as after a deletion. The focus can't return to it
  // and goes to the row that took its place, not to the one before.
  redraw({ rows: ['One', 'Three'], shown: false })
  await expect.element(row('Three')).toHaveFocus()
})

test('Escape is a back press', async () => {
  // Makes the key a back press, which this popup, without an answer of its own, passes on as an
  // overlay tap.
  pressBackWithEscape()
  open()
  await vi.waitFor(() => expect(events).toEqual(['after-enter']))
  await userEvent.keyboard('{Escape}')
  expect(events).toEqual(['after-enter', 'overlay-tap'])
})
