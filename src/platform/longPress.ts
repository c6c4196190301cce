/** In ms, as on phones. */
const pressTime = 500
/** In px; a finger never rests quite still. */
const slop = 10

/** There, the menu of the browser has "Paste". */
const isField = (target: EventTarget | null) =>
  target instanceof Element && target.matches('input, textarea')

/**
 * Tells when a finger or the mouse rests on something, or the menu key is pressed: the answer holds the
 * listeners for whatever it lies in. Lifting the finger afterwards taps nothing.
 */
export function longPress(told: (target: Element) => void) {
  let start: PointerEvent | undefined
  let timer = 0
  let isTold = false

  function pressed(event: PointerEvent) {
    released()
    isTold = false
    if (!event.isPrimary || event.button !== 0 || isField(event.target)) return
    start = event
    timer = window.setTimeout(() => {
      const { target } = event
      released()
      isTold = true
      if (target instanceof Element) told(target)
    }, pressTime)
  }

  function moved({ clientX, clientY }: PointerEvent) {
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > slop) released()
  }

  function released() {
    clearTimeout(timer)
    start = undefined
  }

  /**
   * A finger that rests opens no menu of the browser. The menu key and screen readers ask for one
   * without any pointer: to them, this is it.
   */
  function askedForMenu(event: PointerEvent) {
    const { target, button, pointerType } = event
    const isByPointer = start !== undefined || isTold
    const isByKey = !isByPointer && button !== 2 && pointerType !== 'touch' && !isField(target)
    if (isByKey && target instanceof Element) told(target)
    if (isByPointer || isByKey) event.preventDefault()
  }

  function lifted(event: Event) {
    if (!isTold) return
    isTold = false
    event.preventDefault()
    event.stopPropagation()
  }

  return {
    pointerdown: pressed,
    pointermove: moved,
    pointerup: released,
    pointercancel: released,
    contextmenu: askedForMenu,
    clickCapture: lifted,
  }
}
