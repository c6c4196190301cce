/*
 * Keeps the list covered while the messages of a conversation arrive and get their heights. awaits
 * sums up the state of the session, and settle acts on it: it waits, lifts the cover, or scrolls
 * to the end in each frame until nothing moves. The cover is lifted in end alone, which the owner
 * can also call as endSettling.
 */
import { computed, onBeforeUnmount, ref, watch, type Ref } from 'vue'
import type { ScrollMetrics } from '@/platform/surfaces/ScrollView.vue'
import type { AgentSession } from '@/store/agent/agentSession'

interface SettlingView {
  getScrollMetrics: () => ScrollMetrics | null
  scrollTo: (top: number) => void
}

// In ms
const longest = 3200
const stillFor = 160

/**
 * A conversation from the history begins at its newest message. Until that stands still, the list is
 * covered: rows get their heights one after the other.
 */
export function useSettling(
  scroller: Ref<SettlingView | null>,
  session: () => AgentSession,
  hasRows: () => boolean,
  active: () => boolean,
) {
  const { state } = session()
  // A conversation without an id starts uncovered, and so does one whose messages are already
  // there.
  const isSettling = ref(
    state.conversationId !== '' && !(state.historyMessagesStatus === 'idle' && state.ready),
  )
  let frame = 0

  /** Whether there is something to wait for, something to draw, or neither. */
  const awaits = computed<'messages' | 'drawing' | 'nothing'>(() => {
    const { historyMessagesStatus: status, loading, ready } = session().state
    if (status === 'failed') return 'nothing'
    const isComing = status === 'loading' || (status === 'idle' && (loading || !ready))
    // Messages that are missing while nothing loads and the session isn't busy aren't on their
    // way. Waiting for them would leave the cover on.
    if (isComing)
      return loading || status === 'loading' || session().busy() ? 'messages' : 'nothing'
    return hasRows() ? 'drawing' : 'nothing'
  })

  function settle() {
    cancelAnimationFrame(frame)
    if (!isSettling.value || !active()) return
    if (awaits.value === 'nothing') return end()
    // No frame runs meanwhile; the watcher calls again when awaits changes.
    if (awaits.value === 'messages') return
    const begun = performance.now()
    let stillSince = begun
    let lastHeight = 0
    const step = (now: number) => {
      const {
        scrollTop = 0,
        scrollHeight = 0,
        viewportHeight = 0,
      } = scroller.value?.getScrollMetrics() ?? {}
      const newest = scrollHeight - viewportHeight
      // Being at the end isn't enough, as the list may still grow. Any change of height starts the
      // 160ms anew.
      const isStill = Math.abs(newest - scrollTop) <= 1 && scrollHeight === lastHeight
      lastHeight = scrollHeight
      if (!isStill) {
        stillSince = now
        scroller.value?.scrollTo(newest)
      }
      if (now - stillSince >= stillFor || now - begun > longest) end()
      else frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
  }

  function end() {
    cancelAnimationFrame(frame)
    isSettling.value = false
  }

  // Runs after the page has been updated, so that the rows can be measured.
  watch([awaits, active], settle, { immediate: true, flush: 'post' })
  // The user has asked for the messages once more.
  watch(
    () => session().state.historyMessagesStatus,
    (status, before) => {
      if (status !== 'loading' || before !== 'failed') return
      // The failure had lifted the cover, so it has to be put back before settling starts again.
      isSettling.value = true
      settle()
    },
  )
  onBeforeUnmount(end)

  return { isSettling, endSettling: end }
}
