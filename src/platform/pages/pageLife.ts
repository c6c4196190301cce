import {
  computed,
  inject,
  nextTick,
  onBeforeMount,
  onMounted,
  onUnmounted,
  provide,
  toValue,
  watch,
  watchEffect,
  type ComputedRef,
  type InjectionKey,
  type MaybeRefOrGetter,
} from 'vue'
import type { BackPressHandler } from '../backPress'
import type { PageOrientation } from './route'
import { stack, type StackPage } from './stack'

/**
 * The life of a page, for its own set-up and that of any component in it: load, show and ready in
 * this order, hide and show whenever it is left and returned to, and at last unload. A component
 * that appears later gets load, show and ready as it appears.
 */

const pageKey: InjectionKey<StackPage> = Symbol('page')

export function providePage(page: StackPage) {
  provide(pageKey, page)
}

function thisPage(): StackPage {
  const page = inject(pageKey, undefined)
  if (!page) throw new Error('Only the set-up of a page or of a component in it knows its page.')
  return page
}

/** What the page was opened with: `const { record_id = '' } = pageQuery()`. */
export function pageQuery(): Record<string, string> {
  return thisPage().query
}

/** Runs before the first drawing. */
export function onPageLoad(run: (query: Record<string, string>) => void) {
  const { query } = thisPage()
  onBeforeMount(() => run(query))
}

export function onPageShow(run: () => void) {
  const page = thisPage()
  onMounted(() => {
    watch(
      () => stack.shownPage === page,
      (isShown) => isShown && run(),
      { immediate: true, flush: 'sync' },
    )
  })
}

/** Runs once after the first drawing. */
export function onPageReady(run: () => void) {
  thisPage()
  onMounted(() => void nextTick(run))
}

/** Runs when another page covers this one, when it closes and when the app leaves the front. */
export function onPageHide(run: () => void) {
  const page = thisPage()
  watch(
    () => stack.shownPage === page,
    (isShown) => !isShown && run(),
    { flush: 'sync' },
  )
}

/**
 * Whether no other page covers this one: also true while the app is not in front, and for what is no
 * part of a page.
 */
export function usePageOnTop(): ComputedRef<boolean> {
  const page = inject(pageKey, undefined)
  return computed(() => !page || stack.pages.at(-1) === page)
}

/** Runs when the page is closed for good. */
export function onPageUnload(run: () => void) {
  const page = thisPage()
  watch(
    () => stack.pages.includes(page),
    (isOpen) => !isOpen && run(),
    { flush: 'sync' },
  )
}

/** Asked when the page is on top and no surface used the press up. True uses it up. */
export function onPageBackPress(run: BackPressHandler) {
  const { backPressHandlers } = thisPage()
  backPressHandlers.add(run)
  onUnmounted(() => backPressHandlers.delete(run))
}

/** Asks the page itself, the latest handler first. True when it used the press up. */
export function pressBackOnPage({ backPressHandlers }: StackPage): boolean {
  return [...backPressHandlers].toReversed().some((handler) => handler())
}

/** For a surface that leaves the back press to its page. Outside of pages nobody takes it. */
export function useBackPressOfPage(): () => void {
  const page = inject(pageKey, undefined)
  return () => page && pressBackOnPage(page)
}

export function onPageResize(run: () => void) {
  onMounted(() => addEventListener('resize', run))
  onUnmounted(() => removeEventListener('resize', run))
}

/** Names the page in the system's navigation bar. Give a ref or getter for a title that changes. */
export function setPageTitle(title: MaybeRefOrGetter<string>) {
  const page = thisPage()
  watchEffect(() => (page.title = toValue(title)))
}

/** Turns this page, at any time; "none" follows the phone. */
export function usePageOrientation(): (orientation: PageOrientation) => void {
  const page = inject(pageKey, undefined)
  return (orientation) => {
    if (page) page.orientation = orientation
  }
}
