import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { signInByEmail } from './signIn.ts'
import { storedText } from './storedText.ts'

let app: RunningApp
beforeEach(async () => {
  app = await startApp({ startsAgain: true })
})
afterEach(() => app.stop())

test('files that other apps share wait for the login, and become records once', async () => {
  // Records leave the phone once the service has them.
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  await share(page, ['Interview.mp3', 'notes.txt', 'audio.m4a', 'audio.m4a'])
  await page.getByText('Please log in').waitFor()
  expect(await localRecords(page)).toEqual([])
  await signInByEmail(app, page, 'shares@example.com')
  await page.getByText('Unsupported format').waitFor()
  const names = ['audio.m4a', 'audio.m4a', 'Interview.mp3']
  await expect.poll(() => localRecords(page)).toEqual(names)

  await page.reload()
  await page.locator('.home').waitFor()
  await share(page, ['second.wav'])
  await page.getByText('Imported').waitFor()
  expect(await localRecords(page)).toEqual(['second.wav', ...names])
})

test('each of three shares in a row comes in whole', async () => {
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  const shares = ['a', 'b', 'c'].map((day) => [1, 2, 3].map((part) => `${day}${part}.mp3`))
  for (const names of shares) await share(page, names)
  await signInByEmail(app, page, 'rows@example.com')
  await expect.poll(() => localRecords(page)).toEqual(shares.flat().toReversed())
})

test('a page of another site plants no files here', async () => {
  const page = await app.openPage()
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  const site = 'http://other.example/'
  await app.phone.route(site, (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  await page.goto(site)
  await expect(postFiles(page, ['planted.mp3'])).rejects.toThrow('ERR_HTTP_RESPONSE_CODE_FAILURE')
})

async function share(page: Page, names: string[]) {
  await postFiles(page, names)
  expect(new URL(page.url()).pathname).toBe('/')
}

/** Posts the form that a phone posts when somebody picks this app in a share sheet. */
async function postFiles(page: Page, names: string[]) {
  const navigated = page.waitForNavigation()
  const action = `${app.address}/share`
  await page.evaluate(
    ([target, ...fileNames]) => {
      const form = document.createElement('form')
      Object.assign(form, { method: 'post', action: target, enctype: 'multipart/form-data' })
      const input = document.createElement('input')
      Object.assign(input, { type: 'file', name: 'files', multiple: true })
      const files = new DataTransfer()
      for (const name of fileNames) files.items.add(new File([`the sound of ${name}`], name))
      input.files = files.files
      form.append(input)
      document.body.append(form)
      // The next page would take the answer of this call along.
      setTimeout(() => form.submit())
    },
    [action, ...names],
  )
  await navigated
}

async function localRecords(page: Page): Promise<string[]> {
  const records: { name: string }[] = JSON.parse((await storedText(page, 'local_list')) || '[]')
  return records.map(({ name }) => name)
}
