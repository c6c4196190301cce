/** A finger on the screen, or the mouse with its button down. */
export interface DragStep {
  /** In px of the window. */
  x: number
  y: number
  /** On the screen now; the mouse counts as one. */
  fingers: number
  event: TouchEvent | PointerEvent
}

export interface DragHandlers {
  /** Comes again for each further finger. */
  started?: (step: DragStep) => void
  /** Also while the browser scrolls. `event.preventDefault()` in the first move keeps it from that. */
  moved?: (step: DragStep) => void
  /** `isCancelled`: the browser took it for something else. */
  ended?: (step: DragStep, isCancelled: boolean) => void
}

/** In px; a mouse that moved further between press and release has dragged and not clicked. */
const clickSlop = 6

/**
 * Tells of fingers and the mouse in the same way. A mouse on text that can be selected selects it
 * instead. The answer ends it.
 */
export function followDrag(element: HTMLElement, handlers: DragHandlers): () => void {
  const following = new AbortController()
  const { signal } = following
  const { started, moved, ended } = handlers

  const touched = (event: TouchEvent) => {
    const step = touchStep(event)
    if (event.type === 'touchstart') started?.(step)
    else if (event.type === 'touchmove') moved?.(step)
    else ended?.(step, event.type === 'touchcancel')
  }
  const touchStarted = (event: TouchEvent) => {
    touched(event)
    if (event.targetTouches.length === 1) followRemoved(event, element, touched, signal)
  }
  element.addEventListener('touchstart', touchStarted, { passive: true, signal })
  listenToTouch(element, touched, signal)

  const pressed = (event: PointerEvent) => {
    const isMouse = event.pointerType === 'mouse' && event.button === 0
    if (isMouse && !selectsText(event.target)) followMouse(event, handlers, signal)
  }
  element.addEventListener('pointerdown', pressed, { signal })
  // The browser would carry pictures and links away.
  element.addEventListener('dragstart', (event) => event.preventDefault(), { signal })

  return () => following.abort()
}

function listenToTouch(
  element: EventTarget,
  touched: (event: TouchEvent) => void,
  signal: AbortSignal,
) {
  const listener = touched as EventListener
  for (const type of ['touchmove', 'touchend', 'touchcancel']) {
    element.addEventListener(type, listener, { passive: false, signal })
  }
}

/**
 * A touch stays with what it began on. When that is removed under the finger, as a row of a list
 * that loads anew, nothing around it hears of the touch any more.
 */
function followRemoved(
  { target }: TouchEvent,
  element: HTMLElement,
  touched: (event: TouchEvent) => void,
  end: AbortSignal,
) {
  if (!(target instanceof Node)) return
  const held = new AbortController()
  const { signal } = held
  end.addEventListener('abort', () => held.abort(), { signal })
  const heard = (event: TouchEvent) => {
    if (!event.targetTouches.length) held.abort()
    if (!element.contains(target)) touched(event)
  }
  listenToTouch(target, heard, signal)
}

function followMouse(
  start: PointerEvent,
  { started, moved, ended }: DragHandlers,
  end: AbortSignal,
) {
  const held = new AbortController()
  const { signal } = held
  end.addEventListener('abort', () => held.abort(), { signal })
  let hasDragged = false

  const release = (event: PointerEvent, isCancelled: boolean) => {
    held.abort()
    if (hasDragged) ignoreClick()
    ended?.(mouseStep(event, 0), isCancelled)
  }
  const move = (event: PointerEvent) => {
    // Released where the page could not see it.
    if (event.buttons === 0) return release(event, true)
    hasDragged ||= Math.hypot(event.x - start.x, event.y - start.y) > clickSlop
    moved?.(mouseStep(event, 1))
  }
  addEventListener('pointermove', move, { signal })
  addEventListener('pointerup', (event) => release(event, false), { signal })
  addEventListener('pointercancel', (event) => release(event, true), { signal })
  started?.(mouseStep(start, 1))
}

function touchStep(event: TouchEvent): DragStep {
  const { touches, changedTouches } = event
  const touch = event.type === 'touchend' ? changedTouches[0] : (touches[0] ?? changedTouches[0])
  return { x: touch?.clientX ?? 0, y: touch?.clientY ?? 0, fingers: touches.length, event }
}

function mouseStep(event: PointerEvent, fingers: number): DragStep {
  return { x: event.clientX, y: event.clientY, fingers, event }
}

function selectsText(target: EventTarget | null) {
  if (!(target instanceof Element)) return false
  const { userSelect, webkitUserSelect } = getComputedStyle(target)
  // Safari has only the older name.
  return (userSelect || webkitUserSelect) !== 'none'
}

/** None follows the drag of a finger either. */
function ignoreClick() {
  addEventListener('click', swallow, true)
  setTimeout(() => removeEventListener('click', swallow, true))
}

function swallow(event: Event) {
  event.preventDefault()
  event.stopPropagation()
}
