interface PullDown {
  /** How far the finger has pulled, in px. */
  moved: (distance: number) => void
  /** `speed` in px/ms; both are 0 when the pull was taken from the finger. */
  released: (distance: number, speed: number) => void
}

/** In px; before that a finger has no direction. */
const slop = 4
/** In ms; a finger that rested this long flicks no more. */
const restTime = 100

/**
 * Follows one finger that pulls the element down. Leaves the gesture alone when something under the
 * finger can still scroll up, or when it selects text. The answer ends it.
 */
export function followPullDown(element: HTMLElement, { moved, released }: PullDown): () => void {
  let start: Touch | undefined
  let last = { y: 0, time: 0, speed: 0 }
  let pulledFrom: number | undefined

  const touchStarted = (event: TouchEvent) => {
    takeAway()
    const isFree = event.touches.length === 1 && canPull(event.target, element)
    start = isFree ? event.touches[0] : undefined
  }

  const touchMoved = (event: TouchEvent) => {
    const touch = event.touches[0]
    if (!start || !touch) return
    if (pulledFrom === undefined) {
      const right = Math.abs(touch.clientX - start.clientX)
      const down = touch.clientY - start.clientY
      if (Math.max(right, Math.abs(down)) < slop) return
      const isTaken = event.defaultPrevented || !event.cancelable || isTextSelected()
      if (down <= right || isTaken) {
        start = undefined
        return
      }
      pulledFrom = touch.clientY
      last = { y: touch.clientY, time: event.timeStamp, speed: 0 }
    }
    event.preventDefault()
    const speed = (touch.clientY - last.y) / Math.max(1, event.timeStamp - last.time)
    last = { y: touch.clientY, time: event.timeStamp, speed }
    moved(Math.max(0, touch.clientY - pulledFrom))
  }

  const touchEnded = (event: TouchEvent) => {
    start = undefined
    if (pulledFrom === undefined) return
    const distance = Math.max(0, last.y - pulledFrom)
    const hasRested = event.timeStamp - last.time > restTime
    pulledFrom = undefined
    released(distance, hasRested ? 0 : last.speed)
  }

  const takeAway = () => {
    start = undefined
    if (pulledFrom === undefined) return
    pulledFrom = undefined
    released(0, 0)
  }

  element.addEventListener('touchstart', touchStarted, { passive: true })
  element.addEventListener('touchmove', touchMoved, { passive: false })
  element.addEventListener('touchend', touchEnded)
  element.addEventListener('touchcancel', takeAway)
  return () => {
    element.removeEventListener('touchstart', touchStarted)
    element.removeEventListener('touchmove', touchMoved)
    element.removeEventListener('touchend', touchEnded)
    element.removeEventListener('touchcancel', takeAway)
    takeAway()
  }
}

/** Whether nothing between the finger and the element can scroll up first. */
function canPull(target: EventTarget | null, element: HTMLElement) {
  let under = target instanceof Element ? target : null
  while (under && under !== element) {
    if (under.scrollTop > 0) return false
    under = under.parentElement
  }
  return true
}

function isTextSelected() {
  return document.getSelection()?.type === 'Range'
}
