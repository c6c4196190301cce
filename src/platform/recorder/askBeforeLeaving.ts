import { isInstalled } from '../installed'

/** The browser asks before it closes or reloads the page, until the answer is called. */
export function askBeforeLeaving(): () => void {
  const ended = new AbortController()
  // An installed app would ask whenever another app shares something with it, which ends nothing.
  if (!isInstalled()) {
    addEventListener('beforeunload', (event) => event.preventDefault(), { signal: ended.signal })
  }
  return () => ended.abort()
}
