/*
 * Follows a phone from its very first start, through consent and welcome, to starts without a
 * network. The app is new for each test, so each begins with the question for consent. The later
 * tests depend on what the browser has cached: they wait for the start page to be kept, or stop
 * the network in the middle of the fetching, and then use the app offline. Routes and the offline
 * state belong to the whole phone and outlast a reload, so they are lifted before the network is
 * to come back.
 */
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { passFirstStart } from './firstStart.ts'

let app: RunningApp
beforeEach(async () => {
  app = await startApp()
})
afterEach(() => app.stop())

test('the first start asks for consent and welcomes, the second goes straight to the home page', async () => {
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Agree' }).waitFor()
  // Held sideways, a phone still shows every button.
  await page.setViewportSize({ width: 640, height: 320 })
  await page.reload()
  await passFirstStart(page)

  await page.reload()
  await page.locator('.home').waitFor()
  for (const tab of ['Folders', 'To-dos']) {
    await page
      .getByRole('tab', { name: tab })
      .or(page.getByRole('button', { name: tab }))
      .click()
    // The wheel scrolls what lies under the pointer, so the pointer is first put into the page,
    // which is 640 by 320 here.
    await page.mouse.move(320, 200)
    const login = page.getByRole('button', { name: 'Log in', exact: true })
    await login.filter({ visible: true }).last().waitFor()
    await page.mouse.wheel(0, 500)
    // Not `click`, which would scroll what no finger can.
    await expect.poll(() => buttonInReach(page, 'Log in')).toBe(true)
  }
  expect(await page.getByRole('button', { name: /Agree|Get started/ }).count()).toBe(0)
})

test('who is asked for consent can read the agreements first, in the same language', async () => {
  const page = await app.openPage()
  await page.getByRole('link', { name: 'Privacy Policy' }).click()
  const agreement = page.frameLocator('iframe')
  await agreement.getByRole('heading', { name: 'Privacy Policy' }).waitFor()
  await page.goBack()
  await page.getByRole('button', { name: 'Agree' }).waitFor()
  expect(await page.locator('html').getAttribute('lang')).toBe('en-US')
})

test('who refuses leaves the app, and is asked again the next time', async () => {
  // Another page comes first so that leaving the app has somewhere to go back to.
  const page = await app.openPage('/build.json')
  await page.goto('/')
  await page.getByRole('button', { name: 'Exit' }).click()
  await expect.poll(() => page.url()).toContain('build.json')
  await page.goto('/')
  await page.getByRole('button', { name: 'Agree' }).waitFor()
})

test('a start without a network goes on by itself once the network is back', async () => {
  // It stumbles while the app is still new to the phone.
  await app.phone.route('**/build.json', (route) => route.abort(), { times: 1 })
  const page = await app.openPage()
  await passFirstStart(page)
  // Without the start page in the cache, the reload below would have nothing to show.
  const isKept = () => page.evaluate(async () => Boolean(await caches.match('/')))
  await expect.poll(isKept).toBe(true)
  await app.stopService()
  await app.phone.setOffline(true)
  await page.reload()
  await page.locator('.home').waitFor()

  // The wait begins before the service is back. Nothing reloads or taps from here on, so the
  // request must come from the app itself.
  const answer = page.waitForResponse('**/api/public/info')
  await app.restartService()
  await app.phone.setOffline(false)
  expect((await answer).status()).toBe(200)
})

test('who loses the network soon after the first start, or an update, can record', async () => {
  // Set before the page opens so that the first files are counted too.
  const isGone = loseNetworkEarly()
  const page = await app.openPage()
  await passFirstStart(page)
  await isGone
  await recordOffline(page)
  await expect.poll(() => page.locator('.elapsed').innerText()).toMatch(/00:0[1-9]/)

  // The old route would go on holding files for the cache, so it is removed before the network
  // returns.
  await app.phone.unrouteAll()
  await app.phone.setOffline(false)
  // Like a build that this phone doesn't have. Whatever rests for long comes too late for this network.
  await page.evaluate(async () => {
    // With no cache left, the next start has to fetch the files again.
    for (const name of await caches.keys()) await caches.delete(name)
  })
  // A wait of 2000 ms or more never runs and gives 0 as its number, while shorter ones go to the
  // original function. The script takes effect with the next page load, so it is added before
  // that.
  await app.phone.addInitScript(`const wait = setTimeout
    globalThis.setTimeout = (run, time, ...more) => (time >= 2000 ? 0 : wait(run, time, ...more))`)
  const isGoneAgain = loseNetworkEarly()
  await page.goto('/')
  await isGoneAgain
  await recordOffline(page)
  await expect.poll(() => page.locator('.elapsed').innerText()).toMatch(/00:0[1-9]/)
})

/** It goes while the app still fetches what it needs offline. */
function loseNetworkEarly(): Promise<void> {
  // The first 40 files for the cache pass. The 41st finds 0, settles the promise and gets no
  // answer at all, like those after it. Other requests still go on until the caller sets the phone
  // offline.
  let filesLeft = 40
  return new Promise((resolve) => {
    void app.phone.route('**', (route) => {
      const isKept = 'for-cache' in route.request().headers()
      if (isKept && filesLeft-- <= 0) resolve()
      else void route.continue()
    })
  })
}

async function recordOffline(page: Page) {
  // The page has loaded by now, so what follows has to work with what it already has.
  await app.phone.setOffline(true)
  await page.getByRole('button', { name: 'Login' }).waitFor()
  await page.locator('.workspace-tabbar .record').click()
}

/** Whether a finger could press a button of this name. */
function buttonInReach(page: Page, name: string) {
  return page.evaluate((text) => {
    const isHit = (button: HTMLElement) => {
      const { x, y, width, height } = button.getBoundingClientRect()
      // The point is the middle of the button: at x 20 with a width of 100, it is 70. The topmost
      // element there may be the button or something inside it. Outside the window there is none,
      // and the result is false.
      return button.contains(document.elementFromPoint(x + width / 2, y + height / 2))
    }
    return [...document.querySelectorAll('button')].some(
      (button) => button.textContent.trim() === text && isHit(button),
    )
  }, name)
}
