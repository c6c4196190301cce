/*
 * Checks which build the app starts from when the server changes, stops, or no longer has a file.
 * The tests alter a build folder on disk, reload the page, and then look at the name of its first
 * script or ask for the files of the old build. The order matters: all files must be kept on the
 * phone before the server is disturbed, or a later failure would say nothing about the kept build.
 */
import { cp, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { buildInto, builtApp } from '../scripts/build.mjs'
import { startApp, type RunningApp } from './app.ts'
import { filesNotAnswered, filesNotKept, filesOfBuild } from './keptFiles.ts'

let appFolder: string
let app: RunningApp
beforeEach(async () => {
  appFolder = await mkdtemp(join(tmpdir(), 'voxiny-build-'))
})
// The service stops first, since it may still serve from the folder.
afterEach(async () => {
  await app.stop()
  await rm(appFolder, { recursive: true })
})

test('a build lasts until the next start, offline or beside a newer one', async () => {
  // A copy, because the test removes and renames files that other tests need in the build itself.
  await cp(builtApp, appFolder, { recursive: true })
  app = await startApp({ appFolder, startsAgain: true })
  const page = await app.openPage()
  await expect.poll(() => filesNotKept(page)).toEqual([])
  const files = await filesOfBuild(page)

  // The word "newer" in the names lets firstScript tell the two builds apart.
  const names = {
    chunkFileNames: 'assets/newer-[hash].js',
    entryFileNames: 'assets/newer-[hash].js',
  }
  await buildInto(appFolder, 'newer', { build: { rolldownOptions: { output: names } } })
  // The server can no longer give this file, so the next check passes only if the phone has it.
  await rm(join(appFolder, files.at(-1) ?? ''))
  expect(await filesNotAnswered(page, files)).toEqual([])

  await app.stopService()
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await filesNotAnswered(page, files)).toEqual([])

  const firstScript = () => page.locator('script').first().getAttribute('src')
  await app.restartService()
  // On a bad network, the start of the newer one can break off.
  const index = await readFile(join(appFolder, 'index.html'), 'utf8')
  // Takes the path up to the closing quote, such as "assets/newer-abc.js".
  const [script = ''] = /assets\/newer[^"]+/.exec(index) ?? []
  // Without its first script the newer build cannot start, and the page has to come up with the
  // old one.
  await rename(join(appFolder, script), join(appFolder, 'lost'))
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await firstScript()).not.toContain('newer')
  await rename(join(appFolder, 'lost'), join(appFolder, script))

  // The server lacks the last file of the newer one, so that one does not start offline. The app may
  // find out before its page stands, and tells only once a minute.
  const isFoundOut = page.waitForEvent('console', {
    predicate: (message) => message.text().includes('not complete yet'),
    timeout: 100_000,
  })
  // The wait for the message began before this reload, so a message during the start is not
  // missed.
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await firstScript()).toContain('newer')
  await isFoundOut

  // A network that swallows every request is no better than none.
  await app.phone.route('**', () => {})
  // Requests now hang without an error, so the app cannot wait for a failure before it turns to
  // its kept files.
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await firstScript()).not.toContain('newer')
  expect(await filesNotAnswered(page, files)).toEqual([])
})

test('an app that the server has replaced before all was kept restarts to open its pages', async () => {
  await cp(builtApp, appFolder, { recursive: true })
  app = await startApp({ appFolder, startsAgain: true })
  // The network is too slow to keep anything.
  await app.phone.route('**/build.json', (route) => route.abort())
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Me', exact: true }).click()
  const build = join(appFolder, 'build.json')
  const { files }: { files: string[] } = JSON.parse(await readFile(build, 'utf8'))
  const script = files.find((file) => /\/language-[\w-]+\.js$/.test(file)) ?? ''
  // The script of the language page is neither on the phone nor on the server now, so that page
  // cannot load.
  await rename(join(appFolder, script), join(appFolder, 'gone'))
  // The file list stays the same and only the id changes, which marks the build on the server as
  // another one.
  await writeFile(build, JSON.stringify({ id: 'newer', files }))
  await app.phone.unroute('**/build.json')

  await page.getByRole('button', { name: 'Language', exact: true }).click()
  const restart = page.getByRole('button', { name: 'Restart' })
  await restart.waitFor()
  // The file returns before the tap, so the restarted app can load the page.
  await rename(join(appFolder, 'gone'), join(appFolder, script))
  await restart.click()
  await page.getByRole('button', { name: 'Me', exact: true }).click()
  await page.getByRole('button', { name: 'Language', exact: true }).click()
  await expect.poll(() => page.getByText('日本語').isVisible()).toBe(true)
})

test('damaged caches do not keep the app from starting while the service runs', async () => {
  app = await startApp({ startsAgain: true })
  const page = await app.openPage()
  await expect.poll(() => filesNotKept(page)).toEqual([])
  // Only the worker's own cache methods are broken, and each rejects where it would normally
  // answer, so the reload depends on the server.
  await app.phone.serviceWorkers()[0]?.evaluate(`for (const name of ['match', 'keys', 'open']) {
    CacheStorage.prototype[name] = () => Promise.reject(new Error('damaged'))
  }`)
  await page.reload()
  await page.locator('.home').waitFor()
})
