import { computed, onUnmounted, ref, type Ref } from 'vue'
import { latestRun } from '@/common/latestRun'
import type { ApiResponse } from '@/common/request'
import { useCodeCooldown } from './useCodeCooldown'

/**
 * Has the service send a one-time code and takes it back to it: one request at a time. Answers that come
 * under another identity count no more.
 */
export function useCodeExchange(
  recipient: () => string,
  code: Ref<string>,
  identity?: () => unknown,
) {
  const cooldown = useCodeCooldown(recipient, code)
  const busy = ref<'' | 'sending' | 'submitting'>('')
  const runs = latestRun(identity)

  /** Another code may go out, or the one that is on its way be entered. */
  const isFree = computed(
    () => !busy.value && (cooldown.seconds.value === 0 || !cooldown.codeRecipient.value),
  )

  /** Answers nothing when the answer came too late. */
  async function run(doing: 'sending' | 'submitting', request: () => Promise<ApiResponse>) {
    const isCurrent = runs.start()
    busy.value = doing
    const answer = await request()
    if (!isCurrent()) return undefined
    busy.value = ''
    return answer
  }

  function stop() {
    runs.cancel()
    cooldown.clearCooldowns()
    busy.value = ''
  }
  onUnmounted(stop)

  return { ...cooldown, busy, isFree, run, stop }
}
