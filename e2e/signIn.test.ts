/*
 * Takes a new user through the login by e-mail, with a wrong code before the right one, and then
 * checks that a second page of the same phone is still signed in. The app starts without
 * startsAgain, so passFirstStart has to come before the login.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { passFirstStart } from './firstStart.ts'
import { codeFor } from './signIn.ts'

let app: RunningApp
beforeEach(async () => {
  app = await startApp()
})
afterEach(() => app.stop())

test('a new user signs in with a code by e-mail, and is still signed in the next time', async () => {
  const page = await app.openPage()
  await passFirstStart(page)
  await page.getByRole('button', { name: 'Login' }).click()
  await page.getByRole('button', { name: 'Login with Email' }).click()
  await page.getByPlaceholder('Enter email').fill(' Ada@Example.com')
  await page.getByRole('button', { name: 'Get code' }).click()
  await page.getByText('Code sent to ada@example.com').waitFor()

  const code = await codeFor(app, 'ada@example.com')
  // Differs from the real code in any case: should that be 000000, 111111 is taken.
  const wrongCode = code === '000000' ? '111111' : '000000'
  const field = page.getByRole('textbox', { name: 'Enter the 6-digit code' })
  await field.fill(wrongCode)
  await page.getByText('Wrong code').waitFor()
  // The field empties itself after a wrong code. The right one, filled in sooner, could be wiped
  // along with it.
  await expect.poll(() => field.inputValue()).toBe('')
  await field.fill(code)
  // The questionnaire for new users takes the place of the home page.
  await page.locator('.home').waitFor({ state: 'detached' })

  await page.close()
  const later = await app.openPage()
  await later.getByRole('button', { name: 'ada’s space Switch space' }).waitFor()
})
