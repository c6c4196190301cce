import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { addImportWidget, addWidget } from './plugins/ts-desktop'

test('the browser installs the app where it can, else a dialog tells the user how', async () => {
  const prompt = async () => ({ outcome: 'accepted' })
  dispatchEvent(Object.assign(new Event('beforeinstallprompt'), { prompt }))
  const success = vi.fn<() => void>()
  addWidget({ success })
  await expect.poll(() => success.mock.calls).toHaveLength(1)

  addImportWidget({ success })
  await expect.element(page.getByText('Add to Home Screen', { exact: true })).toBeVisible()
  expect(success).toHaveBeenCalledOnce()
  await page.getByText('OK', { exact: true }).click()
})
