import { nextTick, onBeforeUnmount, readonly, ref, watch } from 'vue'
import { latestRun } from '@/common/latestRun'

/** Turns true one frame after the condition does, so that what is heavy comes after the tap; stays true. */
export function useDeferredVisible(condition: () => boolean) {
  const isVisible = ref(false)
  const runs = latestRun()
  let frame = 0

  watch(
    condition,
    async (holds) => {
      const isCurrent = runs.start()
      cancelAnimationFrame(frame)
      if (!holds || isVisible.value) return
      const isDue = () => isCurrent() && condition()
      await nextTick()
      if (isDue()) frame = requestAnimationFrame(() => (isVisible.value ||= isDue()))
    },
    { immediate: true },
  )
  onBeforeUnmount(() => {
    runs.cancel()
    cancelAnimationFrame(frame)
  })
  return readonly(isVisible)
}
