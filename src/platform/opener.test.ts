import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openAppURL } from './opener'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a web address opens in a tab that knows nothing of the app', async () => {
  const openTab = vi.spyOn(window, 'open')
  await page.elementLocator(document.body).click()

  expect(await opened('https://localhost/somewhere')).toBe(true)

  const tab: Window = openTab.mock.results[0]?.value
  expect(tab.opener).toBeNull()
  tab.close()
})

test('a tab that the browser refuses is not opened', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  await page.elementLocator(document.body).click()
  expect(await opened('https://localhost/somewhere')).toBe(false)
})

test('when the last tap is too long ago, the user taps once more', async () => {
  vi.spyOn(UserActivation.prototype, 'isActive', 'get').mockReturnValue(false)
  const openTab = vi.spyOn(window, 'open').mockReturnValue(window)
  const answer = opened('https://localhost/somewhere')
  await expect.element(page.getByRole('button', { name: 'Continue' })).toBeVisible()
  expect(openTab).not.toHaveBeenCalled()
  await page.getByRole('button', { name: 'Continue' }).click()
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
