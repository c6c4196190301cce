/** In ms. Clocks that are corrected bit by bit never step so far back. */
const step = 1000

const events = [
  'click',
  'contextmenu',
  'touchstart',
  'touchmove',
  'touchend',
  'touchcancel',
  'pointerdown',
  'pointermove',
  'pointerup',
  'pointercancel',
  'keydown',
  'input',
  'change',
  'submit',
  'focusin',
  'focusout',
]

/**
 * Vue lets no event reach a listener that was added after it, and goes by the phone's clock: once that
 * is set back, taps would do nothing until it is as late as before.
 */
export function allowClockChanges() {
  /** What the clock said when the page began. */
  let origin = Date.now() - performance.now()
  /** No listener was added later than this, as of the clock before it was set back. */
  let latest = 0
  const follow = (event: Event) => {
    const now = Date.now()
    const steady = performance.now()
    if (now - steady < origin - step) latest = Math.max(latest, origin + steady)
    origin = now - steady
    if (now <= latest) Object.assign(event, { _vts: latest + 1 })
  }
  for (const type of events) addEventListener(type, follow, { capture: true, passive: true })
}
