/*
 * Drives the assistant of the built app in a phone-sized Chromium: a question by voice, a question
 * asked during a recording, and a web page as an answer. The hooks start a service and a browser
 * before each test and stop them after it, so nothing that one test stores reaches the next. Every
 * test signs in through the page first, then goes by the roles and texts that a user meets.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { signInByEmail } from './signIn.ts'
import { storedText } from './storedText.ts'

let app: RunningApp
beforeEach(async () => {
  // `startApp` spreads these options over its own, so this list replaces the default one: the
  // microphone is granted, notifications are not.
  app = await startApp({ startsAgain: true, permissions: ['microphone'] })
})
afterEach(() => app.stop())

test('a spoken question can be given up while it is written down', async () => {
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, 'leon@example.com')
  // Without `exact`, a name would also match buttons that merely contain it.
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  // The service is at it for ever.
  await page.route('**/api/voice-input/transcribe', () => {})
  await button('AI Assistant').click()
  await button('Voice input').click()

  const { x = 0, y = 0 } = (await button('Hold to talk').boundingBox()) ?? {}
  // Playwright's own tap lifts the finger at once. Holding the button takes the browser's
  // protocol, where press and release are separate events.
  const fingers = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: x + 60, y: y + 20 })
  await page.getByText('Release to send, slide up to cancel').waitFor()
  // No points are passed: the protocol wants an empty list when the last finger is lifted.
  await touch('touchEnd')
  await page.getByText('Uploading…').waitFor()
  await button('Cancel').click()
  await page.getByText('Uploading…').waitFor({ state: 'detached' })
  // It can be spoken anew at once.
  await touch('touchStart', { x: x + 60, y: y + 20 })
  await page.getByText('Release to send, slide up to cancel').waitFor()
  await touch('touchEnd')
  // `isVisible` answers at once without waiting, hence the poll.
  await expect.poll(() => page.getByText('Uploading…').isVisible()).toBe(true)
})

test('what was asked while recording leads to its place in the record afterwards', async () => {
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, 'lena@example.com')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const tab = (name: string) => page.getByRole('tab', { name, exact: true })

  await page.getByText('Lena Lin', { exact: true }).last().click()
  await button('Start recording').click()
  await tab('Ask AI').click()
  const question = button('What was said so far?')
  // The words of somebody who speaks come every few seconds.
  await page.waitForTimeout(12_000)
  await question.click()
  // A locator is looked up anew at each use, so this one also finds the citation in the AI Chat
  // tab later on.
  const citation = page
    .locator('.answer')
    .getByText(/^00:\d\d$/)
    .last()
  const time = await citation.innerText()
  await button('Stop').waitFor({ state: 'detached' })
  await tab('Transcript').click()
  // Playwright would scroll back to where the button was on its way in.
  await page.waitForTimeout(500)
  await button('Done').click()
  // While the overview is being written, it asks first.
  await page.locator('button:not(.waiting)', { hasText: 'Complete recording' }).click()

  await page.getByText('Keep your recordings safe').waitFor()
  await button('OK').click()
  // It leaves the phone once the service has it.
  await expect.poll(() => storedText(page, 'local_list')).toBe('[]')
  await page.getByText('Waiting').waitFor({ state: 'detached' })
  await page.locator('.home .record-file-card').first().click()
  await tab('AI Chat').click()
  await citation.click()
  await button('View original').click()
  await expect.poll(() => tab('Transcript').getAttribute('aria-selected')).toBe('true')
  // The citation has minutes and seconds, the transcript hours too: 00:07 is looked for as
  // 00:00:07.
  await page.getByText(`00:${time}`, { exact: true }).first().waitFor()
})

test('a web page that the assistant made shows', async () => {
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, 'leon@example.com')
  await page.getByRole('button', { name: 'AI Assistant' }).click()
  await page.getByRole('textbox').fill('Web page file')
  await page.getByRole('button', { name: 'Send' }).click()
  await page.getByText('Processed in').waitFor()
  await page.getByRole('button', { name: '.html' }).click()
  // The page stands two frames deep: the frame of the preview holds another one.
  const frame = page.locator('.html-chart-preview iframe').contentFrame().locator('iframe')
  const title = frame.contentFrame().getByRole('heading').first()
  // A heading can be in the document and still take no room, so its height is what tells that it
  // shows.
  await expect.poll(() => title.evaluate((heading) => heading.clientHeight)).toBeGreaterThan(0)
})
