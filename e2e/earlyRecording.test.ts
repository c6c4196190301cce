/*
 * Holds back single answers of the service to see what the app can do before they come. A test
 * lets the phone learn something first where it needs to, puts a hold on one address, starts the
 * app and acts, and only then releases the answer. What is seen before the release comes from the
 * phone itself, and what is awaited after it depends on the service. The hold must be in place
 * before the page loads, or the request would slip through.
 */
import type { BrowserContext } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { codeFor, signInByEmail } from './signIn.ts'
import { storedText } from './storedText.ts'

// Some people speak before the app knows all that it asks the service at its start.

const shortcut = `/#launch=${encodeURIComponent('vxapp://widget/record')}`

/** A slow service: these requests reach it only when the result is called. */
async function holdBack(phone: BrowserContext, url: RegExp) {
  // The function given to the promise runs at once, so the real release is in place before it is
  // returned. All requests to the address wait for the same promise, and those that come after the
  // release pass straight on. A later hold on the same address is asked first, so it works in
  // spite of the earlier one.
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  await phone.route(url, (route) => released.then(() => route.continue()))
  return release
}

/**
 * Leaves the phone signed in and in the team, which later pages of the same phone start from.
 */
async function enterTeam(app: RunningApp) {
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByRole('button', { name: /Product Design/ }).click()
  await page.getByRole('button', { name: 'Product Design Switch space' }).waitFor()
  return page
}

test('who records before their team is entered finds the recording there', async () => {
  const app = await startApp({ startsAgain: true })
  onTestFinished(app.stop)
  const first = await enterTeam(app)
  await first.close()

  let answer = await holdBack(app.phone, /\/api\/teams\?/)
  const page = await app.openPage(shortcut)
  await page.getByRole('button', { name: 'Open' }).click()
  await page.getByRole('textbox', { name: 'Enter title' }).fill('Harbour tour')
  await page.locator('.record-content article').waitFor()
  await page.getByRole('button', { name: 'Done' }).click()
  // With its small file, it would be ready to go out.
  await expect.poll(() => storedText(page, 'local_list')).toContain('.m4a')
  await page.locator('.uni-overview footer button:not(.waiting)').click()
  await page.locator('.home').getByText('Harbour tour').waitFor()
  // The card was there without the teams, so the recording hasn't depended on them so far.
  answer()
  // An empty list means that the phone has handed the recording over. The card found below then no
  // longer comes from this list.
  await expect.poll(() => storedText(page, 'local_list')).toBe('[]')
  await page.getByRole('button', { name: 'Product Design Switch space' }).waitFor()
  await page.getByText('Harbour tour').waitFor()

  // A tap is not lost either.
  answer = await holdBack(app.phone, /\/api\/teams\?/)
  await page.goto('/')
  await page.locator('.workspace-tabbar .record').click()
  await page.getByText('Checking your team access').waitFor()
  // The wait begins before the release so that the request can't be missed. Awaiting it here would
  // block for good, as the request comes only after the answer.
  const session = page.waitForRequest(/\/recording-sessions$/)
  answer()
  expect((await session).url()).toContain('/team/')
})

test('a card of the last start stays where it is when the list comes, and opens before', async () => {
  const app = await startApp({ startsAgain: true })
  onTestFinished(app.stop)
  const page = await enterTeam(app)
  const card = page.locator('.record-file-card', { hasText: 'Planning the summer market' })
  const menu = card.getByRole('button', { name: 'More', exact: true })
  await menu.waitFor()

  let answer = await holdBack(app.phone, /\/api\/teams\?/)
  await page.reload()
  await card.waitFor()
  const place = await card.boundingBox()
  // The menu tells the two states apart: a card without it was drawn before the list came.
  // Counting doesn't wait, so the card has to be there first.
  expect(await menu.count()).toBe(0)
  answer()
  await menu.waitFor()
  // The box must be equal in position and size, so even a shift by one pixel fails.
  expect(await card.boundingBox()).toEqual(place)

  answer = await holdBack(app.phone, /\/api\/teams\?/)
  await page.reload()
  await card.click()
  await page.locator('main.detail').getByText('Planning the summer market').waitFor()
  // The title was shown without the teams, while the content is looked for only after the release.
  answer()
  await page.getByText('Date and stalls').waitFor()
})

test('who first starts in Japanese is understood in Japanese, however slow the service is', async () => {
  const app = await startApp({ locale: 'ja-JP' })
  onTestFinished(app.stop)
  const answer = await holdBack(app.phone, /\/api\/audio\/languages/)
  const page = await app.openPage()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('同意する')
  await press('はじめる')
  await press('ログイン')
  await press('メールアドレスでログイン')
  await page.getByPlaceholder('メールアドレスを入力').fill('yui@example.com')
  await press('コードを送信')
  await page
    .getByRole('textbox')
    .last()
    .fill(await codeFor(app, 'yui@example.com'))
  // The questionnaire for new users takes its place.
  await page.locator('.home').waitFor({ state: 'detached' })

  const record = async () => {
    await page.goto('/')
    await page.locator('.workspace-tabbar .record').click()
  }
  await record()
  await page.locator('.record-content article').waitFor()
  const language = page.getByRole('button', { name: '日本語' })
  // The count is taken at once, which says something only because the recording is already on the
  // page.
  expect(await language.count()).toBe(0)
  answer()
  await language.waitFor()
  await page.locator('.record-content article', { hasText: /\p{Script=Hiragana}/u }).waitFor()

  // From now on the phone knows the languages.
  await holdBack(app.phone, /\/api\/audio\/languages/)
  // This hold is never released, so the button can come only from what the phone has kept.
  await record()
  await expect.poll(() => language.isVisible()).toBe(true)
})
