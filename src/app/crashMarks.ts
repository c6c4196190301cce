import { privacyAuthorized } from '@/common/start/privacyGate'
import { logFor } from '@/platform/log'
import { writeStorage } from '@/platform/storage'

const { error: logError } = logFor('App', '[App]')

/** Errors of closing windows, which leave the recorder untouched. */
const harmlessErrors = ['BadTokenException', 'Unable to add window', 'NullPointerException']

/** The next start looks at these marks to save a recording that the error may have cut off. */
export function noteAppError(error: unknown) {
  logError('应用错误:', error)
  if (!privacyAuthorized.value) return
  const text = textOf(error)
  if (harmlessErrors.some((harmless) => text.includes(harmless))) return
  writeStorage('app:last_crash_ts', Date.now())
  writeStorage('app:recording_abnormal_exit', 'crash')
}

function textOf(error: unknown): string {
  try {
    return `${JSON.stringify(error)} ${String(error)}`
  } catch {
    return String(error)
  }
}
