import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openAppURL } from './opener'

afterEach(async () => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  await vi.waitUntil(() => !document.querySelector('[role=dialog]'))
})

test('a web address opens in a tab that knows nothing of the app', async () => {
  const openTab = vi.spyOn(window, 'open')
  await page.elementLocator(document.body).click()

  expect(await opened('https://localhost/somewhere')).toBe(true)

  const tab: Window = openTab.mock.results[0]?.value
  expect(tab.opener).toBeNull()
  tab.close()
})

test.for([
  ['opens after another tap', window, 'Open in Browser', true],
  ['is not opened when that helps nothing', null, 'Open in Browser', false],
  ['has not failed when the user no longer wants it', null, 'Cancel', true],
] as const)('a tab that the browser refuses %s', async ([, tab, button, isOpened]) => {
  vi.spyOn(window, 'open').mockReturnValue(tab).mockReturnValueOnce(null)
  await page.elementLocator(document.body).click()
  const answer = opened('https://localhost/somewhere')
  await page.getByRole('button', { name: button }).click()
  expect(await answer).toBe(isOpened)
})

test('a tab that Chromium would refuse aloud waits for another tap', async () => {
  const isActive = vi.spyOn(UserActivation.prototype, 'isActive', 'get').mockReturnValue(false)
  const openTab = vi.spyOn(window, 'open').mockReturnValue(window)
  const answer = opened('https://localhost/somewhere')
  const button = page.getByRole('button', { name: 'Open in Browser' })
  await expect.element(button).toBeVisible()
  expect(openTab).not.toHaveBeenCalled()
  isActive.mockRestore()
  await button.click()
  expect(await answer).toBe(true)
})

test.for(['nobody-knows-this-app://there', 'javascript:parent.document.title="script"'])(
  'no app opens for %s, and no script runs',
  async (address) => {
    vi.useFakeTimers()
    const answer = opened(address)
    await vi.advanceTimersByTimeAsync(5000)
    expect(await answer).toBe(false)
    expect(document.title).not.toBe('script')
  },
)

function opened(url: string) {
  return new Promise<boolean>((resolve) => openAppURL(url, resolve))
}
