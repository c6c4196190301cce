import type { Page } from 'playwright'

/** Goes to the home page as somebody does who opens the app for the first time. */
export async function passFirstStart(page: Page) {
  await page.getByRole('button', { name: 'Agree' }).click()
  await page.getByRole('button', { name: 'Get started' }).click()
  await page.locator('.home').last().waitFor()
}
