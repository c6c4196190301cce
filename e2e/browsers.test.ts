import type { Page } from 'playwright'
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { chromeOnAndroid } from './browsers/chromeOnAndroid.ts'
import { firefox } from './browsers/firefox.ts'
import { safariOnIphones } from './browsers/safariOnIphones.ts'
import { signInByEmail } from './signIn.ts'

const browsers = { chromeOnAndroid, safariOnIphones, firefox }

/** In px; what the soft keyboard leaves of the page. */
const roomAboveKeyboard = 500

describe.each(Object.entries(browsers))('%s', (_, behaviour) => {
  let app: RunningApp
  let page: Page
  const button = (name: string) => page.getByRole('button', { name, exact: true })

  beforeAll(async () => {
    app = await startOwnSpace(behaviour)
  })
  afterAll(() => app.stop())

  beforeEach(async () => {
    page = await app.openPage()
    onTestFinished(() => page.close())
  })

  test('a meeting is recorded, also while the phone is locked, and plays afterwards', async () => {
    await button('Record').click()
    const clock = page.locator('.record-footer .elapsed')
    const seconds = async () => Number((await clock.textContent())?.slice(-2))
    await expect.poll(seconds).toBeGreaterThan(1)
    await lockPhone(page, true)
    const lockedAt = await seconds()
    await expect.poll(seconds).toBeGreaterThan(lockedAt)
    await lockPhone(page, false)
    await expect.poll(seconds).toBeGreaterThan(lockedAt + 1)

    await button('Done').click()
    // While the overview is being written, it asks first.
    await page.locator('button:not(.waiting)', { hasText: 'Complete recording' }).click()
    // It tells only once how to keep recordings safe.
    const advice = page.getByRole('dialog', { name: 'Keep your recordings safe' })
    await page.addLocatorHandler(advice, () => button('OK').click())
    await page.getByText('Waiting').waitFor()
    await page.getByText('Waiting').waitFor({ state: 'detached' })
    await page.locator('.home .record-file-card').first().getByLabel('Play').click()
    await expect.poll(() => button('Pause').isVisible()).toBe(true)
  })

  test('a document and the sound of a recording leave the app', async () => {
    const nameOfSaved = async (action: string) => {
      const saved = page.waitForEvent('download')
      await button(action).click()
      // It asks for another tap when the file took long.
      button('Continue')
        .click()
        .catch(() => {})
      return (await saved).suggestedFilename()
    }
    // A new recording can get the same name.
    await button('Planning the summer market').last().click()
    const head = page.locator('.detail header').first()
    await head.getByRole('button', { name: 'Share' }).click()
    expect(await nameOfSaved('Download Audio')).toBe('Planning the summer market.mp3')
    await page.keyboard.press('Escape')
    await head.getByRole('button', { name: 'More' }).click()
    await page.getByRole('menuitem', { name: 'Export transcript / summary' }).click()
    expect(await nameOfSaved('Export file')).toMatch(/^Planning the summer market.*\.docx$/)
  })

  test('a file of the phone is imported', async () => {
    await button('Add content').click()
    await page.getByRole('menuitem', { name: 'Import file' }).click()
    const choosing = page.waitForEvent('filechooser')
    await button('From device').click()
    const chooser = await choosing
    await chooser.setFiles({ name: 'a.mp3', mimeType: 'audio/mpeg', buffer: Buffer.from('sound') })
    await expect.poll(() => button('a.mp3').isVisible()).toBe(true)
  })

  test('the keyboard leaves room for a dialog', async () => {
    const record = page.locator('.record-file-card').filter({ has: button('memo-07.mp3') })
    await record.getByRole('button', { name: 'More', exact: true }).click()
    await page.getByRole('menuitem', { name: 'Rename' }).click()
    await page.getByRole('textbox', { name: 'Rename' }).fill('Interview')
    await page.evaluate((room) => {
      Object.defineProperty(visualViewport, 'height', { value: room })
      visualViewport?.dispatchEvent(new Event('resize'))
    }, roomAboveKeyboard)
    const bottom = async () => {
      const box = await button('Confirm').boundingBox()
      return box ? box.y + box.height : Infinity
    }
    await expect.poll(bottom).toBeLessThan(roomAboveKeyboard)
  })
})

test('a recording survives a tab that is closed by mistake, and a phone that mutes it says so', async () => {
  const app = await startOwnSpace(chromeOnAndroid)
  onTestFinished(() => app.stop())
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Record', exact: true }).click()
  await page
    .locator('.record-footer')
    .getByText(/^00:0[1-9]/)
    .waitFor()
  const question = page.waitForEvent('dialog')
  await page.close({ runBeforeUnload: true })
  await (await question).dismiss()

  await lockPhone(page, true)
  await page.getByText('Microphone muted').waitFor()
  await lockPhone(page, false)
  await page.getByText('The recording paused while Voxiny was in the background').waitFor()
  await expect.poll(() => page.getByText('Microphone muted').count()).toBe(0)
})

test('the back button of Firefox leaves a recording its app', async () => {
  const app = await startOwnSpace(firefox)
  onTestFinished(() => app.stop())
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Record', exact: true }).click()
  const clock = page.locator('.record-footer').getByText(/^00:0[1-9]/)
  await clock.waitFor()
  await page.keyboard.press('Alt+ArrowLeft')
  await clock.waitFor({ state: 'detached' })
  await page.keyboard.press('Alt+ArrowLeft')
  await expect.poll(() => page.getByText('Recording in progress').count()).toBe(1)
})

/** Somebody with a few recordings is signed in. */
async function startOwnSpace(behaviour: () => void) {
  const permissions = ['microphone', 'notifications']
  const app = await startApp({ behaviour, startsAgain: true, permissions })
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login', exact: true }).click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByText('Lena Lin', { exact: true }).last().click()
  await page.getByRole('button', { name: 'Start recording' }).waitFor()
  await page.close()
  return app
}

/** No test can do that; the app only hears of it. */
async function lockPhone(page: Page, isLocked: boolean) {
  await page.evaluate((hidden) => {
    const values = { hidden, visibilityState: hidden ? 'hidden' : 'visible' }
    for (const [name, value] of Object.entries(values)) {
      Object.defineProperty(document, name, { value, configurable: true })
    }
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  }, isLocked)
}
