import { computed, onUnmounted, ref, shallowReactive, type Ref } from 'vue'

/**
 * How long each recipient has to wait for another code, and to whom the code goes that is being
 * entered.
 */
export function useCodeCooldown(recipient: () => string, code: Ref<string>) {
  /** In ms by `performance.now()`: a clock that is set back lets nobody wait for it. */
  const deadlines = shallowReactive(new Map<string, number>())
  const now = ref(performance.now())
  let ticker = 0

  /** "" until a code was sent. */
  const codeRecipient = ref('')
  const seconds = computed(() => {
    const left = (deadlines.get(recipient()) ?? 0) - now.value
    return Math.max(0, Math.ceil(left / 1000))
  })

  /** A code is on its way, also when the service says that it sent one shortly before. */
  function codeSent(to: string, wait: number) {
    now.value = performance.now()
    deadlines.set(to, now.value + wait * 1000)
    ticker ||= setInterval(tick, 1000)
    open(to)
  }

  function tick() {
    now.value = performance.now()
    if ([...deadlines.values()].every((deadline) => deadline <= now.value)) stopTicker()
  }

  function stopTicker() {
    clearInterval(ticker)
    ticker = 0
  }

  function open(to: string) {
    code.value = ''
    codeRecipient.value = to
  }

  /** Back to the code that is on its way already. */
  function resume(): boolean {
    now.value = performance.now()
    if (seconds.value > 0) open(recipient())
    return seconds.value > 0
  }

  function clearCooldowns() {
    stopTicker()
    deadlines.clear()
  }
  onUnmounted(clearCooldowns)

  return {
    codeRecipient,
    seconds,
    codeSent,
    resume,
    back: () => open(''),
    clearCooldowns,
  }
}
