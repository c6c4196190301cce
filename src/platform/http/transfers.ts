/**
 * A browser opens six connections to one host. Transfers and event streams keep theirs for long, so
 * a transfer waits while four of them are open: API calls always find a free one.
 */
const limit = 4
let open = 0
const waiting = new Set<() => void>()

export interface TransferLimits {
  /** In ms, from the start of the connection. */
  timeout: number
  signal?: AbortSignal
}

/** Runs the transfer when its turn comes. Its signal ends it when it is aborted or takes too long. */
export async function runTransfer<T>(
  { timeout, signal }: TransferLimits,
  transfer: (ending: AbortSignal) => Promise<T>,
): Promise<T> {
  signal?.throwIfAborted()
  if (open < limit) open++
  else await turn(signal)
  const over = new AbortController()
  try {
    const endings = [over.signal, AbortSignal.timeout(timeout)]
    return await transfer(AbortSignal.any(signal ? [signal, ...endings] : endings))
  } finally {
    // Nothing of it stays connected, whatever went wrong.
    over.abort()
    leave()
  }
}

/** Event streams start at once: somebody waits for their first word. */
export async function runStream(stream: () => Promise<void>): Promise<void> {
  open++
  try {
    await stream()
  } finally {
    leave()
  }
}

function turn(signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const start = () => {
      signal?.removeEventListener('abort', giveUp)
      resolve()
    }
    const giveUp = () => {
      waiting.delete(start)
      reject(signal?.reason)
    }
    waiting.add(start)
    signal?.addEventListener('abort', giveUp)
  })
}

/** The place goes to the next in line, unless streams hold more than there are. */
function leave() {
  open--
  const [next] = waiting
  if (!next || open >= limit) return
  open++
  waiting.delete(next)
  next()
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
