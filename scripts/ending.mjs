import { readFileSync } from 'node:fs'

/**
 * Calls back once when this process has to end: at a signal, or when npm is gone, which need not
 * pass its own signal on.
 *
 * @param {() => void} end
 */
export function onEnding(end) {
  const starters = findStarters()
  const watch = setInterval(() => findStarters() !== starters && endOnce(), 500).unref()
  const endOnce = () => {
    clearInterval(watch)
    end()
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, endOnce)
}

/** npm, or the shell between, which can outlive npm: on Linux, the shell's own parent counts too. */
function findStarters() {
  if (!process.env.npm_lifecycle_event) return ''
  try {
    const shell = readFileSync(`/proc/${process.ppid}/stat`, 'utf8')
    const [, npm = ''] = /\(sh\) \w (\d+)/.exec(shell) ?? []
    return `${process.ppid} ${npm}`
  } catch {
    return `${process.ppid}`
  }
}
