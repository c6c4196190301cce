/*
 * Checks how long a typed link survives in the import sheet: over a new drawing of the component,
 * a refused import and a tap beside the sheet, but not over a successful import or a back press.
 * The import call and the clipboard are spied on, so each test decides what they answer.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { resolveNetworkLink } from '@/common/transfer/networkImport'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { readClipboard } from '@/platform/clipboard'
import { drawDriven } from '@/testing/draw'
import { tap } from '@/testing/touch'
import UniNetwork from './uni-network.vue'

vi.mock('@/common/transfer/networkImport', { spy: true })
vi.mock('@/platform/clipboard', { spy: true })

const link = 'https://example.com/talk'

beforeEach(() => {
  setAppLocale('en-US')
  vi.mocked(readClipboard).mockResolvedValue('')
})

test('a link is still there when the app has ended, until it is imported', async () => {
  // The locator is looked up anew at each use, so `last` means the latest sheet even if an earlier
  // one is still in the document.
  const field = page.getByRole('textbox').last()
  void drawDriven(UniNetwork).open()
  await field.fill(link)
  const again = drawDriven(UniNetwork)
  void again.open()
  await expect.element(field).toHaveValue(link)

  // Each answer serves one call: 400 must leave the link in the field, and the 200 that follows
  // must make the next sheet start empty.
  vi.mocked(resolveNetworkLink).mockResolvedValueOnce({ code: 400, message: 'No' })
  const submit = page.getByRole('button', { name: 'Submit' }).last()
  await submit.click()
  await expect.element(page.getByText('No', { exact: true })).toBeVisible()
  await expect.element(field).toHaveValue(link)
  vi.mocked(resolveNetworkLink).mockResolvedValueOnce({ code: 200, message: '' })
  await submit.click()
  await vi.waitFor(() => expect(resolveNetworkLink).toHaveBeenCalledTimes(2))
  void drawDriven(UniNetwork).open()
  await expect.element(field).toHaveValue('')
})

test('a tap beside the sheet loses no link, but who goes back has cancelled', async () => {
  const sheet = drawDriven(UniNetwork)
  const field = page.getByRole('textbox')
  void sheet.open()
  await field.fill(link)
  await tap({ x: 10, y: 10 })
  await expect.element(field).toHaveValue(link)
  // True says that the sheet has taken the back press for itself.
  expect(pressBackOnSurfaces()).toBe(true)
  await expect.element(field).not.toBeInTheDocument()
  void sheet.open()
  await expect.element(field).toHaveValue('')
})
