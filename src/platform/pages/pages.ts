import { nextTick } from 'vue'
import { dropOpenings, open } from './opening'
import { changeStack, stack, type OpenPage } from './stack'

export interface OpenPageOptions {
  animation?: 'none' | 'slide-in-bottom'
}

/** Opens a page on top, such as "/pages/qa/qa"; `pageUrl` adds a query to its address. */
export async function openPage(url: string, { animation }: OpenPageOptions = {}): Promise<boolean> {
  return open(url, animation ?? 'push', (pages, page) => [...pages, page])
}

/** Opens a page in place of the top one. */
export async function replacePage(url: string): Promise<boolean> {
  return open(url, 'push', (pages, page) => [...pages.slice(0, -1), page])
}

/** Closes every page and opens this one. */
export async function restartAt(url: string): Promise<boolean> {
  dropOpenings()
  return open(url, 'push', (_, page) => [page])
}

/** Closes the top pages; false when only the first page is open. */
export async function closePages(count = 1): Promise<boolean> {
  if (stack.pages.length < 2 || count < 1) return false
  changeStack((pages) => pages.slice(0, Math.max(1, pages.length - count)))
  await nextTick()
  return true
}

/** The open pages, the top one last. Read at once. */
export function openPages(): readonly OpenPage[] {
  return stack.pages
}

/** No page is seen: the app isn't in front. */
export const isAppHidden = () => stack.shownPage === undefined

/** A page was asked for and isn't there yet. */
export const isPageOpening = () => stack.isOpening

/** `route` without a leading "/", such as "pages/index/index". */
export function isTopPage(route: string): boolean {
  return stack.pages.at(-1)?.route === route
}
