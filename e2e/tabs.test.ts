/*
 * Checks that one tab at a time runs the app, and what the others may do meanwhile. Tabs of one
 * phone share their locks and database, so several tests hold a lock by hand in place of a running
 * app or a recording. Another site that opens the app gets no hold on its window.
 */
import { afterEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { isShown, shown } from './shown.ts'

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
  // The first tab has given way and now asks in its turn.
  await first.getByText('Use Voxiny here?').waitFor()
  expect(await isShown(first)).toBe(false)

  // Once the tab in use is closed, the waiting one goes on by itself, without a tap.
  await second.close()
  await shown(first)
})

test('a tab that waits speaks the language of the app, and leaves the database to it', async () => {
  app = await startApp({ startsAgain: true })
  const newerApp = await app.openPage('/build.json')
  // Opens the database at a higher version. The answer is "blocked" if another connection keeps
  // the old version open, or else "raised"; the first event decides, as a promise settles only
  // once.
  const raiseDatabaseTo = (version: number) =>
    newerApp.evaluate(
      (to) =>
        new Promise((resolve) => {
          const request = indexedDB.open('voxiny', to)
          request.addEventListener('blocked', () => resolve('blocked'))
          request.addEventListener('success', () => resolve('raised'))
          request.addEventListener('upgradeneeded', () => {
            const { result: database, transaction } = request
            // Lets go of this connection when a higher version is asked for. Without it, the
            // connection from version 7 would itself block the step to 8.
            database.addEventListener('versionchange', () => database.close())
            // A new database has no stores yet, and they can be created only during an upgrade. At
            // the second call the store is there already.
            if (!database.objectStoreNames.length) database.createObjectStore('storage')
            transaction?.objectStore('storage').put('ja-JP', 'uVueI18nLocale')
          })
        }),
      version,
    )
  // Holds the app's lock for good, as a running app would, so that the page opened below has to
  // wait.
  await newerApp.evaluate(() => {
    void navigator.locks.request('voxiny-app', () => new Promise(() => {}))
  })
  expect(await raiseDatabaseTo(7)).toBe('raised')

  const waiting = await app.openPage()
  await waiting.getByText('ここで Voxiny を使いますか？').waitFor()
  // The waiting tab has read the language from the database by now, but must not keep it open.
  expect(await raiseDatabaseTo(8)).toBe('raised')
})

test('while a tab records, another one neither takes over nor opens a link', async () => {
  app = await startApp({ startsAgain: true })
  const first = await app.openPage()
  await shown(first)
  const second = await app.openPage(linkAddress)
  await second.getByText('Open in Voxiny?').waitFor()

  await first.evaluate(() => {
    // The lock lasts as long as this promise, that is until the first click in the page.
    const recording = new Promise<void>((resolve) => addEventListener('click', () => resolve()))
    void navigator.locks.request('voxiny-recording', () => recording)
  })
  // The question that was already open changes when the recording begins, and its buttons go.
  await second.getByText('The link can’t be opened now.').waitFor()
  expect(await second.getByRole('button').count()).toBe(0)

  // Ends the recording: the click bubbles up to the window and settles the promise.
  await first.evaluate(() => document.body.click())
  await second.getByText('Use Voxiny here?').waitFor()
})

test('another site that opened the app can neither close it nor lead it away', async () => {
  app = await startApp({ startsAgain: true })
  // The host name differs, so this page counts as another site although the same server answers.
  const site = await app.openPage(`${app.address.replace('localhost', '127.0.0.1')}/build.json`)
  const opening = app.phone.waitForEvent('page')
  // Keeps the handle of the opened window, through which a site could otherwise close it or change
  // its address.
  await site.evaluate((address) => Object.assign(window, { app: open(address) }), app.address)
  const page = await opening
  await shown(page)
  // The browser shows the site a closed window in place of the app.
  expect(await site.evaluate('app.closed')).toBe(true)
  // The window is open all the same; only the site's handle says otherwise.
  expect(page.isClosed()).toBe(false)
})
