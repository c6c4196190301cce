import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { explainStorage } from './lastingStorage'

afterEach(() => vi.restoreAllMocks())

test('who may lose recordings learns once what helps', async () => {
  const persisted = vi.spyOn(navigator.storage, 'persisted').mockResolvedValue(true)
  const notice = page.getByText('Keep your recordings safe')
  await explainStorage()
  expect(notice.query()).toBeNull()

  persisted.mockResolvedValue(false)
  await explainStorage()
  await expect.element(notice).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect.element(notice).not.toBeInTheDocument()

  await explainStorage()
  expect(notice.query()).toBeNull()
})
