/*
 * Puts the browser's profile on a disk of 200 MB in memory and runs it out of room, once by
 * filling it from outside and once by sharing a file larger than the disk. A recording of known
 * size is stored beforehand, and finding it with the same size afterwards shows that the browser
 * hasn't cleared its storage. Mounting needs rights that not every user has, so the tests are
 * skipped without them. The cleanups run in reverse order of their registration: the app stops,
 * the disk is unmounted, and its folder is removed last.
 */
import { execFileSync } from 'node:child_process'
import { appendFileSync, mkdtempSync, rmdirSync, rmSync, truncateSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './app.ts'
import { passFirstStart } from './firstStart.ts'

/** In bytes. */
const recordingSize = 50_000_000
/** In ms. An app that was told of room so long ago looks again before it writes. */
const knownFor = 3000

test('a disk that others have filled keeps what is stored, and gets the rest later', async (run) => {
  const disk = mountSmallDisk()
  if (!disk) return run.skip('only who may mount a disk can fill one')
  const app = await startApp({ profileFolder: join(disk, 'profile') })
  onTestFinished(() => app.stop())
  const page = await app.openPage()
  const agree = page.getByRole('button', { name: 'Agree' })
  await agree.waitFor()
  // Until then it writes all the time.
  await expect.poll(() => page.evaluate(async () => !!(await caches.match('/')))).toBe(true)
  await page.evaluate(storeRecording, recordingSize)

  // Chromium clears all that is stored once a database meets the end of the disk.
  const photos = join(disk, 'photos')
  fillDiskWith(photos)
  // A shorter wait could let the app rely on the room it saw before the disk was filled.
  await sleep(knownFor)
  await agree.click()
  await page.getByText('Storage full').waitFor()
  await page.getByRole('button', { name: 'OK' }).click()
  await page.getByRole('button', { name: 'Get started' }).click()
  await page.locator('.home').last().waitFor()

  // This empties the file and gives the room back. No tap follows, so the values counted next must
  // have been written by the app on its own.
  truncateSync(photos)
  await expect.poll(() => page.evaluate(countStoredValues)).toBeGreaterThan(0)
  expect(await page.evaluate(sizeOfRecording)).toBe(recordingSize)
  await page.reload()
  await page.locator('.home').last().waitFor()
})

test('a shared file that the disk has no room for leaves all that is stored', async (run) => {
  const disk = mountSmallDisk()
  if (!disk) return run.skip('only who may mount a disk can fill one')
  const app = await startApp({ profileFolder: join(disk, 'profile') })
  onTestFinished(() => app.stop())
  const page = await app.openPage()
  await passFirstStart(page)
  await page.evaluate(storeRecording, recordingSize)
  // The worker must be active before the form is sent. Its registration can't be handed out of the
  // browser, so nothing is returned.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  const folder = mkdtempSync(join(tmpdir(), 'voxiny-film-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const film = join(folder, 'film.mp4')
  appendFileSync(film, '')
  // The file is stretched to 300 MB without writing them, which is quick and still more than the
  // whole disk holds.
  truncateSync(film, 300_000_000)
  // A form of the page's own stands in for the phone's share menu and sends the file to the same
  // address by an ordinary post.
  await page.evaluate((action) => {
    document.body.innerHTML = `<form method="post" enctype="multipart/form-data" action="${action}">
      <input type="file" name="files"><button>Share</button></form>`
  }, `${app.address}/share`)
  await page.locator('input').setInputFiles(film)
  await page.getByRole('button', { name: 'Share' }).click()
  await page.getByText('Storage full').waitFor()
  expect(await page.evaluate(sizeOfRecording)).toBe(recordingSize)
  await page.reload()
  await page.locator('.home').last().waitFor()
})

/** Its folder, or "" where this user may not mount one. */
function mountSmallDisk() {
  const folder = mkdtempSync(join(tmpdir(), 'voxiny-disk-'))
  // Registered before the mount, so it runs after the unmounting. It also removes the folder if
  // the mount fails.
  onTestFinished(() => rmdirSync(folder))
  try {
    const options = ['-t', 'tmpfs', '-o', 'size=200m', 'voxiny', folder]
    execFileSync('mount', options, { stdio: 'ignore' })
  } catch {
    return ''
  }
  // The browser's last processes may still be leaving it.
  onTestFinished(() => void execFileSync('umount', ['--lazy', folder]))
  return folder
}

function fillDiskWith(file: string) {
  const megabyte = new Uint8Array(2 ** 20)
  const fill = () => {
    // The loop has no end of its own. Only the error of a full disk stops it, and the check below
    // makes sure that it was this error.
    for (;;) appendFileSync(file, megabyte)
  }
  expect(fill).toThrow('ENOSPC')
}

/**
 * This function and the two below run in the browser, so they may use only their arguments and
 * what a page offers.
 */
async function storeRecording(size: number) {
  const root = await navigator.storage.getDirectory()
  const file = await root.getFileHandle('recording', { create: true })
  const target = await file.createWritable()
  await target.write(new Uint8Array(size))
  // What was written takes the place of the file's content only on closing, so without this the
  // size would stay 0.
  await target.close()
}

async function sizeOfRecording() {
  const root = await navigator.storage.getDirectory()
  return (await (await root.getFileHandle('recording')).getFile()).size
}

function countStoredValues() {
  return new Promise<number>((resolve, reject) => {
    const opening = indexedDB.open('voxiny')
    opening.addEventListener('error', () => reject(opening.error))
    opening.addEventListener('success', () => {
      const counting = opening.result.transaction('storage').objectStore('storage').count()
      counting.addEventListener('success', () => resolve(counting.result))
      // Closing right away is possible because the database waits for the transaction under way,
      // so the count still arrives.
      opening.result.close()
    })
  })
}
