import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { askForLastingStorage } from './lastingStorage'

afterEach(() => vi.restoreAllMocks())

test('who may lose recordings learns once what helps', async () => {
  const persist = vi.spyOn(navigator.storage, 'persist').mockResolvedValue(true)
  const notice = page.getByText('Keep your recordings safe')
  await askForLastingStorage()
  expect(notice.query()).toBeNull()

  persist.mockResolvedValue(false)
  await askForLastingStorage()
  await expect.element(notice).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect.element(notice).not.toBeInTheDocument()

  await askForLastingStorage()
  expect(persist).toHaveBeenCalledTimes(3)
  expect(notice.query()).toBeNull()
})
