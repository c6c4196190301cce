/** Keeps the screen on until the answer is called: phones stop the pages of a dark screen. */
export function stayAwake(): () => void {
  const ended = new AbortController()
  const { signal } = ended
  const ask = async () => {
    if (document.hidden) return
    // Refused when the battery is low.
    const lock = await navigator.wakeLock?.request('screen').catch(() => undefined)
    if (signal.aborted) void lock?.release()
    else signal.addEventListener('abort', () => void lock?.release())
  }
  // The browser takes it away whenever the page is hidden.
  document.addEventListener('visibilitychange', ask, { signal })
  void ask()
  return () => ended.abort()
}
