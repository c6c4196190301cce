import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createApp, defineComponent, h, type Component } from 'vue'
import { onLastPageBack } from '../appLife'
import { takeBackPress } from '../backPress'
import * as life from './pageLife'
import { closePages, openPage, openPages, replacePage, restartAt } from './pages'
import PageStack from './PageStack.vue'
import { pressBack } from './pressBack'
import type { PageMeta, PageRoute } from './route'

/** What the pages were told, in order. */
const events: string[] = []
/** Whether a page uses a back press up. */
let usesPressUp = false

const noteLife = (who: string) => {
  life.onPageUnload(() => events.push(`${who} unload`))
  life.onPageHide(() => events.push(`${who} hide`))
  life.onPageReady(() => events.push(`${who} ready`))
  life.onPageShow(() => events.push(`${who} show`))
  life.onPageLoad(({ id = '' }) => events.push(`${who} load${id}`))
}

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

const delay = (duration: number) => new Promise((resolve) => setTimeout(resolve, duration))

function route(name: string, load: () => Promise<Component>, meta: Partial<PageMeta> = {}) {
  return {
    path: `/pages/${name}`,
    load: async () => ({ default: await load() }),
    meta: {
      route: `pages/${name}`,
      navigationBarTextStyle: 'black',
      navigationBarBackgroundColor: '#fff',
      navigationBarTitleText: '',
      backgroundColor: '#fff',
      pageOrientation: 'none',
      ...meta,
    },
  } satisfies PageRoute
}

const routes = [
  route('home', async () => notingPage('home'), { isEntry: true, isQuit: true }),
  route('detail', async () => notingPage('detail')),
  route('unswipable', async () => notingPage('unswipable'), { disableSwipeBack: true }),
  route('slow', async () => {
    await delay(100)
    return notingPage('slow')
  }),
  route('broken', async () => {
    throw new TypeError('the network is gone')
  }),
]

const names = () => openPages().map((page) => page.route.slice('pages/'.length))

beforeAll(async () => {
  const host = document.createElement('div')
  document.body.append(host)
  createApp(PageStack, { routes, appName: 'Pages' }).mount(host)
  await vi.waitUntil(() => names().length > 0)
})

beforeEach(async () => {
  usesPressUp = false
  await restartAt('/pages/home')
  events.length = 0
})

test('a page and its parts load, show, get ready, hide and unload in this order', async () => {
  expect(await openPage('/pages/detail?id=7')).toBe(true)
  const opened = ['home hide', 'part hide']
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

test('the page on top hides and shows with the app', async () => {
  await openPage('/pages/detail')
  events.length = 0
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  for (const state of ['hidden', 'visible'] as const) {
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  expect(events).toEqual(['detail hide', 'part hide', 'part show', 'detail show'])
})

test('pages enter in the order of the calls, however long they load', async () => {
  const opened = Promise.all([openPage('/pages/slow'), openPage('/pages/detail')])
  await openPage('/pages/detail')
  expect(names()).toEqual(['home', 'slow', 'detail', 'detail'])
  expect(await opened).toEqual([true, true])

  expect(await closePages(2)).toBe(true)
  expect(await replacePage('/pages/detail')).toBe(true)
  expect(names()).toEqual(['home', 'detail'])
})

test('a refused call leaves everything as it is', async () => {
  for (const open of [openPage, replacePage, restartAt]) {
    for (const url of ['/pages/none', '/pages/broken', 'https://example.com', '', '/constructor']) {
      expect(await open(url)).toBe(false)
    }
  }
  expect(await closePages()).toBe(false)
  expect(names()).toEqual(['home'])
  expect(events).toEqual([])
})

test('a restart gives up the pages that are still loading', async () => {
  const opened = openPage('/pages/slow')
  expect(await restartAt('/pages/detail')).toBe(true)
  expect(await opened).toBe(false)
  await delay(150)
  expect(names()).toEqual(['detail'])
})

test('a back press goes to what is in front', async () => {
  const left = vi.fn<() => void>()
  onLastPageBack(left)
  await openPage('/pages/detail')
  void openPage('/pages/slow')

  const popup = vi.fn<() => boolean>(() => true)
  const closePopup = takeBackPress(popup)
  pressBack()
  await delay(150)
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
  pressBack()
  expect(left).toHaveBeenCalledOnce()
})

test('back from a page that stands alone leads home', async () => {
  await restartAt('/pages/detail')
  pressBack()
  await vi.waitFor(() => expect(names()).toEqual(['home']))
})

test('a swipe leaves only pages that allow it, the back button any', async () => {
  await openPage('/pages/unswipable')
  pressBack(true)
  expect(names()).toEqual(['home', 'unswipable'])
  pressBack()
  expect(names()).toEqual(['home'])
})

test('a covered page keeps its place and its focus, and is out of reach', async () => {
  const input = document.querySelector<HTMLElement>('.page:not(.page-leave-active) input')
  const scroller = input?.parentElement
  if (!input || !scroller) throw new Error('the page is not drawn')
  input.style.marginTop = '3000px'
  scroller.scrollTop = 1200
  input.focus({ preventScroll: true })

  await openPage('/pages/detail')
  await delay(400)
  input.focus()
  expect(document.activeElement).not.toBe(input)
  expect(input.checkVisibility()).toBe(false)

  await closePages()
  await vi.waitFor(() => expect(document.activeElement).toBe(input))
  expect(scroller.scrollTop).toBe(1200)
})
