import { nextTick } from 'vue'

/**
 * Moves the focus into a surface, unless something in it has taken it already. The answer gives it
 * back to where it was, unless it went on.
 */
export function moveFocusTo(surface: HTMLElement): () => void {
  if (surface.contains(document.activeElement)) return () => {}
  const giveBack = rememberFocus(surface.parentElement?.closest('[tabindex]'))
  surface.focus({ preventScroll: true })
  return () => {
    const { activeElement } = document
    if (activeElement === document.body || surface.contains(activeElement)) giveBack()
  }
}

/** The answer gives the focus back to what has it now, or to `otherwise` if nothing has. */
export function rememberFocus(otherwise?: Element | null): () => void {
  const used = elementInUse()
  return focusLater(used === document.body ? otherwise : used)
}

let pressed: Element | null = null

/**
 * What has the focus. On iPhones, a button that is pressed doesn't get it, and one that is then disabled
 * loses it: that button counts as long as the focus is nowhere else.
 */
export function elementInUse(): Element | null {
  const { activeElement } = document
  const isNowhere = activeElement?.matches('body, [tabindex="-1"]')
  return isNowhere && pressed && activeElement?.contains(pressed) ? pressed : activeElement
}

/** What has the focus may go, as a row does that somebody deletes. */
export function keepFocus() {
  const press = ({ target }: Event) => {
    pressed = target instanceof Element ? target.closest(stops) : null
  }
  document.addEventListener('click', press, true)
  document.addEventListener('focusout', async ({ target, relatedTarget }) => {
    if (relatedTarget || !(target instanceof Element)) return
    const focusNext = focusLater(target)
    await nextTick()
    if (document.activeElement === document.body && !target.isConnected) focusNext()
  })
}

const stops = 'button, a, [tabindex]'

/** The answer focuses the element or, when that has gone, what was next to it. */
function focusLater(element?: Element | null): () => void {
  const places = placesAround(element)
  return () => {
    for (const place of places) {
      const isStop = place === element || place.matches(stops)
      const stop = isStop ? place : place.querySelector(stops)
      if (stop instanceof HTMLElement) stop.focus({ preventScroll: true })
      if (stop && stop === document.activeElement) return
    }
  }
}

/** Nearest first. */
function placesAround(element?: Element | null): Element[] {
  if (!element) return []
  const { nextElementSibling: next, previousElementSibling: previous } = element
  const siblings = [next, previous].filter((sibling) => sibling !== null)
  return [element, ...siblings, ...placesAround(element.parentElement)]
}
