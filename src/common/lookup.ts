import { isUnclear } from './failureText'
import type { ApiResponse } from './request'

/** Nothing was written, and nobody has said why. */
const notWritten: ApiResponse = { code: 400, message: '', data: null }

/**
 * For `find` of a write whose answer was lost: asks for what is there now. `read` gives what was written
 * as the service has it by now, or nothing when it isn't there.
 */
export function lookUp(ask: () => Promise<ApiResponse>, read: (data: unknown) => unknown) {
  return async (): Promise<ApiResponse | null> => {
    const answer = await ask()
    if (answer.code !== 200) return null
    const data = read(answer.data)
    return data ? { ...answer, data } : notWritten
  }
}

/** For a write that begins with a look at what is there: without one, nothing was sent. */
export function notSent(look: ApiResponse): ApiResponse {
  return isUnclear(look) ? notWritten : look
}
