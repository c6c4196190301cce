import type { Page } from 'playwright'
import { afterEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'

let app: RunningApp
afterEach(() => app.stop())

const linkAddress = `/#launch=${encodeURIComponent('vxapp://team-join/secret')}`

test('the app runs in one tab, and another one asks before it takes over', async () => {
  app = await startApp({ startsAgain: true })
  const first = await app.openPage()
  await shown(first)

  const second = await app.openPage()
  await second.getByText('Use Voxiny here?').waitFor()
  expect(await isShown(second)).toBe(false)
  await second.getByRole('button', { name: 'Use here' }).click()
  await shown(second)
  await first.getByText('Use Voxiny here?').waitFor()
  expect(await isShown(first)).toBe(false)

  await second.close()
  await shown(first)
})

test('a reload of the only tab asks nothing', async () => {
  app = await startApp({ startsAgain: true })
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
  expect(page.url()).toBe(`${app.address}/`)
  expect(await isShown(page)).toBe(false)

  await page.evaluate((hash) => location.assign(hash), linkAddress.slice(1))
  await expect.poll(() => page.url()).toBe(`${app.address}/`)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await shown(page)
})

test('a page that the browser has kept starts anew, and the one that was left shows no more', async () => {
  app = await startApp({ startsAgain: true })
  const page = await app.openPage()
  await shown(page)
  // A browser may not keep a page that still loads something.
  await expect.poll(() => page.evaluate(async () => !!(await caches.match('/')))).toBe(true)
  await page.evaluate(() => {
    addEventListener('pageshow', () => (localStorage.wasKept = true))
    document.addEventListener('visibilitychange', () => {
      localStorage.heard = [localStorage.heard, document.visibilityState].join(' ')
    })
  })
  await page.goto(`${app.address.replace('localhost', '127.0.0.1')}/build.json`)
  await page.goBack()
  await shown(page)
  const { wasKept, heard } = await page.evaluate(() => ({ ...localStorage }))
  expect(wasKept).toBe('true')
  expect(heard).not.toContain('visible')
})

test('a tab that waits speaks the language of the app, and leaves the database to it', async () => {
  app = await startApp({ startsAgain: true })
  const newerApp = await app.openPage('/build.json')
  const raiseDatabaseTo = (version: number) =>
    newerApp.evaluate(
      (to) =>
        new Promise((resolve) => {
          const request = indexedDB.open('voxiny', to)
          request.addEventListener('blocked', () => resolve('blocked'))
          request.addEventListener('success', () => resolve('raised'))
          request.addEventListener('upgradeneeded', () => {
            const { result: database, transaction } = request
            database.addEventListener('versionchange', () => database.close())
            if (!database.objectStoreNames.length) database.createObjectStore('storage')
            transaction?.objectStore('storage').put('ja-JP', 'uVueI18nLocale')
          })
        }),
      version,
    )
  await newerApp.evaluate(() => {
    void navigator.locks.request('voxiny-app', () => new Promise(() => {}))
  })
  expect(await raiseDatabaseTo(7)).toBe('raised')

  const waiting = await app.openPage()
  await waiting.getByText('ここで Voxiny を使いますか？').waitFor()
  expect(await raiseDatabaseTo(8)).toBe('raised')
})

test('while a tab records, another one neither takes over nor opens a link', async () => {
  app = await startApp({ startsAgain: true })
  const first = await app.openPage()
  await shown(first)
  const second = await app.openPage(linkAddress)
  await second.getByText('Open in Voxiny?').waitFor()

  await first.evaluate(() => {
    const recording = new Promise<void>((resolve) => addEventListener('click', () => resolve()))
    void navigator.locks.request('voxiny-recording', () => recording)
  })
  await second.getByText('The link can’t be opened now.').waitFor()
  expect(await second.getByRole('button').count()).toBe(0)

  await first.evaluate(() => document.body.click())
  await second.getByText('Use Voxiny here?').waitFor()
})

test('another site that opened the app can neither close it nor lead it away', async () => {
  app = await startApp({ startsAgain: true })
  const site = await app.openPage(`${app.address.replace('localhost', '127.0.0.1')}/build.json`)
  const opening = app.phone.waitForEvent('page')
  await site.evaluate((address) => Object.assign(window, { app: open(address) }), app.address)
  const page = await opening
  await shown(page)
  // The browser shows the site a closed window in place of the app.
  expect(await site.evaluate('app.closed')).toBe(true)
  expect(page.isClosed()).toBe(false)
})

test('a start that fails can be tried again', async () => {
  app = await startApp({ startsAgain: true })
  await app.phone.route('**/assets/main-*.js', (route) => route.abort())
  const page = await app.openPage()
  await page.getByText('Voxiny couldn’t start').waitFor()

  await app.phone.unrouteAll()
  await page.getByRole('button', { name: 'Try again' }).click()
  await shown(page)
  expect(await page.getByText('Voxiny couldn’t start').count()).toBe(0)
})

/** The app itself, not a question before it. */
async function shown(page: Page) {
  await page.locator('#app > *').first().waitFor()
}

function isShown(page: Page) {
  return page.locator('#app > *').first().isVisible()
}
