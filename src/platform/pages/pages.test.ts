/*
 * Drives the page stack in a real browser through the calls that open, replace, restart and close
 * pages, and through back presses. The test pages write each step of their life into one shared
 * list, while the names of the open pages show what the stack holds. Both outlive a single test,
 * so each test starts from a fresh home page and an emptied list. Some routes load late, never or
 * with an error, to try the queue of openings.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, type Component } from 'vue'
import { pageOf, startPages } from '@/testing/pages'
import { onAppLaunch, onLastPageBack } from '../appLife'
import { takeBackPress } from '../backPress'
import { sleep } from '../sleep'
import PopupContainer from '../surfaces/PopupContainer.vue'
import * as life from './pageLife'
import { closePages, openPage, openPages, replacePage, restartAt } from './pages'
import { pressBack } from './pressBack'

/** What the pages were told, in order. */
const events: string[] = []
/** Whether a page uses a back press up. */
let usesPressUp = false

/**
 * Registered in the reverse of the order in which they are expected to run, so that the order in
 * the list comes from the life of the page and not from the order of these calls.
 */
const noteLife = (who: string) => {
  life.onPageUnload(() => events.push(`${who} unload`))
  life.onPageHide(() => events.push(`${who} hide`))
  life.onPageReady(() => events.push(`${who} ready`))
  life.onPageShow(() => events.push(`${who} show`))
  life.onPageLoad(({ id = '' }) => events.push(`${who} load${id}`))
}

/**
 * Stands for a component inside a page: it finds its page by injection and hears the same events.
 * Its input is what the focus test uses.
 */
const Part = defineComponent({
  setup() {
    noteLife('part')
    return () => h('input')
  },
})

function notingPage(name: string): Component {
  return defineComponent({
    setup() {
      noteLife(name)
      life.onPageBackPress(() => usesPressUp)
      return () => h('div', { style: 'height: 100%; overflow: auto' }, [h(Part)])
    },
  })
}

const routes = [
  pageOf('/home', notingPage('home'), { isEntry: true, isQuit: true }),
  pageOf('/detail', notingPage('detail')),
  pageOf('/sheet', () => h(PopupContainer, { shown: true }, () => 'Sheet')),
  pageOf('/unswipable', notingPage('unswipable'), { disableSwipeBack: true }),
  {
    ...pageOf('/slow', notingPage('slow')),
    // Slower than the pages asked for after it, yet far below the 3000 ms of `openingPatience`, so
    // a later opening waits for it and doesn't drop it.
    load: async () => {
      await sleep(100)
      return { default: notingPage('slow') }
    },
  },
  { ...pageOf('/silent', notingPage('silent')), load: () => new Promise<never>(() => {}) },
  {
    ...pageOf('/broken', notingPage('broken')),
    // The rejection ends in `load` of the opening, which leaves the component out: the call
    // answers false and doesn't throw.
    load: async () => {
      throw new TypeError('the network is gone')
    },
  },
]

const names = () => openPages().map(({ route }) => route)

let openedByLink: Promise<boolean> | undefined
let openAtStart: string[] = []

beforeAll(async () => {
  // Has to be registered before the pages start. The answer is kept so that the set-up can wait
  // for the page, and the names are noted before the first restart replaces both pages.
  onAppLaunch(() => (openedByLink = openPage('/detail')))
  await startPages(routes)
  await openedByLink
  openAtStart = names()
})

beforeEach(async () => {
  usesPressUp = false
  // Also gives up what an earlier test left loading. The restart itself makes pages hide, unload
  // and load, so the list is emptied only after it.
  await restartAt('/home')
  events.length = 0
})

test('a page and its parts load, show, get ready, hide and unload in this order', async () => {
  expect(await openPage('/detail?id=7')).toBe(true)
  const opened = ['home hide', 'part hide']
  // Vue runs `onBeforeMount` from the outside in and `onMounted` from the inside out: the page
  // loads before its part, but the part shows first. Ready waits for another tick, so it follows
  // both shows.
  opened.push(
    'detail load7',
    'part load7',
    'part show',
    'detail show',
    'part ready',
    'detail ready',
  )
  expect(events.splice(0)).toEqual(opened)

  await closePages()
  // Hide and unload are watched from the set-up, where the page comes before its part. Show is
  // watched from `onMounted`, where the part comes first, also on the return to home.
  const closed = [
    'detail hide',
    'part hide',
    'detail unload',
    'part unload',
    'part show',
    'home show',
  ]
  expect(events).toEqual(closed)
})

test('a page that the launch opens lies above the home page', () => {
  expect(openAtStart).toEqual(['home', 'detail'])
})

test('the page on top hides and shows with the app', async () => {
  await openPage('/detail')
  events.length = 0
  // Only the getter is replaced, so the event has to be sent by hand.
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  for (const state of ['hidden', 'visible'] as const) {
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  expect(events).toEqual(['detail hide', 'part hide', 'part show', 'detail show'])
})

test('pages enter in the order of the calls, however long they load', async () => {
  const opened = Promise.all([openPage('/slow'), openPage('/detail?id=1')])
  await openPage('/detail?id=2')
  expect(names()).toEqual(['home', 'slow', 'detail', 'detail'])
  expect(await opened).toEqual([true, true])

  // Four pages less two leaves home and slow; the replacement then takes the place of slow.
  expect(await closePages(2)).toBe(true)
  expect(await replacePage('/detail')).toBe(true)
  expect(names()).toEqual(['home', 'detail'])
})

test('a page asked for again while it loads opens once', async () => {
  // The second call finds the same address as the latest opening and gets that one's promise.
  const answers = await Promise.all([openPage('/slow'), openPage('/slow')])
  expect(answers).toEqual([true, true])
  expect(names()).toEqual(['home', 'slow'])
})

test('a page that does not load says so', async () => {
  await openPage('/broken')
  await expect.element(page.getByText('The page can’t be opened')).toBeVisible()
})

test('a page that does not come tells why, and can be given up', async () => {
  const opened = openPage('/silent')
  await page.getByRole('alert').getByRole('button', { name: 'Cancel' }).click()
  expect(await opened).toBe(false)
  await expect.element(page.getByText('Still loading')).not.toBeInTheDocument()
  expect(names()).toEqual(['home'])
})

test('a page that does not come keeps nobody from another one', async () => {
  const opened = openPage('/silent')
  // A new opening drops the silent one only when that was asked for more than 3000 ms ago. Without
  // this wait, detail would queue behind it for good.
  await expect.element(page.getByText('Still loading')).toBeVisible()
  void openPage('/detail')
  await vi.waitFor(() => expect(names()).toEqual(['home', 'detail']))
  expect(await opened).toBe(false)
  await expect.element(page.getByText('Still loading')).not.toBeInTheDocument()
})

test('a refused call leaves everything as it is', async () => {
  for (const open of [openPage, replacePage, restartAt]) {
    // Only "/broken" has a route, and fails while loading; the others match no path and are
    // refused before anything is queued.
    for (const url of ['/none', '/broken', 'https://example.com', '', '/constructor']) {
      expect(await open(url)).toBe(false)
    }
  }
  expect(await closePages()).toBe(false)
  expect(names()).toEqual(['home'])
  expect(events).toEqual([])
})

test('a restart gives up the pages that are still loading', async () => {
  const opened = openPage('/slow')
  expect(await restartAt('/detail')).toBe(true)
  expect(await opened).toBe(false)
  // Outlasts the 100 ms of the slow page, whose code still arrives but finds its opening gone from
  // the queue.
  await sleep(150)
  expect(names()).toEqual(['detail'])
})

test('a back press goes to what is in front', async () => {
  const left = vi.fn<() => void>()
  onLastPageBack(left)
  await openPage('/detail')
  void openPage('/slow')

  const popup = vi.fn<() => boolean>(() => true)
  const closePopup = takeBackPress(popup)
  // The first press is used up by giving up the slow page, so the popup doesn't hear of it.
  pressBack()
  await sleep(150)
  expect(popup).not.toHaveBeenCalled()
  pressBack()
  expect(popup).toHaveBeenCalledOnce()
  closePopup()
  usesPressUp = true
  pressBack()
  expect(names()).toEqual(['home', 'detail'])

  usesPressUp = false
  pressBack()
  expect(names()).toEqual(['home'])
  expect(left).not.toHaveBeenCalled()
  // Home is marked `isQuit`, so the press goes to the listener for the last page.
  pressBack()
  expect(left).toHaveBeenCalledOnce()
})

test('a back press leaves a page at once, though it was opened from a sheet', async () => {
  await openPage('/sheet')
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await openPage('/detail')
  pressBack()
  expect(names()).toEqual(['home', 'sheet'])
})

test('back from a page that stands alone leads home', async () => {
  await restartAt('/detail')
  pressBack()
  // Going home is an opening of its own, which has to load first; closing a page changes the stack
  // at once.
  await vi.waitFor(() => expect(names()).toEqual(['home']))
})

test('a swipe leaves only pages that allow it, the back button any', async () => {
  await openPage('/unswipable')
  pressBack(true)
  expect(names()).toEqual(['home', 'unswipable'])
  pressBack()
  expect(names()).toEqual(['home'])
})

test('a covered page keeps its place and its focus, and is out of reach', async () => {
  // An earlier page may still be on its way out, with an input of its own.
  const input = document.querySelector<HTMLElement>('.page:not(.page-leave-active) input')
  const scroller = input?.parentElement
  if (!input || !scroller) throw new Error('the page is not drawn')
  // Makes the content taller than the scroller, so that 1200 is a place it can hold.
  input.style.marginTop = '3000px'
  scroller.scrollTop = 1200
  // Focusing would otherwise scroll to the input and lose that place.
  input.focus({ preventScroll: true })

  await openPage('/detail')
  input.focus()
  expect(document.activeElement).not.toBe(input)
  // Seen until the page above has moved over it.
  await vi.waitFor(() => expect(input.checkVisibility()).toBe(false))

  await closePages()
  await vi.waitFor(() => expect(document.activeElement).toBe(input))
  expect(scroller.scrollTop).toBe(1200)
})
