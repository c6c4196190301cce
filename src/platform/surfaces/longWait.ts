import { ref, watch } from 'vue'

/** In ms. Who waits longer may go on: what was begun ends by itself. */
export const patience = 8000

/** True once something has been busy for long: then, it holds nobody up any more. */
export function useLongWait(isBusy: () => boolean | undefined, after = patience) {
  const isLong = ref(false)
  watch(
    isBusy,
    (busy, _, onCleanup) => {
      isLong.value = false
      if (!busy) return
      const timer = setTimeout(() => (isLong.value = true), after)
      onCleanup(() => clearTimeout(timer))
    },
    // A wait may begin at once after another one has ended.
    { immediate: true, flush: 'sync' },
  )
  return isLong
}
