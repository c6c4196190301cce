import { sleep } from '@/platform/sleep'

// A recording that ends waits for the network, within limits. Nobody who wants to record again waits
// for that: the upload queue does the rest.

let stopWaiting = () => {}
let nextIsWanted = new Promise<void>(() => {})

/** For a recording that ends. */
export function beginToWait() {
  nextIsWanted = new Promise((resolve) => (stopWaiting = resolve))
}

/** Somebody wants to record again. */
export function hurryEnd() {
  stopWaiting()
}

/** Resolves after so many ms, or as soon as somebody wants to record again. */
export function waitAtEnd(duration: number): Promise<void> {
  return Promise.race([sleep(duration), nextIsWanted])
}
