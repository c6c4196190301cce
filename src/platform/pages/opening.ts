import { markRaw, nextTick, shallowReactive, type Component } from 'vue'
import { asFailure } from '../failure'
import { logFor } from '../log'
import { readPageAddress } from './address'
import type { PageMeta, PageRoute } from './route'
import { changeStack, stack, type PageAnimation, type StackPage } from './stack'

export type Placement = (pages: readonly StackPage[], page: StackPage) => readonly StackPage[]

interface Opening {
  isLoaded: boolean
  /** Missing when the page failed to load. */
  component?: Component
  enter: (component: Component) => void
  end: (opened: boolean | Promise<boolean>) => void
}

const { warn } = logFor('platform/pages')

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
  const { path, query } = readPageAddress(url)
  const route = routes.find((candidate) => candidate.path === path)
  if (!route) {
    warn('there is no such page:', path)
    return Promise.resolve(false)
  }
  return new Promise((end) => {
    const enter = (component: Component) => {
      const page = newPage(route.meta, query, component, animation)
      changeStack((pages) => place(pages, page))
    }
    const opening = { isLoaded: false, enter, end }
    openings.push(opening)
    stack.isOpening = true
    void load(opening, route)
  })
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
    title: meta.navigationBarTitleText,
    orientation: meta.pageOrientation,
    backPressHandlers: new Set(),
  })
}
