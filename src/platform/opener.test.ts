import { afterEach, expect, test, vi } from 'vitest'
import { openAppURL } from './opener'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a web address opens in a tab that knows nothing of the app', async () => {
  const openTab = vi.spyOn(window, 'open')

  expect(await opened('https://localhost/somewhere')).toBe(true)

  const tab: Window = openTab.mock.results[0]?.value
  expect(tab.opener).toBeNull()
  tab.close()
})

test('a tab that the browser refuses is not opened', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  expect(await opened('https://localhost/somewhere')).toBe(false)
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
