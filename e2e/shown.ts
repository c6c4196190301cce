import type { Page } from 'playwright'

/** The app itself, not a question before it. */
export async function shown(page: Page) {
  await page.locator('#app > *').first().waitFor()
}

export function isShown(page: Page) {
  return page.locator('#app > *').first().isVisible()
}
