import type { Page } from 'playwright'

/** What the phone keeps under a key of its storage; "" for nothing. */
export function storedText(page: Page, key: string): Promise<string> {
  return page.evaluate(
    (name) =>
      new Promise<string>((resolve, reject) => {
        const opening = indexedDB.open('voxiny')
        opening.addEventListener('error', () => reject(opening.error))
        opening.addEventListener('success', () => {
          const { result: database } = opening
          const reading = database.transaction('storage').objectStore('storage').get(name)
          reading.addEventListener('success', () => resolve(String(reading.result ?? '')))
          // The browser waits for the reading to end.
          database.close()
        })
      }),
    key,
  )
}
