import {
  inject,
  nextTick,
  onBeforeMount,
  onMounted,
  onUnmounted,
  provide,
  toValue,
  watch,
  watchEffect,
  type InjectionKey,
  type MaybeRefOrGetter,
} from 'vue'
import type { BackPressHandler } from '../backPress'
import type { PageOrientation } from './route'
import { stack, type StackPage } from './stack'

const pageKey: InjectionKey<StackPage> = Symbol('page')

export function providePage(page: StackPage) {
  provide(pageKey, page)
}

/**
 * The functions below are called in the set-up of a page or of any component in it. Each page gets
 * load, show and ready, in this order; a component that appears later gets them as it appears.
 */
function thisPage(): StackPage {
  const page = inject(pageKey, undefined)
  if (!page) throw new Error('The life of a page is known only in its set-up.')
  return page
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

export function onPageResize(run: () => void) {
  onMounted(() => addEventListener('resize', run))
  onUnmounted(() => removeEventListener('resize', run))
}

/** Names the page in the system's navigation bar, which follows a ref or getter. */
export function setPageTitle(title: MaybeRefOrGetter<string>) {
  const page = thisPage()
  watchEffect(() => (page.title = toValue(title)))
}

/** Turns the page on top, at any time; "none" follows the phone. */
export function setPageOrientation(orientation: PageOrientation) {
  const page = stack.pages.at(-1)
  if (page) page.orientation = orientation
}
