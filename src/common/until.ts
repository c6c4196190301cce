import { effectScope, watch } from 'vue'

/** Resolves as soon as the condition holds, also when the page that waits has closed by then. */
export function until(condition: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    const scope = effectScope(true)
    const check = (holds: boolean) => {
      if (!holds) return
      scope.stop()
      resolve()
    }
    scope.run(() => watch(condition, check, { immediate: true, flush: 'sync' }))
  })
}
