/*
 * Walks through the folder page against the service: two records are put into a folder, both are
 * selected, and one is taken out behind the page's back. On return to the app the page must catch
 * up without losing the rest of the selection. Signing in and filling the folder come first, as
 * the page loads its files on opening.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { createFolderRequest, renameFolderRequest } from '@/common/records/folderApi'
import { changeFolder } from '@/common/records/recordActionApi'
import { openPage } from '@/platform/pages/pages'
import { getUserInfo } from '@/store/userStore'
import { addRecord } from '@/testing/addRecord'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import FolderDetail from './detail.vue'

/** A look at another app, such as a call. */
function leaveAppAndReturn() {
  // `visibilityState` is read-only, so its getter is mocked. The events have to be sent by hand,
  // since mocking sends none.
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  for (const state of ['hidden', 'visible'] as const) {
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  visibility.mockRestore()
}

test('a look at another app keeps the chosen files, but for those that a colleague took away', async () => {
  setAppLocale('en-US')
  await signIn('13800000010')
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
  const { data } = await createFolderRequest('Talks')
  const folder = (data as { public_id: string }).public_id
  const ids = [await addRecord('First talk'), await addRecord('Second talk')] as const
  await changeFolder(folder, 'add', ids)

  await startPages([
    pageOf('/home', () => 'home', { isEntry: true }),
    pageOf('/pages/folder/detail', FolderDetail),
  ])
  await openPage(`/pages/folder/detail?folder_id=${folder}&folder_name=Talks`)
  // A trial click only waits until the text could be clicked, so the list is there but no record
  // is opened.
  await page.getByText('First talk').click({ trial: true })
  await page.getByRole('button', { name: 'More', exact: true }).first().click()
  await page.getByText('Batch actions').click()
  for (const name of ['First talk', 'Second talk']) {
    await page.getByRole('checkbox', { name }).click()
  }
  await expect.element(page.getByText('Selected (2)')).toBeVisible()
  // These two requests go past the page, which can learn of them only by loading again.
  await changeFolder(folder, 'remove', [ids[0]])
  await renameFolderRequest(folder, 'Lectures')
  leaveAppAndReturn()
  // The count falls from 2 to 1: a file that left the folder must leave the selection too.
  await expect.element(page.getByText('Selected (1)')).toBeVisible()
  await expect.element(page.getByRole('checkbox', { name: 'Second talk' })).toBeChecked()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByRole('heading', { name: 'Lectures' })).toBeVisible()
})
