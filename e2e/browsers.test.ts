/*
 * Takes the main road of the app in one Chromium that plays other browsers by turns: recording,
 * playing, saving files, going back and typing above a keyboard. All tests share one service and
 * one account, which `beforeAll` signs in; `openPhone` hands its stored state to a new browser
 * context for each test. `record` starts a recording and `finishAndPlay` ends it, and a test puts
 * what it is about between the two. Recordings stay in the shared account, so a test can meet
 * those of earlier ones.
 */
import type { BrowserContextOptions, Page } from 'playwright'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { chromeOnAndroid } from './browsers/chromeOnAndroid.ts'
import { firefox } from './browsers/firefox.ts'
import { safariOnIphones } from './browsers/safariOnIphones.ts'
import { signInByEmail } from './signIn.ts'

// The main road, with what other browsers do otherwise. Steps that are the same in all are taken once.

const browsers = { chromeOnAndroid, safariOnIphones, firefox }
type Browser = keyof typeof browsers

/** In px; what the soft keyboard leaves of the page. */
const roomAboveKeyboard = 500

let app: RunningApp
/**
 * Set once by `beforeAll`, then only read: each phone starts from a copy of it in its own context.
 */
let storageState: BrowserContextOptions['storageState']

/** Somebody with a few recordings is signed in. */
beforeAll(async () => {
  // This list replaces the default of `startApp`, so notifications are named again.
  // `openOtherPhone` reuses it for every later phone.
  const permissions = ['microphone', 'notifications']
  app = await startApp({ startsAgain: true, permissions })
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login', exact: true }).click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByText('Lena Lin', { exact: true }).last().click()
  await page.getByRole('button', { name: 'Start recording' }).waitFor()
  await page.close()
  // Playwright leaves IndexedDB out unless asked.
  storageState = await app.phone.storageState({ indexedDB: true })
})
afterAll(() => app.stop())

async function openPhone(browser: Browser) {
  // The behaviour is added to the context before its page exists, so it is in place when the app's
  // own scripts run.
  const page = await app.openOtherPhone('/', { behaviour: browsers[browser], storageState })
  // Closes the phone also when the test fails. The shared app goes on until `afterAll`.
  onTestFinished(() => page.context().close())
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  return { page, button }
}

type Phone = Awaited<ReturnType<typeof openPhone>>

/** Its clock runs. */
async function record({ page, button }: Phone) {
  await button('Record').click()
  const clock = page.locator('.record-footer .elapsed')
  // Takes the last two characters: 00:07 gives 7. It holds within the first minute only, as 01:02
  // would give 2. A clock without text gives NaN, which passes no comparison, so polls go on.
  const seconds = async () => Number((await clock.textContent())?.slice(-2))
  await expect.poll(seconds).toBeGreaterThan(1)
  return seconds
}

async function finishAndPlay({ page, button }: Phone) {
  await button('Done').click()
  // While the overview is being written, it asks first.
  await page.locator('button:not(.waiting)', { hasText: 'Complete recording' }).click()
  // It tells only once how to keep recordings safe.
  const advice = page.getByRole('dialog', { name: 'Keep your recordings safe' })
  // Playwright calls this only if the dialog is in the way of a later action, so it does no harm
  // where the advice was given before.
  await page.addLocatorHandler(advice, () => button('OK').click())
  // It has to be seen first: waiting only for its end would succeed before it had even appeared.
  await page.getByText('Waiting').waitFor()
  await page.getByText('Waiting').waitFor({ state: 'detached' })
  await page.locator('.home .record-file-card').first().getByLabel('Play').click()
  await expect.poll(() => button('Pause').isVisible()).toBe(true)
}

test.for(['safariOnIphones', 'firefox'] as const)(
  '%s: a meeting is recorded, also while the phone is locked, and plays afterwards',
  async (browser) => {
    const phone = await openPhone(browser)
    const { page } = phone
    const seconds = await record(phone)
    await lockPhone(page, true)
    const lockedAt = await seconds()
    // Locked at 3, the clock has to reach 4 while the page is hidden and 5 after the return, so it
    // must run in both states.
    await expect.poll(seconds).toBeGreaterThan(lockedAt)
    await lockPhone(page, false)
    await expect.poll(seconds).toBeGreaterThan(lockedAt + 1)
    await finishAndPlay(phone)
  },
)

test('chromeOnAndroid: a recording survives a tab that is closed by mistake, and a phone that mutes it says so', async () => {
  const phone = await openPhone('chromeOnAndroid')
  const { page } = phone
  const seconds = await record(phone)
  // Listening starts before the page is closed, and it keeps Playwright from dismissing the
  // question by itself.
  const question = page.waitForEvent('dialog')
  await page.close({ runBeforeUnload: true })
  await (await question).dismiss()

  await lockPhone(page, true)
  await page.getByText('Microphone muted').waitFor()
  const lockedAt = await seconds()
  await lockPhone(page, false)
  await page.getByText('The recording paused while Voxiny was in the background').waitFor()
  await expect.poll(seconds).toBeGreaterThan(lockedAt)
  // `count` does not wait. It is asked once the clock runs again, when the notice has to be gone.
  expect(await page.getByText('Microphone muted').count()).toBe(0)
  await finishAndPlay(phone)
})

test('firefox: the back button leaves a recording its app', async () => {
  const phone = await openPhone('firefox')
  const { page } = phone
  await record(phone)
  // `firefox` takes this key for its back button: it goes to the nearest earlier entry at which
  // the page was touched, or out of the app if there is none.
  await page.keyboard.press('Alt+ArrowLeft')
  await page.locator('.record-footer').waitFor({ state: 'detached' })
  await page.keyboard.press('Alt+ArrowLeft')
  // Had the second step back left the app, this text would be nowhere.
  await expect.poll(() => page.getByText('Recording in progress').count()).toBe(1)
})

test.for(['chromeOnAndroid', 'safariOnIphones'] as const)(
  '%s: a document and the sound of a recording leave the app',
  async (browser) => {
    const { page, button } = await openPhone(browser)
    // The download is awaited from before the tap, so a quick one is not missed. The tap on
    // `Continue` is neither awaited nor allowed to fail the test, since that button may not come.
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
    // `share`, as `chromeOnAndroid` plays it, refuses a .docx, whose ending is not in its list.
    // There the file has to be saved in another way.
    expect(await nameOfSaved('Export file')).toMatch(/^Planning the summer market.*\.docx$/)
  },
)

test('safariOnIphones: the keyboard leaves room for a dialog', async () => {
  const { page, button } = await openPhone('safariOnIphones')
  const card = page.locator('.home .record-file-card').first()
  await card.getByRole('button', { name: 'More', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await page.getByRole('textbox', { name: 'Rename' }).fill('Interview')
  // No keyboard opens here. An own property hides the real height of the viewport, and the event
  // makes listeners read it.
  await page.evaluate((room) => {
    Object.defineProperty(visualViewport, 'height', { value: room })
    visualViewport?.dispatchEvent(new Event('resize'))
  }, roomAboveKeyboard)
  const bottom = async () => {
    const box = await button('Confirm').boundingBox()
    // Without a box the bottom counts as infinitely low, so the poll goes on. A button at 440 that
    // is 44 high ends at 484 and passes.
    return box ? box.y + box.height : Infinity
  }
  await expect.poll(bottom).toBeLessThan(roomAboveKeyboard)
})

/** No test can do that; the app only hears of it. */
async function lockPhone(page: Page, isLocked: boolean) {
  // Both properties are set before the event, because listeners read them when it comes. They stay
  // configurable, or unlocking could not define them again.
  await page.evaluate((hidden) => {
    const values = { hidden, visibilityState: hidden ? 'hidden' : 'visible' }
    for (const [name, value] of Object.entries(values)) {
      Object.defineProperty(document, name, { value, configurable: true })
    }
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  }, isLocked)
}
