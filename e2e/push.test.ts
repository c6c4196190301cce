/*
 * Sends pushes with the project's own script and follows them to the notification and the
 * recording it opens. The script runs as a separate process and finds the app by its data folder;
 * the notifications are read from the service worker's registration. A tap is played by an event
 * inside the worker, which ends when the worker's handler has done its work.
 */
import { execFile } from 'node:child_process'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { home } from '../scripts/home.mjs'
import { startApp, type RunningApp } from './app.ts'

let app: RunningApp
beforeEach(async () => {
  app = await startApp({ startsAgain: true })
})
afterEach(() => app.stop())

test('a push shows a notification, also after a restart of the service; a tap opens the recording', async () => {
  expect(await push()).toBe('The app is not open.')
  const page = await app.openPage()
  await page.evaluate(() => navigator.serviceWorker.ready)
  // The app may need a moment before it can be reached, so the script runs again until it reports
  // success.
  await expect.poll(() => push('completed', 'aud_1')).toBe('Sent.')
  await expect.poll(() => shownBy(page)).toEqual(['Your recording is ready'])

  await tapNotification()
  await page.locator('main.detail').waitFor()
  expect(await shownBy(page)).toEqual([])

  await app.stopService()
  expect(await push()).toMatch('The service does not run.')
  await app.restartService()
  // The page was not reloaded, so the app must become reachable again by itself.
  await expect.poll(() => push()).toBe('Sent.')
})

test('a tap on a notification that has outlived the app starts it again', async () => {
  const page = await app.openPage()
  await page.evaluate(() => navigator.serviceWorker.ready)
  await expect.poll(() => push('shared', 'shr_1')).toBe('Sent.')
  await expect.poll(() => shownBy(page)).toHaveLength(1)
  // This address has the same origin but is not the app: the worker and its notification live on,
  // while no window shows the app.
  await page.goto('/build.json')

  // Only a finger may make the browser open a window.
  await app.phone.serviceWorkers()[0]?.evaluate(`clients.openWindow = async () => {
    for (;;) {
      const open = await clients.matchAll({ type: 'window' })
      const app = open.find(({ url }) => new URL(url).pathname === '/')
      if (app) return app
    }
  }`)
  // Both have to run together: the replaced openWindow waits until a window at "/" exists, and
  // openPage is what brings it.
  const [opened] = await Promise.all([app.openPage(), tapNotification()])
  await opened.locator('main.detail').waitFor()
  expect(await shownBy(opened)).toEqual([])
})

/** What `npm run push` says. */
function push(...words: string[]): Promise<string> {
  // Leads the script to the app of this test and not to another one on the machine.
  const options = ['--data', app.dataFolder]
  return new Promise((resolve) => {
    const script = join(home, 'scripts/push.mjs')
    // The exit code is ignored and both outputs are joined, so a refusal comes back as text to
    // compare and does not reject.
    execFile(process.execPath, [script, ...words, ...options], (_, said, problem) =>
      resolve((said + problem).trim()),
    )
  })
}

function shownBy(page: Page) {
  return page.evaluate(async () => {
    const worker = await navigator.serviceWorker.ready
    return (await worker.getNotifications()).map(({ title }) => title)
  })
}

/** As the browser tells the service worker, for no test can reach what the system draws. */
async function tapNotification() {
  const worker = app.phone.serviceWorkers()[0]
  // The event is made by hand, so its waitUntil is replaced to pass the handler's promise on to
  // the test. A failure in that work is swallowed; the tests judge by the page and the
  // notifications that are left.
  await worker?.evaluate(`(async () => {
    const [notification] = await registration.getNotifications()
    const event = new NotificationEvent('notificationclick', { notification })
    return new Promise((resolve) => {
      event.waitUntil = (work) => resolve(work.catch(() => {}))
      dispatchEvent(event)
    })
  })()`)
}
