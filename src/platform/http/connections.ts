/**
 * A browser opens six connections to one host, and API calls must always find a free one. Transfers
 * and event streams keep theirs for long, so each waits while this many of both are open. Transfers
 * leave a place for a stream: somebody waits for its first word. Recordings, which take minutes, leave
 * one more for small files.
 */
const limits = { recording: 3, transfer: 4, stream: 5 }

let open = 0
const waiting = new Set<{ limit: number; start: () => void }>()

/** Runs the exchange when its turn comes. Rejects when the signal ends the wait. */
export async function inTurnFor<T>(
  kind: keyof typeof limits,
  signal: AbortSignal | undefined,
  exchange: () => Promise<T>,
): Promise<T> {
  await turn(limits[kind], signal)
  try {
    return await exchange()
  } finally {
    open--
    startNext()
  }
}

function turn(limit: number, signal?: AbortSignal): Promise<void> {
  return new Promise((start, reject) => {
    signal?.throwIfAborted()
    const place = { limit, start }
    waiting.add(place)
    signal?.addEventListener('abort', () => {
      waiting.delete(place)
      reject(signal.reason)
    })
    startNext()
  })
}

/** The place that was given back, or was free, goes to the first in line that may take it. */
function startNext() {
  const next = [...waiting].find(({ limit }) => open < limit)
  if (!next) return
  open++
  waiting.delete(next)
  next.start()
}
