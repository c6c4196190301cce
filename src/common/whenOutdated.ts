import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * What can make something old that was read before: the user comes back to the app, a day begins,
 * somebody else signs in, another server or language is chosen, or the service answers again.
 */
export type Outdating = 'return' | 'midnight' | 'login' | 'region' | 'language' | 'service'

const readers = new Set<{ events: readonly Outdating[]; run: () => void }>()

/** Runs at each of the events, for as long as the component lives that asks for it. */
export function whenOutdated(events: readonly Outdating[], run: () => void) {
  const reader = { events, run }
  readers.add(reader)
  if (getCurrentScope()) onScopeDispose(() => readers.delete(reader))
}

/** For the app's own life. What happens at once makes everybody read once. */
export function outdate(...happened: readonly Outdating[]) {
  for (const { events, run } of readers) {
    if (events.some((event) => happened.includes(event))) run()
  }
}
