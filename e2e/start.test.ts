/*
 * Checks what stands between opening the app and seeing it: the question before a link from
 * outside, a page restored by the browser, and a start that fails. Each test starts an app of its
 * own, which afterEach stops. The helpers shown and isShown tell the app itself from a question in
 * front of it.
 */
import { afterEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { isShown, shown } from './shown.ts'

let app: RunningApp
afterEach(() => app.stop())

/**
 * Comes to /#launch=vxapp%3A%2F%2Fteam-join%2Fsecret. What follows the # stays in the browser and
 * isn't sent to the server.
 */
const linkAddress = `/#launch=${encodeURIComponent('vxapp://team-join/secret')}`

test('a reload of the only tab asks nothing', async () => {
  app = await startApp({ startsAgain: true })
  // Runs in each new document before its own scripts, so even a question that flashes up briefly
  // is noticed. The console carries the word to the test, where it outlives the reloads.
  await app.phone.addInitScript(() => {
    new MutationObserver(() => {
      if (document.querySelector('.start-screen')) console.log('asked')
    }).observe(document, { childList: true, subtree: true })
  })
  const page = await app.openPage()
  const printed: string[] = []
  page.on('console', (message) => printed.push(message.text()))
  for (let times = 0; times < 5; times++) {
    await shown(page)
    await page.reload()
  }
  await shown(page)
  expect(printed).not.toContain('asked')
})

test('a link from outside leaves the address at once and waits for a yes', async () => {
  app = await startApp({ startsAgain: true })
  const page = await app.openPage(linkAddress)
  await page.getByText('Open in Voxiny?').waitFor()
  // The link is gone from the address while the question is still open, so a reload wouldn't bring
  // it back.
  expect(page.url()).toBe(`${app.address}/`)
  expect(await isShown(page)).toBe(false)

  // Without the leading slash only the part after the # changes: the link reaches a page that is
  // already open, with no new load.
  await page.evaluate((hash) => location.assign(hash), linkAddress.slice(1))
  await expect.poll(() => page.url()).toBe(`${app.address}/`)
  await page.getByRole('button', { name: 'Open' }).click()
  await shown(page)
})

test('who refuses a link from outside is back where it was, without the app', async () => {
  app = await startApp({ startsAgain: true })
  // Gives the history an entry before the app, to which Cancel has to return.
  const page = await app.openPage('/build.json')
  await page.goto(linkAddress)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(() => page.url()).toBe(`${app.address}/build.json`)
})

test('a page that the browser has kept starts anew, and the one that was left shows no more', async () => {
  app = await startApp({ startsAgain: true })
  const page = await app.openPage()
  await shown(page)
  // A browser may not keep a page that still loads something.
  await expect.poll(() => page.evaluate(async () => !!(await caches.match('/')))).toBe(true)
  await page.evaluate(() => {
    // A new document wouldn't have this listener, so the entry is written only if the browser
    // brings back the kept page.
    addEventListener('pageshow', () => (localStorage.wasKept = true))
    document.addEventListener('visibilitychange', () => {
      // Collects the states in a row, such as " hidden". The storage outlives the page, so the one
      // that starts anew can be asked for them.
      localStorage.heard = [localStorage.heard, document.visibilityState].join(' ')
    })
  })
  // The same server under another host name, which the browser takes for another site with a
  // storage of its own.
  await page.goto(`${app.address.replace('localhost', '127.0.0.1')}/build.json`)
  await page.goBack()
  await shown(page)
  const { wasKept, heard } = await page.evaluate(() => ({ ...localStorage }))
  expect(wasKept).toBe('true')
  // The kept page must give way to a new start before it comes into view.
  expect(heard).not.toContain('visible')
})

test('a start that fails can be tried again', async () => {
  app = await startApp({ startsAgain: true })
  await app.phone.route('**/assets/main-*.js', (route) => route.abort())
  const page = await app.openPage()
  await page.getByText('Voxiny couldn’t start').waitFor()

  // Lifts the block on the main script, so that the second try can load it.
  await app.phone.unrouteAll()
  await page.getByRole('button', { name: 'Try again' }).click()
  await shown(page)
  expect(await page.getByText('Voxiny couldn’t start').count()).toBe(0)
})
