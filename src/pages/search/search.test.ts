/*
 * Checks in the browser that a search submitted while the workspace is still loading waits, and
 * runs by itself once the workspace is ready. The record API is spied on and given a fixed answer,
 * so requests can be counted. The search page opens above a home page, and changing the shared
 * boot status is what releases the waiting search.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { fetchAudioList } from '@/common/records/recordApi'
import { openPage } from '@/platform/pages/pages'
import { userInfo } from '@/store/userInfo'
import { workspaceBoot, writeLoginToken } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import Search from './index.vue'

vi.mock('@/common/records/recordApi', { spy: true })
vi.mock('@/components/workspace-entry-host/workspace-entry-host.vue', () => ({
  default: () => null,
}))

test('who searches before the space is there finds the records once it is', async () => {
  setAppLocale('en-US')
  const list = [{ public_id: 'aud_1', file_name: 'Weekly sync' }]
  const data = { list, pagination: { total: 1 } }
  vi.mocked(fetchAudioList).mockResolvedValue({ code: 200, message: '', data })
  writeLoginToken('token')
  Object.assign(userInfo, { isLogin: true, user_id: '1' })
  Object.assign(workspaceBoot, { token: 'token', status: 'loading' })
  await startPages([
    pageOf('/home', () => 'home', { isEntry: true }),
    pageOf('/pages/search/index', Search),
  ])
  await openPage('/pages/search/index')

  await page.getByRole('textbox').fill(' sync ')
  page
    .getByRole('search')
    .element()
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await expect.element(page.getByText('Loading…')).toBeVisible()
  // Asserted after the loading text shows, so the submit has been handled and is being held back,
  // not merely still on its way.
  expect(fetchAudioList).not.toHaveBeenCalled()
  workspaceBoot.status = 'ready'
  await expect.element(page.getByText('Weekly sync')).toBeVisible()
  // The array must match in length too: one request in all, for page 1, with the typed " sync "
  // trimmed.
  expect(vi.mocked(fetchAudioList).mock.calls).toMatchObject([[{ page: 1, filename: 'sync' }]])
})
