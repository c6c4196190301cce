import type { Page } from 'playwright'
import { vi } from 'vitest'
import type { RunningApp } from './app.ts'

/** The latest code that the service has sent, after so many lines. */
export function codeFor(app: RunningApp, recipient: string, after = 0): Promise<string> {
  const find = () => {
    const line = app
      .printed()
      .slice(after)
      .findLast((text) => text.includes(`Code for ${recipient}: `))
    if (!line) throw new Error(`no code was sent to ${recipient}`)
    return line.slice(-6)
  }
  return vi.waitFor(find, { timeout: 50_000 })
}

/** Signs in with the login popup, which is open. */
export async function signInByEmail(app: RunningApp, page: Page, email: string) {
  await page.getByRole('button', { name: 'Login with Email' }).click()
  await page.getByPlaceholder('Enter email').fill(email)
  // The code of an earlier login doesn't count again.
  const printed = app.printed().length
  await page.getByRole('button', { name: 'Get code' }).click()
  await page
    .getByRole('textbox', { name: 'Enter the 6-digit code' })
    .fill(await codeFor(app, email, printed))
}
