import { cp, mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { buildInto, builtApp } from '../scripts/build.mjs'
import { home } from '../scripts/home.mjs'
import { startApp, type RunningApp } from './app.ts'

let appFolder: string
let app: RunningApp
beforeEach(async () => {
  appFolder = await mkdtemp(join(tmpdir(), 'voxiny-build-'))
})
afterEach(async () => {
  await app.stop()
  await rm(appFolder, { recursive: true })
})

test('a build lasts until the next start, offline or beside a newer one', async () => {
  await cp(builtApp, appFolder, { recursive: true })
  app = await startApp({ appFolder, startsAgain: true })
  const page = await app.openPage()
  await expect.poll(() => filesNotKept(page)).toEqual([])
  const files = await filesOfBuild(page)

  const names = {
    chunkFileNames: 'assets/newer-[hash].js',
    entryFileNames: 'assets/newer-[hash].js',
  }
  await buildInto(appFolder, 'newer', { build: { rolldownOptions: { output: names } } })
  await rm(join(appFolder, files.at(-1) ?? ''))
  expect(await filesNotAnswered(page, files)).toEqual([])

  await app.stopService()
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await filesNotAnswered(page, files)).toEqual([])

  const firstScript = () => page.locator('script').first().getAttribute('src')
  await app.restartService()
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await firstScript()).toContain('newer')

  // The server lacks the last file of the newer one, so that one does not start offline. A network
  // that swallows every request is no better than none.
  await page.waitForEvent('console', {
    predicate: (message) => message.text().includes('not complete yet'),
    timeout: 100_000,
  })
  await app.phone.route('**', () => {})
  await page.reload()
  await page.locator('.home').waitFor()
  expect(await firstScript()).not.toContain('newer')
  expect(await filesNotAnswered(page, files)).toEqual([])
})

test('every page opens offline, also after some of the kept files were lost', async () => {
  // Functions keep their names, so that the test finds the one that opens pages.
  await buildInto(appFolder, 'readable', { build: { minify: false } })
  app = await startApp({ appFolder, startsAgain: true })
  const page = await app.openPage()
  await expect.poll(() => filesNotKept(page)).toEqual([])

  await page.evaluate(async () => {
    const cache = await caches.open('voxiny-build-readable')
    for (const file of (await cache.keys()).slice(0, 20)) await cache.delete(file)
  })
  await page.reload()
  await expect.poll(() => filesNotKept(page)).toEqual([])

  await app.stopService()
  await page.reload()
  await page.locator('.home').waitFor()
  const table = await readFile(join(home, 'src/config/routes.ts'), 'utf8')
  const paths = [...table.matchAll(/'(pages\/.+?)'/g)].map(([, path]) => `/${path}`)
  expect(paths).toContain('/pages/index/index')
  expect(await pagesNotOpened(page, paths)).toEqual([])
})

test('damaged caches do not keep the app from starting while the service runs', async () => {
  app = await startApp({ startsAgain: true })
  const page = await app.openPage()
  await expect.poll(() => filesNotKept(page)).toEqual([])
  await app.phone.serviceWorkers()[0]?.evaluate(`for (const name of ['match', 'keys', 'open']) {
    CacheStorage.prototype[name] = () => Promise.reject(new Error('damaged'))
  }`)
  await page.reload()
  await page.locator('.home').waitFor()
})

/** What this phone lacks for a start without the service. */
async function filesNotKept(page: Page) {
  const files = ['', ...(await filesOfBuild(page))]
  return page.evaluate(async (names) => {
    const kept = await Promise.all(names.map((name) => caches.match(`/${name}`)))
    return names.filter((_, index) => !kept[index])
  }, files)
}

function filesOfBuild(page: Page): Promise<string[]> {
  return page.evaluate(async () => (await (await fetch('/build.json')).json()).files)
}

function filesNotAnswered(page: Page, files: string[]) {
  return page.evaluate(async (names) => {
    const isAnswered = (name: string) =>
      fetch(`/${name}`).then(
        ({ ok }) => ok,
        () => false,
      )
    const answered = await Promise.all(names.map(isAnswered))
    return names.filter((_, index) => !answered[index])
  }, files)
}

function pagesNotOpened(page: Page, paths: string[]): Promise<string[]> {
  return page.evaluate(`(async () => {
    const scripts = [...document.querySelectorAll('link[rel=modulepreload]')]
    const modules = await Promise.all(scripts.map(({ href }) => import(href)))
    const openPage = modules.flatMap(Object.values).find(({ name }) => name === 'openPage')
    const refused = []
    for (const path of ${JSON.stringify(paths)}) if (!(await openPage(path))) refused.push(path)
    return refused
  })()`)
}
