/** In ms, as on phones. */
const pressTime = 500
/** In px; a finger never rests quite still. */
const slop = 10

/**
 * Tells when a finger or the mouse rests on something: the answer holds the listeners for whatever it
 * lies in. Lifting the finger afterwards taps nothing.
 */
export function longPress(told: (target: Element) => void) {
  let start: PointerEvent | undefined
  let timer = 0
  let isTold = false

  function pressed(event: PointerEvent) {
    released()
    isTold = false
    if (!event.isPrimary || event.button !== 0) return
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

  /** A finger that rests opens no menu of the browser. */
  function askedForMenu(event: Event) {
    if (start || isTold) event.preventDefault()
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
