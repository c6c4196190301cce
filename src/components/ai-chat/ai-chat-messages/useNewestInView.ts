import { onBeforeUnmount, ref, watch, type Ref } from 'vue'
import type { ScrollMetrics } from '@/platform/surfaces/ScrollView.vue'

interface ChatScroller {
  getScrollMetrics: () => ScrollMetrics | null
  scrollTo: (top: number) => void
}

interface Options {
  /** Timers run and fingers count only then. */
  active: () => boolean
  /** The user wants to read what was said before. */
  wantsOlder: () => void
}

/** In px. */
const near = 8
/** Of the way, in each frame. */
const pace = 0.22
/** In px a finger has to move before it counts as a drag. */
const dragSlop = 4

/**
 * Keeps the newest message in view while it grows, until the user looks for older ones. Who comes back
 * to the end follows it again.
 */
export function useNewestInView(scroller: Ref<ChatScroller | null>, options: Options) {
  const follows = ref(true)
  const isNear = ref(true)
  let isTouched = false
  /** Where the finger touched the screen. */
  let start = { x: 0, y: 0 }
  /** Which way the user looks. */
  let looksFor: 'older' | 'newer' | undefined
  let hasAsked = false
  let lastTop = 0
  let frame = 0

  const mayMove = () => options.active() && follows.value && !isTouched

  function left(): number {
    const metrics = scroller.value?.getScrollMetrics()
    return metrics ? metrics.scrollHeight - metrics.viewportHeight - metrics.scrollTop : 0
  }

  function follow() {
    if (!frame && mayMove()) frame = requestAnimationFrame(step)
  }

  function step() {
    frame = 0
    const metrics = scroller.value?.getScrollMetrics()
    if (!metrics || !mayMove()) return
    const { scrollTop, scrollHeight, viewportHeight } = metrics
    // At the very end, the list takes its last row for one that was read, and jumps when it grows.
    const end = Math.max(0, scrollHeight - viewportHeight - 1)
    const way = end - scrollTop
    if (Math.abs(way) < 0.5) return noteNear()
    // Nobody can read what flies past: a long way begins near its end.
    const from = Math.max(scrollTop, end - 2 * viewportHeight)
    scroller.value?.scrollTo(way < 1 ? end : from + Math.max(1, (end - from) * pace))
    frame = requestAnimationFrame(step)
  }

  function stay() {
    follows.value = false
    cancelAnimationFrame(frame)
    frame = 0
  }

  function noteNear() {
    isNear.value = left() <= near
  }

  function showNewest() {
    isTouched = false
    looksFor = undefined
    follows.value = true
    follow()
  }

  function askForOlder() {
    if (hasAsked || follows.value || looksFor !== 'older' || lastTop > 2) return
    hasAsked = true
    options.wantsOlder()
  }

  function look(direction: 'older' | 'newer') {
    looksFor = direction
    if (direction === 'newer') return
    stay()
    askForOlder()
  }

  function touched({ touches }: TouchEvent) {
    const { clientX: x = 0, clientY: y = 0 } = touches[0] ?? {}
    start = { x, y }
    isTouched = true
    looksFor = undefined
    hasAsked = false
  }

  function dragged({ touches }: TouchEvent) {
    const { clientX: x = 0, clientY: y = 0 } = touches[0] ?? {}
    const way = y - start.y
    if (Math.abs(way) < dragSlop || Math.abs(way) < Math.abs(x - start.x)) return
    look(way > 0 ? 'older' : 'newer')
  }

  function released({ touches }: TouchEvent) {
    if (touches.length) return
    isTouched = false
    noteNear()
    if (looksFor === 'newer' && isNear.value) follows.value = true
    follow()
  }

  function wheeled({ deltaY }: WheelEvent) {
    if (!deltaY) return
    hasAsked = false
    look(deltaY < 0 ? 'older' : 'newer')
  }

  function keyPressed({ key, shiftKey }: KeyboardEvent) {
    const isBackwards = key === 'Tab' && shiftKey
    if (isBackwards || ['ArrowUp', 'PageUp', 'Home'].includes(key)) look('older')
  }

  /** Keyboards and screen readers press a button without touching it. */
  function clicked({ detail }: MouseEvent) {
    if (detail === 0) stay()
  }

  function scrolled({ detail }: { detail: ScrollMetrics }) {
    const { scrollTop, scrollHeight, viewportHeight } = detail
    const isDown = scrollTop > lastTop
    isNear.value = scrollHeight - viewportHeight - scrollTop <= near
    lastTop = Math.max(0, scrollTop)
    if (!isTouched && isDown && isNear.value && looksFor === 'newer') follows.value = true
    askForOlder()
  }

  onBeforeUnmount(() => cancelAnimationFrame(frame))
  watch(options.active, follow)

  return {
    follows,
    isNear,
    /** To be called whenever there is more to see, or less room for it. */
    follow,
    showNewest,
    /** What opens below the finger must not run away from it. */
    stay,
    /** For the view and for all that keeps its touches to itself. */
    touches: { touched, dragged, released },
    listeners: {
      touchstartPassive: touched,
      touchmovePassive: dragged,
      touchend: released,
      touchcancel: released,
      wheelPassive: wheeled,
      keydown: keyPressed,
      click: clicked,
    },
    scrolled,
  }
}
