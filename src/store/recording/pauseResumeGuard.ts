import { clearTrackedTimeout, setTrackedTimeout } from './trackedTimers'

// The recorder takes a moment for each pause or resume: the next one waits for it.

let isGuardHeld = false
let guardTimer = 0

export const isPauseResumeBusy = () => isGuardHeld

export function holdPauseResumeGuard() {
  isGuardHeld = true
}

/** The guard stays until somebody releases it. */
function clearPauseResumeTimer() {
  clearTrackedTimeout(guardTimer)
  guardTimer = 0
}

export function releasePauseResumeGuard() {
  clearPauseResumeTimer()
  isGuardHeld = false
}

export function releasePauseResumeGuardAfter(delay: number) {
  clearPauseResumeTimer()
  guardTimer = setTrackedTimeout(releasePauseResumeGuard, delay)
}
