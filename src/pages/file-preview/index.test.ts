/*
 * Opens the preview page in a real browser with files written for each test, and checks the text
 * that the user gets to see. `open` plays the part of the conversation that hands a file over, and
 * returns the means to withdraw the file or to count how often it was fetched. The pages are
 * started once for all tests, so earlier previews may still be in the document.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import { AgentError } from '@/common/agent/agentFailure'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import { previewByteLimit } from '@/common/agent/readChartHtml'
import { setAppLocale } from '@/common/i18n'
import { cacheDir, writeFile } from '@/platform/files/files'
import { openPage } from '@/platform/pages/pages'
import {
  formatOfFile,
  openFilePreview,
  type FilePreviewEntry,
} from '@/store/agent/filePreviewHandoff'
import { pageOf, startPages } from '@/testing/pages'
import FilePreview from './index.vue'

const copy = selectAgentTexts('en-US')

beforeAll(async () => {
  setAppLocale('en-US')
  const home = pageOf('/home', () => null, { isEntry: true })
  await startPages([home, pageOf('/pages/file-preview/index', FilePreview)])
})

async function open(fileType: string, contents: string, other: Partial<FilePreviewEntry> = {}) {
  // A random folder keeps files of the same name apart.
  const path = `${cacheDir}/${crypto.randomUUID()}/Notes.${fileType}`
  await writeFile(path, contents)
  // This has to be a ref: the page watches `isCurrent`, and a plain variable would change without
  // its noticing.
  const isCurrent = ref(true)
  const getLocalFile = vi.fn<() => Promise<string>>(async () => path)
  await openFilePreview({
    title: 'Notes',
    format: formatOfFile(fileType),
    fileType,
    icon: '',
    size: undefined,
    isCurrent: () => isCurrent.value,
    getLocalFile,
    onNavigationFailure: () => {},
    ...other,
  })
  return { isCurrent, getLocalFile }
}

/**
 * The last match belongs to the page opened most recently.
 */
const shown = (text: string) => page.getByText(text).last()

// Blank characters alone count as empty, and a type without a preview says so instead of showing
// its contents.
test.each([
  ['md', '\uFEFF# Plan', 'Plan'],
  ['json', '{"a":1}', '{"a":1}'],
  ['txt', ' \n ', copy.filePreviewEmpty],
  ['docx', 'PK', copy.filePreviewUnsupported],
])('a file of type %s shows', async (type, contents, text) => {
  await open(type, contents)
  await expect.element(shown(text)).toBeVisible()
})

test('a file that is too large is not shown, and not even fetched when that is known', async () => {
  // No size is given here, so the excess is only found on reading. The second file states its size
  // and is turned down before `getLocalFile` is called.
  await open('txt', 'a'.repeat(previewByteLimit + 1))
  await expect.element(shown(copy.filePreviewTooLarge)).toBeVisible()
  const { getLocalFile } = await open('md', 'Text', { size: previewByteLimit + 1 })
  await expect.element(shown(copy.filePreviewTooLarge)).toBeVisible()
  expect(getLocalFile).not.toHaveBeenCalled()
})

test('a file that could not be fetched is fetched again', async () => {
  const getLocalFile = vi
    .fn<() => Promise<string>>()
    .mockRejectedValueOnce(new AgentError({ kind: 'offline', message: '' }))
    .mockResolvedValue(`${cacheDir}/again.txt`)
  await writeFile(`${cacheDir}/again.txt`, 'Here it is')
  // The given `getLocalFile` replaces the default one, so the empty file written by `open` is
  // never read.
  await open('txt', '', { getLocalFile })
  await expect.element(shown(copy.offline)).toBeVisible()
  await page.getByRole('button', { name: copy.retry }).last().click()
  await expect.element(shown('Here it is')).toBeVisible()
})

test('a file goes away with its conversation, and its address opens it once', async () => {
  const { isCurrent } = await open('txt', 'For my eyes only')
  await expect.element(shown('For my eyes only')).toBeVisible()
  isCurrent.value = false
  await expect.element(shown(copy.filePreviewUnavailable)).toBeVisible()
  // `query` answers null at once instead of waiting for a match. The text must have left the page,
  // not just be covered by the notice.
  expect(page.getByText('For my eyes only').query()).toBeNull()
  await openPage('/pages/file-preview/index?key=1')
  await expect.element(shown(copy.filePreviewUnavailable)).toBeVisible()
})
