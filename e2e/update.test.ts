/*
 * Plays a required update through a real page: a release and its notes are written to the app's
 * data folder, installed from the page, and the download is compared byte for byte. The page then
 * says that a browser can't install apps, and OK closes the offer. A higher release written
 * afterwards is offered after a reload.
 */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'

let app: RunningApp
afterEach(() => app.stop())

test('a forced update is offered, downloaded and saved, and then lets the user go on', async () => {
  app = await startApp({ startsAgain: true })
  const releases = join(app.dataFolder, 'releases')
  const contents = Buffer.alloc(20_000_000, 7)
  // An APK is a ZIP: it starts with "PK", and its closing record takes the last 22 bytes when it
  // has no comment.
  contents.write('PK')
  contents.write('PK\x05\x06', contents.length - 22)
  await writeFile(join(releases, 'voxiny-99.1.0-required.apk'), contents)
  await writeFile(join(releases, 'voxiny-99.1.0-required.txt'), 'Speakers have names')

  const page = await app.openPage()
  await page.getByText('Speakers have names').waitFor()
  await page.getByRole('button', { name: 'Upgrade (99.1.0)' }).click()
  // Waiting starts before the click, so that a quick download can't be missed.
  const saving = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Install update' }).click()
  const saved = await saving
  expect(saved.suggestedFilename()).toMatch(/^voxiny-update-99\.1\.0-\d+\.apk$/)
  expect(contents.equals(await readFile(await saved.path()))).toBe(true)

  await page.getByText('A browser can’t install apps.').waitFor()
  await page.getByRole('button', { name: 'OK' }).click()
  await page.getByText('Speakers have names').waitFor({ state: 'hidden' })

  await writeFile(join(releases, 'voxiny-99.2.0-required.apk'), contents)
  await page.reload()
  await page.getByRole('button', { name: 'Upgrade (99.2.0)' }).waitFor()
})
