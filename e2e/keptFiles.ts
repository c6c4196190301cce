/*
 * Compares the files of a build with what the phone has; the checks run inside the page, so they
 * meet the same caches and service worker as the app.
 */
import type { Page } from 'playwright'

/** What this phone lacks for a start without the service. */
export async function filesNotKept(page: Page) {
  // The empty name becomes "/", the start page, which the list is not relied on to name.
  const files = ['', ...(await filesOfBuild(page))]
  return page.evaluate(async (names) => {
    const kept = await Promise.all(names.map((name) => caches.match(`/${name}`)))
    return names.filter((_, index) => !kept[index])
  }, files)
}

export function filesOfBuild(page: Page): Promise<string[]> {
  return page.evaluate(async () => (await (await fetch('/build.json')).json()).files)
}

export function filesNotAnswered(page: Page, files: string[]) {
  return page.evaluate(async (names) => {
    // A failed request counts as unanswered instead of rejecting the whole check.
    const isAnswered = (name: string) =>
      fetch(`/${name}`).then(
        ({ ok }) => ok,
        () => false,
      )
    const answered = await Promise.all(names.map(isAnswered))
    return names.filter((_, index) => !answered[index])
  }, files)
}
