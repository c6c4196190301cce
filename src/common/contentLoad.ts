import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { latestRun } from './latestRun'
import type { ApiResponse } from './request'
import { watchWrites } from './runningWrites'

export type LoadError = '' | 'login' | 'forbidden' | 'offline' | 'failed'

/** What the service was asked for, as far as it is there. */
export interface LoadedContent<Value> {
  /** Stays when a later load fails. */
  value: Value
  loading: boolean
  /** A load has ended since it was last emptied. */
  ready: boolean
  /** Why the last load failed. */
  error: LoadError
}

export const freshContent = <Value>(value: Value): LoadedContent<Value> => ({
  value,
  loading: false,
  ready: false,
  error: '',
})

interface Source<Value> {
  /** Answers for another one are dropped. */
  identity: () => unknown
  /** Why there is no use in asking now. */
  obstacle?: () => LoadError
  fetch: () => Promise<ApiResponse>
  /** Null for an answer that can't be read. */
  read: (data: unknown) => Value | null
  /** As writes to it are named: "lexicon" for "lexicon:12". */
  content?: string
}

/**
 * Loads what a screen shows. A write on the way to the same content is not undone on screen: what was
 * read meanwhile counts only where there is nothing yet, and is read once more after the write.
 */
export function createContentLoad<Value>(
  state: LoadedContent<Value>,
  { identity, obstacle, fetch, read, content }: Source<Value>,
) {
  const loads = latestRun(identity)
  const empty = state.value

  /** Whether the content is there. */
  async function load(): Promise<boolean> {
    const isCurrent = loads.start()
    // What failed must not look empty while it is asked for again.
    if (state.error && state.value === empty) state.ready = false
    Object.assign(state, { loading: true, error: '' })
    const writes = watchWrites(content ?? '')
    const error = obstacle?.() || (isConnected() ? '' : 'offline')
    const answer = error ? null : await fetch()
    if (!isCurrent()) return false
    const value = answer?.code === 200 ? read(answer.data) : null
    const isOvertaken = writes.overlapped()
    if (!isOvertaken || !state.ready || state.error) {
      settle(value, error || (value === null ? loadErrorOf(answer?.code ?? -1) : ''))
    }
    if (!isOvertaken) return !state.error
    await writes.ended()
    return isCurrent() && load()
  }

  function settle(value: Value | null, error: LoadError) {
    Object.assign(state, { loading: false, ready: true, error })
    if (value !== null) state.value = value
    else if (error === 'login' || error === 'forbidden') state.value = empty
  }

  /** What is still on its way changes nothing any more. */
  function cancel() {
    loads.cancel()
    state.loading = false
  }

  function clear() {
    cancel()
    Object.assign(state, freshContent(empty))
  }

  return { load, cancel, clear }
}

export function loadErrorOf(code: number): LoadError {
  if (code === 401) return 'login'
  if (code === 403) return 'forbidden'
  return isConnected() ? 'failed' : 'offline'
}
