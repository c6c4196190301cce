import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { localServiceAddress } from '@/platform/localService'
import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'
import { addressAnswering } from '@/testing/oddAnswers'
import { pageOf, startPages } from '@/testing/pages'
import WebPage from './webview.vue'

test('a site that refuses to be shown in the app opens in the browser', async () => {
  const openTab = vi.spyOn(window, 'open').mockReturnValue(window)
  const openOutside = page.getByRole('button', { name: 'Open in Browser' })
  const home = pageOf('/home', { render: () => null }, { isEntry: true })
  await startPages([home, pageOf('/web', WebPage)])

  await openPage(pageUrl('/web', { url: `${localServiceAddress()}/hosts/` }))
  await vi.waitUntil(() => document.querySelector('iframe'))
  expect(openOutside.query()).toBeNull()

  const url = addressAnswering({ header: { 'X-Frame-Options': 'DENY' } })
  await openPage(pageUrl('/web', { url }))
  await openOutside.click()
  expect(openTab).toHaveBeenCalledWith(url)
})
