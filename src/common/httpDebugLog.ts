/**
 * The log of requests that developer accounts see in the app. It is off: no entry is made.
 */

export interface HttpLogResult {
  statusCode?: number
  data?: unknown
  error?: unknown
}

/** The id of the new entry; null while the log is off. */
export function beginHttpLogEntry(_url: string, _method: string, _data?: unknown): number | null {
  return null
}

export function finishHttpLogEntry(_id: number | null, _result: HttpLogResult) {}
