import { markRaw, nextTick, shallowReactive, type Component } from 'vue'
import { asFailure } from '../failure'
import { logFor } from '../log'
import type { Text } from '@/texts'
import { readPageAddress } from './address'
import { explainMissingPage } from './missingPage'
import type { PageMeta, PageRoute } from './route'
import { changeStack, stack, type PageAnimation, type StackPage } from './stack'

type Placement = (pages: readonly StackPage[], page: StackPage) => readonly StackPage[]

interface Opening {
  url: string
  askedAt: number
  opened: Promise<boolean>
  isLoaded: boolean
  /** Missing when the page failed to load. */
  component?: Component
  enter: (component: Component) => void
  end: (opened: boolean | Promise<boolean>) => void
}

const { warn } = logFor('platform/pages')

/** In ms. Where the network is silent, a page may never come. */
export const openingPatience = 3000

export const stillLoading: Text = [
  '网络较慢，页面仍在加载…',
  '網路較慢，頁面仍在載入…',
  'Slow connection. Still loading…',
  '接続が遅いため、読み込みに時間がかかっています…',
]

let routes: readonly PageRoute[] = []
let latestId = 0

/** Pages enter in the order in which they were asked for, however long each takes to load. */
const openings: Opening[] = []

export function setRoutes(table: readonly PageRoute[]) {
  routes = table
}

export function entryRoute(): PageRoute | undefined {
  return routes.find(({ meta }) => meta.isEntry)
}

/** False when the stack stays as it is. */
export function open(url: string, animation: PageAnimation, place: Placement): Promise<boolean> {
  const latest = openings.at(-1)
  // On a slow network people tap again: that asks for the page that is already on its way.
  if (latest?.url === url) return latest.opened

  const { path, query } = readPageAddress(url)
  const route = routes.find((candidate) => candidate.path === path)
  if (!route) {
    warn('there is no such page:', path)
    return Promise.resolve(false)
  }
  // Who was told that the page isn't there yet, and now wants another one, waits for it no longer.
  const [first] = openings
  if (first && performance.now() - first.askedAt > openingPatience) dropOpenings()

  const enter = (component: Component) => {
    const page = newPage(route.meta, query, component, animation)
    changeStack((pages) => place(pages, page))
  }
  let end: Opening['end'] = () => {}
  const opened = new Promise<boolean>((resolve) => (end = resolve))
  const opening = { url, askedAt: performance.now(), opened, isLoaded: false, enter, end }
  openings.push(opening)
  stack.isOpening = true
  void load(opening, route)
  return opened
}

/** Gives up the pages that are still loading. Answers whether there were any. */
export function dropOpenings(): boolean {
  const dropped = openings.splice(0)
  for (const { end } of dropped) end(false)
  stack.isOpening = false
  return dropped.length > 0
}

async function load(opening: Opening, route: PageRoute) {
  try {
    opening.component = (await route.load()).default
  } catch (reason) {
    warn('the page does not load:', route.path, asFailure(reason).errMsg)
  }
  opening.isLoaded = true
  enterLoaded()
}

function enterLoaded() {
  for (let next = openings[0]; next?.isLoaded; next = openings[0]) {
    openings.shift()
    if (next.component) next.enter(next.component)
    else void explainMissingPage()
    next.end(next.component ? nextTick(() => true) : false)
  }
  stack.isOpening = openings.length > 0
}

function newPage(
  meta: PageMeta,
  query: Record<string, string>,
  component: Component,
  animation: PageAnimation,
): StackPage {
  return shallowReactive({
    id: ++latestId,
    route: meta.route,
    query,
    meta,
    component: markRaw(component),
    animation,
    title: meta.navigationBarTitleText ?? '',
    orientation: meta.pageOrientation ?? 'none',
    backPressHandlers: new Set(),
  })
}
