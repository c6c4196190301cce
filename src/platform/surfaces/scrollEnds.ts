type ScrollEnd = 'upper' | 'lower'

/**
 * Tells when the user scrolls near an end. It comes once, and again after the content grew or with
 * the next touch: a failed load can be tried again, and a list too short to scroll can load more.
 */
export function scrollEnds(told: (end: ScrollEnd) => void) {
  let last: ScrollEnd | undefined
  let lastLength = 0

  return {
    touched() {
      last = undefined
    },
    /** `near` is the end that the movement goes to, when it is near. */
    moved(near: ScrollEnd | undefined, length: number) {
      if (near === last && length === lastLength) return
      last = near
      lastLength = length
      if (near) told(near)
    },
  }
}
