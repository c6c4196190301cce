import { followDrag, type DragStep } from '../drag'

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
 * Follows one finger or the mouse that pulls the element down. Leaves the gesture alone when
 * something under it can still scroll up, or when it selects text. The answer ends it.
 */
export function followPullDown(element: HTMLElement, { moved, released }: PullDown): () => void {
  let start: DragStep | undefined
  let last = { y: 0, time: 0, speed: 0 }
  let pulledFrom: number | undefined

  const started = (step: DragStep) => {
    takeAway()
    start = step.fingers === 1 && canPull(step.event.target, element) ? step : undefined
  }

  const pull = ({ x, y, event }: DragStep) => {
    if (!start) return
    if (pulledFrom === undefined) {
      const right = Math.abs(x - start.x)
      const down = y - start.y
      if (Math.max(right, Math.abs(down)) < slop) return
      const isTaken = event.defaultPrevented || !event.cancelable || isTextSelected()
      if (down <= right || isTaken) {
        start = undefined
        return
      }
      pulledFrom = y
      last = { y, time: event.timeStamp, speed: 0 }
    }
    event.preventDefault()
    const speed = (y - last.y) / Math.max(1, event.timeStamp - last.time)
    last = { y, time: event.timeStamp, speed }
    moved(Math.max(0, y - pulledFrom))
  }

  const ended = ({ event }: DragStep, isCancelled: boolean) => {
    if (isCancelled) return takeAway()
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

  const stop = followDrag(element, { started, moved: pull, ended })
  return () => {
    stop()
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
