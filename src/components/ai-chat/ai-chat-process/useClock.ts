import { onBeforeUnmount, ref, watch, type Ref } from 'vue'

/** The time in ms, that goes on by the second while somebody looks at it. */
export function useClock(isSeen: () => boolean): Readonly<Ref<number>> {
  const now = ref(Date.now())
  let timer: ReturnType<typeof setInterval> | undefined

  const tick = () => (now.value = Date.now())
  watch(
    isSeen,
    (isOn) => {
      clearInterval(timer)
      tick()
      if (isOn) timer = setInterval(tick, 1000)
    },
    { immediate: true },
  )
  onBeforeUnmount(() => clearInterval(timer))
  return now
}
