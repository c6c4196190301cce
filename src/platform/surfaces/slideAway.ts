import { followDrag, type DragStep } from '../drag'
import { followPullDown } from './pullDown'

interface Slide {
  panel: HTMLElement
  /** The edge of the screen that the panel goes to. */
  edge: 'bottom' | 'left' | 'right'
  /** Of the part that is dragged; without it, the whole panel can be. */
  handle?: string
  /** Let go far enough. The panel stays where it is. */
  away: () => void
}

/** In px. */
const farDown = 100
const farAside = 64
/** In px/ms. */
const flick = 0.5
/** In px; before that a finger has no direction. */
const slop = 6

/**
 * Moves a panel with the finger towards its edge, and back when it is let go too early or a second
 * finger comes down.
 */
export function followSlide({ panel, edge, handle, away }: Slide): () => void {
  const move = (distance: number) => {
    const way = Math.max(0, distance)
    panel.style.transition = 'none'
    panel.style.translate = edge === 'bottom' ? `0 ${way}px` : `${edge === 'right' ? way : -way}px`
  }
  const release = (isAway: boolean) => {
    panel.style.transition = ''
    if (isAway) away()
    else panel.style.translate = ''
  }

  if (edge !== 'bottom') return followAside(panel, edge, move, release)
  if (handle) return followHandle(panel, handle, move, release)
  return followPullDown(panel, {
    moved: move,
    released: (distance, speed) => release(distance > farDown || speed > flick),
  })
}

type Move = (distance: number) => void
type Release = (isAway: boolean) => void

function followHandle(panel: HTMLElement, handle: string, move: Move, release: Release) {
  let start: DragStep | undefined
  const giveUp = () => {
    if (start) release(false)
    start = undefined
  }

  const stop = followDrag(panel, {
    started(step) {
      giveUp()
      const { target } = step.event
      const isOnHandle = target instanceof Element && target.closest(handle) !== null
      if (isOnHandle && step.fingers === 1) start = step
    },
    moved({ y, event }) {
      if (!start) return
      event.preventDefault()
      move(y - start.y)
    },
    ended({ y }, isCancelled) {
      if (start) release(!isCancelled && y - start.y > farDown)
      start = undefined
    },
  })
  return () => {
    stop()
    giveUp()
  }
}

function followAside(panel: HTMLElement, edge: 'left' | 'right', move: Move, release: Release) {
  /** Until the drag proves to go up or down. */
  let start: DragStep | undefined
  let isAside = false
  const distance = (from: DragStep, to: DragStep) => (to.x - from.x) * (edge === 'right' ? 1 : -1)
  const giveUp = () => {
    if (start && isAside) release(false)
    start = undefined
    isAside = false
  }

  const stop = followDrag(panel, {
    started(step) {
      giveUp()
      if (step.fingers === 1) start = step
    },
    moved(step) {
      if (!start) return
      if (!isAside) {
        const across = Math.abs(step.x - start.x)
        const down = Math.abs(step.y - start.y)
        if (Math.max(across, down) < slop) return
        isAside = across > 1.5 * down && !step.event.defaultPrevented
      }
      if (isAside) {
        step.event.preventDefault()
        move(distance(start, step))
      } else {
        start = undefined
      }
    },
    ended(step) {
      if (start && isAside) release(distance(start, step) >= farAside)
      start = undefined
    },
  })
  return () => {
    stop()
    giveUp()
  }
}
