import { onBeforeUnmount } from 'vue'
import { onceReleased } from '@/platform/touchRelease'

/** In ms. */
const programScrollLasts = 1500
const intentLasts = 1200
const gestureGap = 180

/** Tells a list that the user moves from one that follows the sound. */
export function useHandScrolling(movedAway: () => void) {
  let isTouched = false
  let intentTimer: ReturnType<typeof setTimeout> | undefined
  let ignoredUntil = 0
  let last = { at: 0, top: 0 }
  let moves = 0
  let distance = 0

  function touched() {
    clearTimeout(intentTimer)
    isTouched = true
  }

  /** The list glides on after the finger has left it. */
  function released() {
    clearTimeout(intentTimer)
    intentTimer = setTimeout(() => (isTouched = false), intentLasts)
  }

  function startAgain() {
    moves = 0
    distance = 0
  }

  function scrolled(top: number) {
    const now = performance.now()
    const before = last
    last = { at: now, top }
    if (!isTouched || now < ignoredUntil || now - before.at > gestureGap) startAgain()
    if (!isTouched || now < ignoredUntil) return
    moves++
    distance += top - before.top
    if (moves < 3 || Math.abs(distance) < 40) return
    startAgain()
    movedAway()
  }

  onBeforeUnmount(() => clearTimeout(intentTimer))

  return {
    touched(event: TouchEvent) {
      touched()
      onceReleased(event, released)
    },
    /** A wheel has no end that it could tell. */
    wheeled() {
      touched()
      released()
    },
    scrolled,
    isTouched: () => isTouched,
    /** The list is about to be moved by the program. */
    ignore: () => (ignoredUntil = performance.now() + programScrollLasts),
  }
}
