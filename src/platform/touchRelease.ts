/**
 * Tells when the finger of a "touchstart" is off again. What it began on hears of that even when it
 * has been removed meanwhile, like a row of a long list; what is around it doesn't.
 */
export function onceReleased({ target }: TouchEvent, released: (isCancelled: boolean) => void) {
  const touch = new AbortController()
  for (const type of ['touchend', 'touchcancel']) {
    const listener = () => {
      touch.abort()
      released(type === 'touchcancel')
    }
    target?.addEventListener(type, listener, { signal: touch.signal, passive: true })
  }
}
