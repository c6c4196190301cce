import { computed, onUnmounted, ref, shallowReactive, type Ref } from 'vue'

interface Cooldown {
  /** In ms by `performance.now()`: a clock that is set back lets nobody wait for it. */
  deadline: number
  /** A code did go out, so it can still be entered. */
  sent: boolean
}

/**
 * How long each recipient has to wait for another code, and to whom the code goes that is being
 * entered.
 */
export function useCodeCooldown(recipient: () => string, code: Ref<string>) {
  const cooldowns = shallowReactive(new Map<string, Cooldown>())
  const now = ref(performance.now())
  let ticker = 0

  /** "" until a code was sent. */
  const codeRecipient = ref('')
  const current = computed(() => cooldowns.get(recipient()))
  const seconds = computed(() => {
    const left = (current.value?.deadline ?? 0) - now.value
    return Math.max(0, Math.ceil(left / 1000))
  })
  const canResume = computed(() => seconds.value > 0 && current.value?.sent === true)

  function recordSend(to: string, wait: number, sent: boolean) {
    now.value = performance.now()
    const deadline = now.value + wait * 1000
    cooldowns.set(to, { deadline, sent: sent || cooldowns.get(to)?.sent === true })
    ticker ||= setInterval(tick, 1000)
  }

  function tick() {
    now.value = performance.now()
    if ([...cooldowns.values()].every(({ deadline }) => deadline <= now.value)) stopTicker()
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
    if (canResume.value) open(recipient())
    return canResume.value
  }

  function clearCooldowns() {
    stopTicker()
    cooldowns.clear()
  }
  onUnmounted(clearCooldowns)

  return {
    codeRecipient,
    seconds,
    canResume,
    recordSend,
    open,
    resume,
    back: () => open(''),
    clearCooldowns,
  }
}
