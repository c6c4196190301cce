/*
 * Follows the changes of one member to the phone of another: a new title, a new speaker's name and
 * a removal. Lena makes them, and David's page has to take them over after `leaveAndReturn` has
 * played a visit to another app. From the moment the new title shows, `watchFor` looks at each
 * frame of David's page for the old one, up to the end of the test.
 */
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { signInByEmail } from './signIn.ts'

let app: RunningApp
beforeEach(async () => {
  app = await startApp({ startsAgain: true })
})
afterEach(() => app.stop())

/**
 * Both the recording that is opened and the text that must not come back.
 */
const before = 'Planning the summer market'

test('what one member changes of a recording, the others see, and never again what it was', async () => {
  // The other phone has a browser context of its own, so the two sign-ins do not mix.
  const [lena, david] = [await app.openPage(), await app.openOtherPhone()]
  await enterTeam(lena, 'lena@example.com')
  await enterTeam(david, 'david@example.com')
  const speaker = (page: Page, name: string) =>
    page
      .locator('.detail-transliteration')
      .getByRole('button', { name: `${name} Edit` })
      .first()
  // Both have the transcript open before anything changes, so David's page starts out with the old
  // names.
  for (const page of [lena, david]) {
    await card(page, before).click()
    await page.getByRole('tab', { name: 'Transcript' }).click()
    await speaker(page, 'Lena').waitFor()
  }

  await lena.getByRole('button', { name: before }).click()
  await lena.getByRole('textbox').fill('Market plans')
  await lena.getByRole('button', { name: 'Confirm' }).click()
  await lena.getByRole('heading', { name: 'Market plans' }).waitFor()
  await speaker(lena, 'Lena').click()
  await lena.getByRole('textbox', { name: 'Name' }).fill('Dora')
  await lena.getByRole('button', { name: 'Save', exact: true }).click()
  await speaker(lena, 'Dora').waitFor()

  await leaveAndReturn(david)
  await david.getByRole('heading', { name: 'Market plans' }).waitFor()
  await speaker(david, 'Dora').waitFor()
  // It can not start earlier: until the new title has arrived, the old one is rightly on the page.
  const returns = watchFor(david, before)
  await david.getByRole('button', { name: 'Back', exact: true }).click()
  await card(david, 'Market plans').waitFor()

  // Whoever opens what somebody has just deleted finds it gone afterwards, too.
  await lena.getByRole('button', { name: 'More', exact: true }).first().click()
  await lena.getByRole('menuitem', { name: 'Move to recycle bin' }).click()
  await lena.getByRole('button', { name: 'Move to recycle bin' }).click()
  await card(lena, 'Market plans').waitFor({ state: 'detached' })
  await card(david, 'Market plans').click()
  await david.getByRole('button', { name: 'Confirm' }).click()
  await card(david, 'Market plans').waitFor({ state: 'detached' })
  // Asked last, so that it covers the way back to the list and the removal as well.
  expect(await returns()).toBe(false)
})

async function enterTeam(page: Page, email: string) {
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, email)
  await page.getByRole('button', { name: /Product Design/ }).click()
  await card(page, before).waitFor()
}

const card = (page: Page, title: string) =>
  page.locator('.home .record-file-card', { hasText: title })

/** To another app and back. */
async function leaveAndReturn(page: Page) {
  // The property stays configurable, or the second round could not define it again. Only
  // `visibilityState` changes here, not `document.hidden`, and the event does not bubble.
  for (const state of ['hidden', 'visible']) {
    await page.evaluate((value) => {
      Object.defineProperty(document, 'visibilityState', { configurable: true, value })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  }
}

/** Gives a function that tells whether the text has been seen since, and if only in one frame. */
function watchFor(page: Page, text: string) {
  // Looks once per frame and keeps the first hit, so a flash of the old text counts even if it is
  // gone when asked. `JSON.stringify` makes the text a literal of the script. The flag lives in
  // the page: loading it anew would lose it.
  const found = page.evaluate(`globalThis.hasReturned = false
  void (function look() {
    hasReturned ||= document.body.innerText.includes(${JSON.stringify(text)})
    requestAnimationFrame(look)
  })()`)
  return async () => {
    // Makes sure that the script has started, and brings up its error if it failed.
    await found
    return page.evaluate<boolean>('hasReturned')
  }
}
