import { inTurnFor } from './connections'

interface TransferLimits {
  /** In ms without a byte more, from the start of the connection: a slow transfer may take its time. */
  timeout: number
  signal?: AbortSignal
  /** In bytes, as far as it is known before. */
  size?: number
}

/** Such a file takes a phone no more than some seconds. */
const smallFile = 5 * 1024 * 1024

/**
 * Runs the transfer when its turn comes. `ending` ends it when it is aborted or hangs; it calls
 * `moved` for all that went out or came in.
 */
export function runTransfer<T>(
  { timeout, signal, size = 0 }: TransferLimits,
  transfer: (ending: AbortSignal, moved: () => void) => Promise<T>,
): Promise<T> {
  return inTurnFor(size > smallFile ? 'recording' : 'transfer', signal, async () => {
    const over = new AbortController()
    let patience = 0
    const moved = () => {
      clearTimeout(patience)
      patience = setTimeout(() => over.abort(new DOMException('', 'TimeoutError')), timeout)
    }
    moved()
    const ending = AbortSignal.any([over.signal, ...(signal ? [signal] : [])])
    try {
      return await transfer(ending, moved)
    } catch (reason) {
      // Whoever reads a body hears only that it was broken off, not why.
      throw ending.aborted ? ending.reason : reason
    } finally {
      clearTimeout(patience)
      // Nothing of it stays connected, whatever went wrong.
      over.abort()
    }
  })
}

export interface TransferProgress {
  /** Whole, from 0 to 100; 0 while the length is unknown. */
  percent: number
  bytes: number
  totalBytes: number
}

export function progressOf(bytes: number, totalBytes: number): TransferProgress {
  const percent = totalBytes ? Math.min(100, Math.floor((bytes * 100) / totalBytes)) : 0
  return { percent, bytes, totalBytes }
}
