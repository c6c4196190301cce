/*
 * Checks how deleting a folder gets along with moving between pages. The real composable runs in a
 * bare page over a stub store, whose answers are held back through the shared `finish`, so that a
 * test can act while a request is pending. The second test goes on with the pages and the locale
 * set up by the first, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { computed, ref } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { closePages, openPage, openPages } from '@/platform/pages/pages'
import { pageOf, startPages } from '@/testing/pages'
import type { FolderFilesStore, FolderOpResult } from './folderFilesStore'
import { useFolderOperations } from './useFolderOperations'

const done: FolderOpResult = { code: 200, message: '' }
/**
 * Settles the promise made last: a newer pending call overwrites it, so one answer at a time can
 * be held back.
 */
let finish: (result: FolderOpResult) => void = () => {}
const deleteFolder = vi.fn<() => Promise<FolderOpResult>>(
  () => new Promise((resolve) => (finish = resolve)),
)
/**
 * Answers at once unless a test swaps in a pending promise for one call.
 */
const checkFolderEmpty = vi.fn<() => Promise<FolderOpResult>>(async () => done)
const store = { checkFolderEmpty, deleteFolder } as Partial<FolderFilesStore>

let operations: ReturnType<typeof useFolderOperations>
const Folder = {
  setup() {
    const copy = computed(() => selectHomeTexts('en-US'))
    operations = useFolderOperations({ store: store as FolderFilesStore, name: ref(''), copy })
    return () => 'folder'
  },
}

const routes = () => openPages().map(({ route }) => route)

test('the page of a deleted folder closes, and no other in its place', async () => {
  setAppLocale('en-US')
  await startPages([
    pageOf('/home', () => 'home', { isEntry: true }),
    pageOf('/folder', Folder),
    pageOf('/recording', () => 'recording'),
  ])
  await deleteWhile(() => expect.element(page.getByText('Continue in background')).toBeVisible())
  await vi.waitFor(() => expect(routes()).toEqual(['home']))

  // The recording page stays while it is on top; closing it uncovers the deleted folder, which
  // then closes by itself.
  await deleteWhile(() => openPage('/recording'))
  expect(routes()).toEqual(['home', 'folder', 'recording'])
  await closePages()
  await vi.waitFor(() => expect(routes()).toEqual(['home']))
})

test('who has gone to another page is not asked there whether to delete the folder', async () => {
  await openPage('/folder')
  checkFolderEmpty.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)))
  const deleting = operations.deleteFolder()
  await openPage('/recording')
  finish(done)
  await deleting
  expect(page.getByRole('dialog').query()).toBeNull()
})

async function deleteWhile(act: () => Promise<unknown>) {
  // Calls of an earlier round would satisfy the wait below before this round has asked for
  // anything.
  deleteFolder.mockClear()
  await openPage('/folder')
  const deleting = operations.deleteFolder()
  const confirm = page.getByRole('button', { name: 'Confirm' })
  await confirm.click()
  await expect.element(confirm).not.toBeInTheDocument()
  await vi.waitFor(() => expect(deleteFolder).toHaveBeenCalled())
  await act()
  finish(done)
  await deleting
}
