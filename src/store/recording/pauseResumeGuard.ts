import { ref } from 'vue'
import { clearTrackedTimeout, setTrackedTimeout } from './trackedTimers'

// The recorder takes a moment for each pause or resume: the next one waits for it.

const isGuardHeld = ref(false)
let guardTimer = 0

export const isPauseResumeBusy = () => isGuardHeld.value

export function holdPauseResumeGuard() {
  isGuardHeld.value = true
}

/** The guard stays until somebody releases it. */
function clearPauseResumeTimer() {
  clearTrackedTimeout(guardTimer)
  guardTimer = 0
}

export function releasePauseResumeGuard() {
  clearPauseResumeTimer()
  isGuardHeld.value = false
}

export function releasePauseResumeGuardAfter(delay: number) {
  clearPauseResumeTimer()
  guardTimer = setTrackedTimeout(releasePauseResumeGuard, delay)
}
