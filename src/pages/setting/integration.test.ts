/*
 * Checks that a confirmed disconnect shows on the page even when the refetch after it fails. The
 * first fetch of connections answers with one active account and later ones with code -1, so the
 * Connect button can only come from the page's own change to its list.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { disconnectProvider, fetchConnections } from '@/common/export/connections'
import { setAppLocale } from '@/common/i18n'
import { pageOf, startPages } from '@/testing/pages'
import Integration from './integration.vue'

vi.mock('@/common/export/connections', { spy: true })

test('an app that was disconnected reads so although the service falls silent right after it', async () => {
  setAppLocale('en-US')
  const connection = { provider: 'notion', connected: true, status: 'active', account_name: 'Ada' }
  vi.mocked(fetchConnections)
    .mockResolvedValueOnce({ code: 200, message: '', data: { connections: [connection] } })
    .mockResolvedValue({ code: -1, message: '', data: null })
  vi.mocked(disconnectProvider).mockResolvedValue({ code: 200, message: '', data: null })
  await startPages([pageOf('/pages/setting/integration', Integration, { isEntry: true })])
  await page.getByRole('button', { name: 'Disconnect' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click()
  // Without exact, the name would also match "Disconnect", as names are compared by substring
  // regardless of case.
  await expect.element(page.getByRole('button', { name: 'Connect', exact: true })).toBeVisible()
  expect(page.getByText('Account: Ada').query()).toBeNull()
})
