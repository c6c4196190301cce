/*
 * Runs the app with the behaviour of safariOnIphones and checks importing files, copying a link
 * and opening a connected app. One app serves both tests: beforeAll signs in, picks a team space
 * and closes its page, and each test then opens a new page that finds the login and the space in
 * place. The button helper looks up the shared page when it is called, so it follows the page that
 * was opened last.
 */
import type { Page } from 'playwright'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { safariOnIphones } from './browsers/safariOnIphones.ts'
import { signInByEmail } from './signIn.ts'

// In a team, most taps first ask the service whether they are allowed.

let app: RunningApp
let page: Page
const button = (name: string) => page.getByRole('button', { name, exact: true })

beforeAll(async () => {
  const permissions = ['clipboard-write', 'notifications']
  app = await startApp({ behaviour: safariOnIphones, startsAgain: true, permissions })
  page = await app.openPage()
  await button('Login').click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByRole('button', { name: /Product Design/ }).click()
  // The entry with the space's name shows that the switch has gone through. A page closed sooner
  // could leave the tests in the wrong space.
  await button('Product Design Switch space').waitFor()
  await page.close()
})
afterAll(() => app.stop())

beforeEach(async () => {
  page = await app.openPage()
  // Registered per test, so the page is closed after a failure, too.
  onTestFinished(() => page.close())
})

test('files are chosen, of a film only its sound, and play before they have left the phone', async () => {
  // The handler never answers, so these uploads hang, and the sound that plays below can't depend
  // on their end.
  await page.route('**/api/tos/**', () => {})
  await button('Add content').click()
  await page.getByRole('menuitem', { name: 'Import file' }).click()
  // The wait starts before the tap; an event that fires during the tap would be missed otherwise.
  const choosing = page.waitForEvent('filechooser')
  await button('From device').click()
  const chooser = await choosing
  await chooser.setFiles(['en.mp3', 'film.mp4'].map((name) => `service/speech/sounds/${name}`))
  // The film went in as film.mp4 and is listed as film.m4a.
  const record = page.locator('.home .record-file-card').filter({ has: button('film.m4a') })
  await record.getByLabel('Play').click()
  // Matches 00:01 to 00:09 but not 00:00, so the test polls until the text has such a time.
  await expect.poll(() => record.textContent()).toMatch(/00:0[1-9] /)
})

test('a link is copied and a connected app opened by another tap', async () => {
  await button('Planning the summer market').click()
  await button('Share').click()
  await button('Copy Link').click()
  // Safari lets a page write to the clipboard only close to a tap. The first tap may have been
  // spent on asking the service, so a second one does the copying.
  await page.getByText('Copy', { exact: true }).click()
  await button('Copied!').waitFor()
  await page.keyboard.press('Escape')

  await button('Send to apps').click()
  await button('Google Docs').click()
  await button('Connect Google').click()
  const opened = page.waitForEvent('popup')
  await button('Open in Browser').click()
  expect((await opened).url()).toContain('google')
})
