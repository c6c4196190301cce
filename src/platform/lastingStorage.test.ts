import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { explainStorage } from './lastingStorage'
import { writeStorage } from './storage'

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

test('nobody installs the app where it would miss their recordings', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.')
  vi.spyOn(navigator.storage, 'persisted').mockResolvedValue(false)
  writeStorage('storageMayBeCleared', false)
  await explainStorage()
  await expect.element(page.getByText(/uploaded recordings are safe/)).toBeVisible()
  expect(page.getByText(/Installing/).query()).toBeNull()
  await page.getByRole('button', { name: 'OK' }).click()
})
