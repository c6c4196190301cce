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
    timer = window.setTimeout(() => tell(event.target), pressTime)
  }

  function tell(target: EventTarget | null) {
    isTold = start !== undefined
    released()
    if (target instanceof Element) told(target)
  }

  function moved({ clientX, clientY }: PointerEvent) {
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > slop) released()
  }

  function released() {
    clearTimeout(timer)
    start = undefined
  }

  /**
   * The menu key and screen readers ask for the browser's menu without any pointer, Android when a finger
   * has rested for as long as the phone is set to: lifted then, it taps nothing. To all of them, this is it.
   */
  function askedForMenu(event: MouseEvent) {
    const { target, button } = event
    const isByPointer = start !== undefined || isTold
    // Firefox also takes a finger for the right button.
    if (!isByPointer && (button === 2 || isField(target))) return
    event.preventDefault()
    if (!isTold) tell(target)
  }

  function lifted(event: MouseEvent) {
    const isFromFinger = event.detail > 0
    const isEnd = isTold && isFromFinger
    isTold = false
    if (!isEnd) return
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
