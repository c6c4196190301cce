/**
 * Calls back once when this process has to end: at a signal, or when npm is gone, which need not
 * pass its own signal on.
 *
 * @param {() => void} end
 */
export function onEnding(end) {
  const parent = process.ppid
  const watch = setInterval(() => process.ppid !== parent && endOnce(), 500).unref()
  const endOnce = () => {
    clearInterval(watch)
    end()
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, endOnce)
}
