import { nextTick, onUnmounted, ref, watch } from 'vue'
import type { ScrollMetrics } from '@/platform/surfaces/ScrollView.vue'

interface FollowedList {
  /** Null while it is not laid out. */
  metrics: () => ScrollMetrics | null
  isActive: () => boolean
  isEmpty: () => boolean
}

/** In px: closer to the end than this is at the end. */
const nearEnd = 8

/**
 * Keeps a growing list at its newest line until the user touches it, and again once the user has gone
 * back there.
 */
export function useFollowNewest({ metrics, isActive, isEmpty }: FollowedList) {
  const scrollTop = ref(0)
  const isAnimated = ref(false)
  const isFollowing = ref(true)
  const isAtEnd = ref(true)

  let seen: ScrollMetrics = { scrollTop: 0, scrollHeight: 0, viewportHeight: 0 }
  let finger: { x: number; y: number } | undefined
  let direction: 'older' | 'newer' | undefined
  /** This gesture has been to earlier lines: its end is no wish to follow. */
  let wentBack = false

  let isScrolling = false
  let isScrollWanted = false
  /** Grows when the user takes over; steps that were on their way then do nothing. */
  let generation = 0

  const refresh = newTimer()
  const debounce = newTimer()
  const settle = newTimer()
  const lookAgain = newTimer()

  function look() {
    const now = metrics()
    if (isActive() && now?.viewportHeight) judge((seen = now))
  }

  /** False while the list swings past its end: that tells nothing. */
  function judge({ scrollTop: top, scrollHeight, viewportHeight }: ScrollMetrics): boolean {
    const distance = scrollHeight - top - viewportHeight
    if (distance < -nearEnd) return false
    isAtEnd.value = distance <= nearEnd
    return true
  }

  function cancelScroll() {
    generation++
    for (const timer of [refresh, debounce, settle, lookAgain]) timer.stop()
    isScrolling = isScrollWanted = isAnimated.value = false
  }

  // What the user does

  function touchStarted(event?: TouchEvent) {
    cancelScroll()
    const touch = event?.touches[0]
    finger = { x: touch?.clientX ?? 0, y: touch?.clientY ?? 0 }
    wentBack = false
    direction = undefined
    isFollowing.value = false
    look()
  }

  function touchMoved({ touches: [touch] }: TouchEvent) {
    if (!finger || !touch) return
    const across = Math.abs(touch.clientX - finger.x)
    const down = touch.clientY - finger.y
    if (Math.abs(down) < 4 || Math.abs(down) <= across) return
    direction = down > 0 ? 'older' : 'newer'
    wentBack ||= direction === 'older'
  }

  function touchEnded() {
    finger = undefined
    look()
    followAgain()
  }

  function touchCancelled() {
    finger = direction = undefined
    look()
  }

  function followAgain() {
    if (finger || wentBack || direction !== 'newer' || !isAtEnd.value) return
    isFollowing.value = true
    scheduleScroll()
  }

  function goToNewest() {
    finger = direction = undefined
    wentBack = false
    isFollowing.value = isAtEnd.value = true
    scroll(true)
  }

  function scrolled({ detail }: { detail: ScrollMetrics }) {
    if (refresh.isRunning()) return
    const way = detail.scrollTop - seen.scrollTop
    const hasGrown = detail.scrollHeight !== seen.scrollHeight
    seen = detail
    if (finger && way < -1) wentBack = true
    if (isFollowing.value) {
      const distance = detail.scrollHeight - detail.scrollTop - detail.viewportHeight
      if (hasGrown && distance > 1) scheduleScroll()
      return
    }
    const isKnown = judge(detail)
    if (!isKnown) isAtEnd.value = false
    if (isScrolling) return
    if (way > 0) followAgain()
    if (!isKnown) lookAgain.start(look, 100)
  }

  function reachedEnd() {
    if (!refresh.isRunning()) look()
  }

  // What the list does

  function contentChanged() {
    if (!isActive() || refresh.isRunning() || isEmpty()) return
    if (isFollowing.value) scheduleScroll()
    else void nextTick(look)
  }

  /** Words come many times a second: one movement is enough for several. */
  function scheduleScroll() {
    if (!isActive() || !isFollowing.value || refresh.isRunning()) return
    if (isScrolling) isScrollWanted = true
    else if (!debounce.isRunning()) debounce.start(() => scroll(false), 280)
  }

  function scroll(animated: boolean) {
    if (!isActive() || !isFollowing.value) return
    if (isScrolling) {
      isScrollWanted = true
      return
    }
    isScrolling = true
    isAnimated.value = animated
    void onNextTick(moveToEnd)
    isAtEnd.value = true
    // Rows that have just come are measured meanwhile, and the end has moved.
    settle.start(
      () => {
        isScrolling = isAnimated.value = false
        isAtEnd.value = true
        moveToEnd()
        if (!isScrollWanted) return
        isScrollWanted = false
        void onNextTick(() => scroll(false))
      },
      animated ? 620 : 300,
    )
  }

  function moveToEnd() {
    const now = metrics()
    if (!isActive() || !isFollowing.value || !now?.viewportHeight) return
    seen = now
    const target = Math.max(0, now.scrollHeight - now.viewportHeight)
    isAtEnd.value = true
    const isSame = scrollTop.value === target && Math.abs(now.scrollTop - target) > 1
    if (!isSame) {
      scrollTop.value = target
      return
    }
    // The list moves only when it is told something new.
    scrollTop.value = now.scrollTop
    void onNextTick(() => {
      if (isActive() && isFollowing.value) scrollTop.value = target
    })
  }

  async function onNextTick(run: () => void) {
    const current = generation
    await nextTick()
    if (current === generation) run()
  }

  /** A page that comes back is laid out anew. */
  function refreshScrollAfterPageShow() {
    if (!isActive()) return
    cancelScroll()
    refresh.start(() => takePlace(2), 300)
  }

  function takePlace(retries: number) {
    if (retries && !metrics()?.viewportHeight) refresh.start(() => takePlace(retries - 1), 150)
    else if (isFollowing.value && !isEmpty()) scroll(false)
    else look()
  }

  watch(isActive, (active) => {
    if (active) return refreshScrollAfterPageShow()
    cancelScroll()
    finger = direction = undefined
  })
  onUnmounted(cancelScroll)

  return {
    scrollTop,
    isAnimated,
    isFollowing,
    isAtEnd,
    contentChanged,
    goToNewest,
    refreshScrollAfterPageShow,
    touchStarted,
    touchEnded,
    touchCancelled,
    /** For the list itself. */
    listeners: {
      scroll: scrolled,
      loadMore: reachedEnd,
      touchStart: touchStarted,
      touchMove: touchMoved,
      touchEnd: touchEnded,
      touchCancel: touchCancelled,
    },
  }
}

function newTimer() {
  let id = 0
  const stop = () => {
    clearTimeout(id)
    id = 0
  }
  return {
    start(run: () => void, delay: number) {
      stop()
      id = setTimeout(() => {
        id = 0
        run()
      }, delay)
    },
    stop,
    isRunning: () => id !== 0,
  }
}
