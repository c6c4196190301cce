/** Counts taps on something that gives no sign of it. */
export function hiddenTaps(
  wanted: number,
  unlock: () => void,
  {
    longestPause = Infinity,
  }: { /** In ms; a tap after it is the first again. */ longestPause?: number } = {},
) {
  let count = 0
  let lastTap = 0
  const reset = () => {
    count = 0
    lastTap = 0
  }
  return {
    reset,
    tap() {
      const now = Date.now()
      count = now - lastTap > longestPause ? 1 : count + 1
      lastTap = now
      if (count < wanted) return
      reset()
      unlock()
    },
  }
}
