/*
 * Posts files to the app as a phone's share sheet does, and checks that they become local records
 * once, in order and with consent where it is needed. The helpers at the end build on each other:
 * share marks the page, has postFiles send the form and waits for a new page, while localRecords
 * reads the result from the browser's storage. Most tests abort uploads, so that the records stay
 * there to be compared, and wait for the service worker before they share.
 */
import type { Page } from 'playwright'
import { afterEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { signInByEmail } from './signIn.ts'
import { storedText } from './storedText.ts'

let app: RunningApp
afterEach(() => app.stop())

/** On the home screen, with a window of its own. */
function installed() {
  // The original is kept first, or the replacement would call itself without end. The query "all"
  // matches everywhere, so the one for standalone mode comes out true, and other queries pass
  // unchanged.
  const { matchMedia } = globalThis
  globalThis.matchMedia = (query) =>
    matchMedia(query === '(display-mode: standalone)' ? 'all' : query)
}

test('files that other apps share wait for the login, and become records once', async () => {
  app = await startApp({ behaviour: installed, startsAgain: true })
  // Records leave the phone once the service has them.
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  // A share sent before the service worker is active would be lost, as the last test shows. The
  // void keeps the registration from being returned, as it can't be passed to the test in a useful
  // form.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  await share(page, ['Interview.mp3', 'notes.txt', 'audio.m4a', 'audio.m4a'])
  await page.getByText('Please log in').waitFor()
  // Nothing may be stored for somebody who hasn't logged in yet.
  expect(await localRecords(page)).toEqual([])
  await signInByEmail(app, page, 'shares@example.com')
  await page.getByText('Unsupported format').waitFor()
  // The newest comes first, so the order is the reverse of the shared one. The text file is left
  // out, and two files of the same name stay two records.
  const names = ['audio.m4a', 'audio.m4a', 'Interview.mp3']
  await expect.poll(() => localRecords(page)).toEqual(names)

  // A reload must not bring the first share in again; the exact list at the end would show it.
  await page.reload()
  await page.locator('.home').waitFor()
  await share(page, ['second.wav'])
  await page.getByText('Imported').waitFor()
  // postFiles gives empty.mp3 no content. The file that can't be read must not hold up the one
  // after it.
  await share(page, ['empty.mp3', 'third.wav'])
  await page.getByText('Couldn’t read empty.mp3').waitFor()
  expect(await localRecords(page)).toEqual(['third.wav', 'second.wav', ...names])
})

test('each of three shares in a row comes in whole, though the next one opens the app anew', async () => {
  app = await startApp({ startsAgain: true })
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  // Gives a1.mp3, a2.mp3, a3.mp3, b1.mp3 and so on to c3.mp3. The names tell which share a file
  // came with.
  const shares = ['a', 'b', 'c'].map((day) => [1, 2, 3].map((part) => `${day}${part}.mp3`))
  // share returns once the app has opened anew, not once the files are taken in, so the next post
  // may overtake the work on the last one.
  for (const names of shares) await share(page, names)
  await signInByEmail(app, page, 'rows@example.com')
  for (const names of shares) {
    await page.getByRole('button', { name: 'Import', exact: true }).click()
    // Only the files of this share have to be there; those of the other shares may be in the list
    // as well.
    await expect.poll(() => localRecords(page)).toEqual(expect.arrayContaining(names))
  }
  // All nine, the newest first: c3.mp3, c2.mp3, c1.mp3, b3.mp3 and down to a1.mp3. A file that
  // came in twice or not at all would break the equality.
  expect(await localRecords(page)).toEqual(shares.flat().toReversed())
})

test('a share during a recording comes in without another page', async () => {
  app = await startApp({ behaviour: installed, startsAgain: true })
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).first().click()
  await signInByEmail(app, page, 'recorder@example.com')
  await page.evaluate(async () => {
    await navigator.serviceWorker.ready
    // Holding this lock makes the app believe that a recording runs, without a microphone. The
    // promise never settles, so the request isn't awaited.
    void navigator.locks.request('voxiny-recording', () => new Promise(() => {}))
    // A mark on the global object, which is gone as soon as another page loads.
    Object.assign(globalThis, { isSamePage: true })
  })
  // Not share, which would wait for a new page that must not come here.
  await postFiles(page, ['meanwhile.mp3'])
  await expect.poll(() => localRecords(page)).toEqual(['meanwhile.mp3'])
  expect(await page.evaluate('isSamePage')).toBe(true)
})

test('a share that a recording keeps from opening the app comes in all the same', async () => {
  app = await startApp({ startsAgain: true })
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).first().click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByText('Personal space').click()
  await page.getByText('Personal space').waitFor({ state: 'detached' })
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  // It breaks off the way to the page of the share, which a bad network has made long.
  const isAsked = new Promise<void>((resolve) => {
    // The handler only notes the request and leaves it without an answer, so the way to the app's
    // page hangs. It does so once; later requests go through.
    void app.phone.route(`${app.address}/`, () => resolve(), { times: 1 })
  })
  // Measured before the post, as the tap itself has to go by coordinates while the next page is
  // pending.
  const { x = 0, y = 0 } = (await page.locator('.workspace-tabbar .record').boundingBox()) ?? {}
  await postFiles(page, ['overtaken.mp3'])
  await isAsked
  // Other ways to tap wait for the next page.
  await page.mouse.click(x + 20, y + 20)
  // The time of the recording shows that the old page has stayed and its recording has begun.
  await page.locator('.elapsed').waitFor()
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  await expect.poll(() => localRecords(page)).toContain('overtaken.mp3')

  // The recording is in a tab, so the phone opens another window for the next share.
  const other = await app.openPage('/manifest.webmanifest')
  await postFiles(other, ['elsewhere.mp3'])
  await other.getByText('Recording in another tab').waitFor()
  await page.getByRole('button', { name: 'Import', exact: true }).click()
  await expect.poll(() => localRecords(page)).toContain('elsewhere.mp3')
})

test('a page of another site plants no files here, and one that hides where it is can only ask', async () => {
  app = await startApp({ startsAgain: true })
  await app.phone.route('**/api/tos/**', (route) => route.abort())
  const page = await app.openPage()
  await page.getByRole('button', { name: 'Login' }).first().click()
  await signInByEmail(app, page, 'target@example.com')
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))
  const site = 'http://other.example/'
  await app.phone.route(site, (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  // Cancel has to come first: a record from Import would still be there in the second round, where
  // the list must be empty before the answer.
  for (const [answer, records] of [
    ['Cancel', []],
    ['Import', ['planted.mp3']],
  ] as const) {
    await page.goto(site)
    await page.evaluate(() => {
      // With this policy the browser sends "null" as the origin of the post, so the receiver can't
      // tell which site it came from and the user is asked.
      document.head.innerHTML = '<meta name="referrer" content="no-referrer">'
    })
    await postFiles(page, ['planted.mp3'])
    await page.getByText('Import these files?').waitFor()
    expect(await localRecords(page)).toEqual([])
    await page.getByRole('button', { name: answer, exact: true }).click()
    await expect.poll(() => localRecords(page)).toEqual(records)
  }

  await page.goto(site)
  // Starts before the post, and isn't awaited yet, so that the failure of the navigation can't be
  // missed.
  const arrival = page.waitForNavigation()
  await postFiles(page, ['planted.mp3'])
  // Without the policy the post names its foreign origin and gets an error status instead of a
  // question.
  await expect(arrival).rejects.toThrow('ERR_HTTP_RESPONSE_CODE_FAILURE')
})

/** As after the user has cleared the browser's data, which leaves the app on the home screen. */
function withoutServiceWorker() {
  // The promise never settles and nothing is registered, so posts reach the server itself.
  ServiceWorkerContainer.prototype.register = () => new Promise(() => {})
}

test('the user hears of a share that was lost, and a link can’t pretend one', async () => {
  app = await startApp({ behaviour: withoutServiceWorker, startsAgain: true })
  const page = await app.openPage()
  const notice = page.getByText('Couldn’t read the shared files')
  await share(page, ['lost.mp3'])
  await notice.waitFor()

  // From the app's own page, an address that differs only after the # would load nothing. The
  // blank page in between makes it a real start.
  await page.goto('about:blank')
  await page.goto('/#shared=0-0')
  await page.locator('.home').waitFor()
  // No event tells that a notice won't come, so it gets a second to appear.
  await page.waitForTimeout(1000)
  expect(await notice.isVisible()).toBe(false)
})

/** Until the browser has opened the app anew. */
async function share(page: Page, names: string[]) {
  // The mark lives on the old page's global object and vanishes with it.
  await page.evaluate('isOld = true')
  await postFiles(page, names)
  // A blank page on the way has no mark either, but its origin is "null", so it doesn't count as
  // the app.
  await page.waitForFunction('!globalThis.isOld && location.origin !== "null"')
}

/** Posts the form that a phone posts when somebody picks this app in a share sheet. */
async function postFiles(page: Page, names: string[]) {
  const action = `${app.address}/share`
  await page.evaluate(
    ([target, ...fileNames]) => {
      const form = document.createElement('form')
      // Without multipart/form-data the browser would send only the names of the files, not their
      // content.
      Object.assign(form, { method: 'post', action: target, enctype: 'multipart/form-data' })
      const input = document.createElement('input')
      Object.assign(input, { type: 'file', name: 'files', multiple: true })
      // A script can't build a FileList by itself, but it can fill a DataTransfer and hand over
      // its list.
      const files = new DataTransfer()
      for (const name of fileNames) {
        // A name that starts with "empty" makes a file of zero bytes; a1.mp3 contains "the sound
        // of a1.mp3".
        const content = name.startsWith('empty') ? '' : `the sound of ${name}`
        files.items.add(new File([content], name))
      }
      input.files = files.files
      form.append(input)
      document.body.append(form)
      // The next page would take the answer of this call along.
      setTimeout(() => form.submit())
    },
    [action, ...names],
  )
}

async function localRecords(page: Page): Promise<string[]> {
  // With nothing stored the text is "", which isn't JSON, so it is read as an empty list.
  const records: { name: string }[] = JSON.parse((await storedText(page, 'local_list')) || '[]')
  return records.map(({ name }) => name)
}
