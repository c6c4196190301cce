import { computed, ref } from 'vue'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'

/** In px: who lets go beyond it loads anew. */
const threshold = 40

/** For the `v-bind` of a `uni-scroll-view` that loads its content anew when it is pulled down. */
export function usePullToRefresh(reload: () => Promise<unknown>, enabled: () => boolean) {
  const isRefreshing = ref(false)
  const distance = ref(0)
  const springBack = () => (distance.value = 0)

  async function refresh() {
    if (isRefreshing.value || !enabled()) return
    vibrateSync('light')
    isRefreshing.value = true
    await reload()
    isRefreshing.value = false
    springBack()
  }

  const pull = computed(() => ({
    refresherEnabled: enabled(),
    refresherThreshold: threshold,
    refresherTriggered: isRefreshing.value,
    refreshState: isRefreshing.value ? 2 : distance.value > threshold ? 1 : 0,
    pullingDistance: distance.value,
    onRefresherpulling({ detail }: { detail: { dy: number } }) {
      if (!isRefreshing.value) distance.value = detail.dy
    },
    onRefresherrefresh: refresh,
    onRefresherrestore: springBack,
    onRefresherabort: springBack,
  }))
  return { pull, isRefreshing }
}
