/*
 * Builds the app with readable names, waits until the phone has kept it, removes part of the
 * cache, and finally opens each page of the route table with the service stopped. The pages are
 * opened through the app's own openPage, found among its loaded modules.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { buildInto } from '../scripts/build.mjs'
import { home } from '../scripts/home.mjs'
import { startApp, type RunningApp } from './app.ts'
import { filesNotKept } from './keptFiles.ts'

let appFolder: string
let app: RunningApp
beforeEach(async () => {
  appFolder = await mkdtemp(join(tmpdir(), 'voxiny-build-'))
})
afterEach(async () => {
  await app.stop()
  await rm(appFolder, { recursive: true })
})

test('every page opens offline, also after some of the kept files were lost', async () => {
  // Functions keep their names, so that the test finds the one that opens pages.
  await buildInto(appFolder, 'readable', { build: { minify: false } })
  app = await startApp({ appFolder, startsAgain: true })
  const page = await app.openPage()
  await expect.poll(() => filesNotKept(page)).toEqual([])

  await page.evaluate(async () => {
    // The cache carries the id given to buildInto, so the two names must change together.
    const cache = await caches.open('voxiny-build-readable')
    for (const file of (await cache.keys()).slice(0, 20)) await cache.delete(file)
  })
  await page.reload()
  // Only a repaired cache ends this wait, and the service must run until then.
  await expect.poll(() => filesNotKept(page)).toEqual([])

  await app.stopService()
  await page.reload()
  await page.locator('.home').waitFor()
  const table = await readFile(join(home, 'src/config/routes.ts'), 'utf8')
  // Each quoted path gets a leading slash: 'pages/index/index' becomes "/pages/index/index".
  const paths = [...table.matchAll(/'(pages\/.+?)'/g)].map(([, path]) => `/${path}`)
  // If the pattern found nothing, the last check would pass with an empty list.
  expect(paths).toContain('/pages/index/index')
  expect(await pagesNotOpened(page, paths)).toEqual([])
})

function pagesNotOpened(page: Page, paths: string[]): Promise<string[]> {
  // Importing a preloaded address again gives the module that already runs, so openPage works on
  // the app's real stack. Pages open one after another, and those answered with false are
  // returned.
  return page.evaluate(`(async () => {
    const scripts = [...document.querySelectorAll('link[rel=modulepreload]')]
    const modules = await Promise.all(scripts.map(({ href }) => import(href)))
    const openPage = modules.flatMap(Object.values).find(({ name }) => name === 'openPage')
    const refused = []
    for (const path of ${JSON.stringify(paths)}) if (!(await openPage(path))) refused.push(path)
    return refused
  })()`)
}
