/*
 * Runs the web page component in a real browser, opened through the app's own page navigation with
 * the address as a parameter. The tests share one set of started pages, and each opens a new page
 * on top of it. They cover the title, a site that forbids framing, and recovery from a failed
 * load.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { agreementAddress } from '@/common/hosts'
import { localServiceAddress } from '@/platform/localService'
import { isConnected } from '@/platform/network'
import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'
import { addressAnswering } from '@/testing/oddAnswers'
import { pageOf, startPages } from '@/testing/pages'
import WebPage from './webview.vue'

beforeAll(() => {
  const home = pageOf('/home', { render: () => null }, { isEntry: true })
  return startPages([home, pageOf('/web', WebPage, { navigationStyle: 'default' })])
})

test('a page of the website names itself where the app gives it no title', async () => {
  await openPage(pageUrl('/web', { url: agreementAddress('privacy') }))
  await expect.element(page.getByText(/Privacy Policy|隐私政策|隱私權政策/)).toBeVisible()
})

test('a site that refuses to be shown in the app opens in the browser', async () => {
  // Keeps a real tab from opening; returning a window makes the call look successful.
  const openTab = vi.spyOn(window, 'open').mockReturnValue(window)
  const openOutside = page.getByRole('button', { name: 'Open in Browser' })

  await openPage(pageUrl('/web', { url: `${localServiceAddress()}/hosts/` }))
  // The missing button proves something only once the frame is there.
  await vi.waitUntil(() => document.querySelector('iframe'))
  expect(openOutside.query()).toBeNull()

  const url = addressAnswering({ header: { 'X-Frame-Options': 'DENY' } })
  await openPage(pageUrl('/web', { url }))
  await openOutside.click()
  expect(openTab).toHaveBeenCalledWith(url)
})

test('a page that did not load comes at another try, or by itself with the network', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get')
  const ask = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  const url = agreementAddress('service')
  const tryAgain = page.getByRole('button', { name: 'Try again' })

  await openPage(pageUrl('/web', { url }))
  await tryAgain.click()
  // Fetch still fails, so the second try must end at the same button.
  await expect.element(tryAgain).toBeVisible()

  isOnline.mockReturnValue(false)
  dispatchEvent(new Event('offline'))
  // Waits until the app has noticed the loss, so that the next event is a real return of the
  // network.
  await vi.waitUntil(() => !isConnected())
  // Fetch has to work again before the online event, which sets off the load without a click.
  ask.mockRestore()
  isOnline.mockReturnValue(true)
  dispatchEvent(new Event('online'))
  // Alone, because nothing waits for it any more.
  await vi.waitUntil(() => document.querySelector('iframe[src$="service/"]:only-child'))
})
