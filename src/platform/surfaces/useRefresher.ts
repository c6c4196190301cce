import { nextTick, ref, watch, type Ref } from 'vue'
import { followPullDown } from './pullDown'

interface RefresherSettings {
  enabled: boolean
  /** Held open while true, unless it is switched off. */
  triggered: boolean
  threshold: number
  maxDragDistance: number
}

interface RefresherEvents {
  pulling: (distance: number) => void
  /** Released past the threshold. */
  refresh: () => void
  /** Back at rest after a refresh. */
  restore: () => void
  /** Released before the threshold, or taken from the finger. */
  abort: () => void
}

/**
 * Moves `sheet` down with the finger that pulls `scroller` at its upper end. Each pull ends with
 * either an abort, or a refresh and, once that is over, a restore.
 */
export function useRefresher(
  { sheet, scroller }: { sheet: Ref<HTMLElement | null>; scroller: Ref<HTMLElement | null> },
  settings: () => RefresherSettings,
  events: RefresherEvents,
) {
  const isAtTop = ref(true)
  const isHeld = ref(false)
  let offset = 0

  const isTriggered = () => settings().enabled && settings().triggered

  watch(
    () => (settings().enabled && isAtTop.value && !isHeld.value ? scroller.value : null),
    (element, _, onCleanup) => {
      if (element) onCleanup(followPullDown(element, { moved: pull, released: release }))
    },
    { flush: 'post' },
  )

  watch(
    () => isTriggered() && scroller.value !== null,
    (triggered) => (triggered ? hold() : giveBack()),
    { flush: 'post' },
  )

  function pull(finger: number) {
    const distance = damped(finger, settings().maxDragDistance)
    place(distance)
    events.pulling(distance)
  }

  async function release(finger: number) {
    if (isHeld.value) return
    const { threshold, maxDragDistance } = settings()
    if (damped(finger, maxDragDistance) <= threshold) {
      events.abort()
      return move(0)
    }
    hold()
    events.refresh()
    await nextTick()
    if (!isTriggered()) await giveBack()
  }

  function hold() {
    isHeld.value = true
    void move(settings().threshold)
  }

  async function giveBack() {
    if (!isHeld.value) return
    await move(0)
    if (isTriggered() || !isHeld.value) return
    isHeld.value = false
    events.restore()
  }

  function place(distance: number) {
    offset = distance
    if (sheet.value) sheet.value.style.transform = distance ? `translateY(${distance}px)` : ''
  }

  async function move(distance: number) {
    const from = `translateY(${offset}px)`
    place(distance)
    const way = [{ transform: from }, { transform: `translateY(${distance}px)` }]
    await sheet.value?.animate(way, { duration: 250, easing: 'ease-out' }).finished
  }

  return {
    scrolled(top: number) {
      isAtTop.value = top <= 0
    },
  }
}

/** Follows the finger at first, then ever less, up to `most`. */
function damped(finger: number, most: number) {
  if (finger >= 2 * most) return most
  return finger - finger ** 2 / (4 * most)
}
