// Timers that one clean-up clears together. 0 is no timer.

const timeouts = new Set<number>()
const intervals = new Set<number>()

export function setTrackedTimeout(run: () => void, delay: number): number {
  const id = setTimeout(() => {
    // Forgotten before run, so clearing a timer that has fired does nothing, even from within run
    // itself.
    timeouts.delete(id)
    run()
  }, delay)
  timeouts.add(id)
  return id
}

export function clearTrackedTimeout(id: number) {
  // delete gives false for 0 and for ids already fired or cleared, so these are passed over.
  if (timeouts.delete(id)) clearTimeout(id)
}

export function setTrackedInterval(run: () => void, period: number): number {
  const id = setInterval(run, period)
  intervals.add(id)
  return id
}

export function clearTrackedInterval(id: number) {
  if (intervals.delete(id)) clearInterval(id)
}

export function clearTrackedTimers() {
  for (const id of timeouts) clearTrackedTimeout(id)
  for (const id of intervals) clearTrackedInterval(id)
}
