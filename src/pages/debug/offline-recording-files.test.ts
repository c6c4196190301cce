/*
 * Tests the page that lists the recorder's sound files, with real files in the user's data folder.
 * One recording has its proper name, one has lost it and is known by its content, and a picture
 * lies beside it that must be neither listed nor deleted. The second test relies on the files
 * written for the first.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { openPage } from '@/platform/pages/pages'
import { RecordManager } from '@/platform/plugins/ts-record'
import { pageOf, startPages } from '@/testing/pages'
import { toneRecording } from '@/testing/tone'
import RecordingFiles from './offline-recording-files.vue'

const picture = `${userDataDir}/found/picture.1`

beforeAll(async () => {
  setAppLocale('en-US')
  await writeFile(`${userDataDir}/recordings/today.wav`, toneRecording(1))
  // The first twelve bytes are the start of an M4A file, and "sound" adds five, hence the 17 B on
  // its card.
  await writeFile(`${userDataDir}/found/lost.1`, new Blob(['\0\0\0\x20ftypM4A ', 'sound']))
  await writeFile(picture, 'a picture')
  await startPages([
    pageOf('/home', { render: () => null }, { isEntry: true }),
    pageOf('/files', RecordingFiles),
  ])
  await openPage('/files')
})

test('recordings are there, also those that lost their names, to be saved or deleted', async () => {
  // The click is replaced so that the browser saves nothing; the mock's contexts keep the link
  // that was clicked, with its download name.
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const card = (name: string) => page.getByRole('article').filter({ hasText: name })
  await expect.element(card('today.wav')).toHaveTextContent('Source WAV31.3 KB')
  await expect.element(card('lost.1.m4a')).toHaveTextContent('M4A17 B')
  await expect.element(page.getByText('Total 2 recording files')).toBeVisible()

  await card('lost').getByText('Export').click()
  await vi.waitUntil(() => save.mock.contexts.length)
  expect(save.mock.contexts[0]).toMatchObject({ download: 'lost.1.m4a' })

  await card('lost').getByText('Delete').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect.element(page.getByText('Total 1 recording file')).toBeVisible()
  expect(fileExists(`${userDataDir}/found/lost.1.m4a`)).toBe(false)
})

test('only recordings can be deleted', () => {
  // The path begins in the right folder but leads out of it by "..", so comparing its beginning
  // would not be enough.
  const elsewhere = `${userDataDir}/found/../transcription/1.txt`
  expect([elsewhere, userDataDir, ''].map(RecordManager.deleteRecordingDebugFile)).not.toContain(
    true,
  )
  expect(fileExists(picture)).toBe(true)
})
