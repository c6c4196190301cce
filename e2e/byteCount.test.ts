/*
 * Checks that the storage the browser counts for the app stays below a gigabyte, after a recording
 * and after a miscount that is brought about on purpose. Each test has a profile folder on the
 * disk, because stored files and their count have to outlive `restartPhone`, which closes the
 * browser and opens it again on the same folder.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { passFirstStart } from './firstStart.ts'
import { signInByEmail } from './signIn.ts'

/** In bytes. What Chromium miscounts comes out as four times as much. */
const gigabyte = 2 ** 30

let profileFolder: string
let app: RunningApp
beforeEach(async () => {
  profileFolder = await mkdtemp(join(tmpdir(), 'voxiny-profile-'))
  app = await startApp({ profileFolder })
})
afterEach(async () => {
  // The browser has to be closed before its profile folder is removed.
  await app.stop()
  await rm(profileFolder, { recursive: true, force: true })
})

test('a recording takes no gigabytes of the storage', async () => {
  const newcomer = await app.openPage()
  await passFirstStart(newcomer)
  await newcomer.getByRole('button', { name: 'Login' }).first().click()
  await signInByEmail(app, newcomer, 'ada@example.com')
  // The questionnaire for new users takes its place.
  await newcomer.locator('.home').waitFor({ state: 'detached' })

  await app.restartPhone()
  const page = await app.openPage()
  await page.locator('.workspace-tabbar .record').click()
  await page.locator('.elapsed', { hasText: '00:03' }).waitFor()
  // It is uploaded as another sound file, which the phone makes.
  const uploaded = page.waitForResponse('**/api/upload-v2')
  await page.getByRole('button', { name: 'Done' }).click()
  expect((await uploaded).status()).toBe(200)

  await app.restartPhone()
  expect(await bytesInUse(await app.openPage())).toBeLessThan(gigabyte)
})

test('gigabytes that were miscounted are free again after two starts', async () => {
  // Storage belongs to the origin, so a miscount made from this plain file counts for the app too,
  // while the app itself does not run yet.
  await (await app.openPage('/build.json')).evaluate(haveMiscounted)
  await app.restartPhone()
  const page = await app.openPage()
  // Shows that the miscount outlived the restart; otherwise the last check would prove nothing.
  expect(await bytesInUse(page)).toBeGreaterThan(gigabyte)
  // The app has to have started before the phone is restarted again.
  await page.getByRole('button').first().waitFor()

  await app.restartPhone()
  expect(await bytesInUse(await app.openPage())).toBeLessThan(gigabyte)
})

function bytesInUse(page: Page): Promise<number> {
  // An estimate without a number gives NaN, which fails both comparisons instead of passing for
  // little.
  return page.evaluate(async () => (await navigator.storage.estimate()).usage ?? NaN)
}

/** Chromium takes the size of a removed file from a count that it was never added to. */
async function haveMiscounted() {
  // Browsers offer `createSyncAccessHandle` only in workers. The worker's code is text, since this
  // function is sent to the page and can use nothing from outside itself.
  const thread = `onmessage = async () => {
    const root = await navigator.storage.getDirectory()
    const file = await root.getFileHandle('sound', { create: true })
    const sound = await file.createSyncAccessHandle()
    sound.write(new Uint8Array(50_000))
    sound.close()
    await root.removeEntry('sound')
    postMessage('done')
  }`
  const worker = new Worker(URL.createObjectURL(new Blob([thread])))
  // Listens before the worker is told to start, so its answer can not be missed.
  const done = new Promise((resolve) => worker.addEventListener('message', resolve))
  worker.postMessage('start')
  await done
}
