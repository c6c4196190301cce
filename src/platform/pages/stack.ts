import { shallowReactive, type Component } from 'vue'
import type { BackPressHandler } from '../backPress'
import { ignoreSecondTap } from '../secondTap'
import type { PageMeta, PageOrientation } from './route'

export interface OpenPage {
  /** Tells two pages of the same route apart. */
  id: number
  /** Without a leading "/" and without the query, such as "pages/detail/index". */
  route: string
  /** Each value decoded once; pages do not decode again. */
  query: Record<string, string>
}

export type PageAnimation = 'push' | 'slide-in-bottom' | 'none'

export interface StackPage extends OpenPage {
  meta: PageMeta
  component: Component
  /** How it comes, and how it goes. */
  animation: PageAnimation
  title: string
  orientation: PageOrientation
  backPressHandlers: Set<BackPressHandler>
}

export const stack = shallowReactive({
  pages: [] as readonly StackPage[],
  /** The top page while the app is in front. */
  shownPage: undefined as StackPage | undefined,
  /** Of the latest change. */
  animation: 'none' as PageAnimation,
  /** A page is on its way but not there yet. */
  isOpening: false,
})

let isAppShown = false

/**
 * The page on top hides, then the closed ones unload, then the new top page shows. Each step may
 * change the stack again.
 */
export function changeStack(
  change: (pages: readonly StackPage[]) => readonly StackPage[],
  isAnimated = true,
) {
  const changed = change(stack.pages)
  if (changed.at(-1) !== stack.shownPage) stack.shownPage = undefined
  stack.animation = isAnimated ? animationOf(stack.pages, changed) : 'none'
  stack.pages = change(stack.pages)
  ignoreSecondTap()
  showTopPage()
}

export function showPages() {
  isAppShown = true
  showTopPage()
}

export function hidePages() {
  isAppShown = false
  stack.shownPage = undefined
}

function showTopPage() {
  if (isAppShown) stack.shownPage = stack.pages.at(-1)
}

/** Pages slide over others and off them again; one that takes another's place is just there. */
function animationOf(before: readonly StackPage[], after: readonly StackPage[]): PageAnimation {
  const [from, to] = [before.at(-1), after.at(-1)]
  if (from && after.includes(from)) return to?.animation ?? 'none'
  if (to && before.includes(to)) return from?.animation ?? 'none'
  return 'none'
}
