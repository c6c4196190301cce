/*
 * Checks that a failed load of the languages is shown and that Retry fetches them again.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { drawDriven } from '@/testing/draw'
import UniTargetLanuage from './uni-target-lanuage.vue'

// Spying keeps the real function, so only the first request is replaced and the retry goes
// through.
vi.mock('@/common/request', { spy: true })

test('languages that could not be loaded are asked for again', async () => {
  setAppLocale('en-US')
  // Set once the promise is made, it lets the test end the load after "Loading..." was seen.
  let answer = (_code: number) => {}
  vi.mocked(apiRequest).mockReturnValueOnce(
    new Promise((resolve) => (answer = (code) => resolve({ code, message: '', data: null }))),
  )
  drawDriven(UniTargetLanuage, {}).open('')
  await expect.element(page.getByText('Loading...')).toBeVisible()
  answer(-1)
  await expect.element(page.getByText('Load failed')).toBeVisible()
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.element(page.getByRole('radio', { name: '日本語' })).toBeVisible()
})
