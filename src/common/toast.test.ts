/*
 * Checks that a message goes to the native toast first and to the system's toast when that fails,
 * and that copying reports its outcome through the same path. The platform modules are mocked, so
 * no real toast or clipboard is touched.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { writeClipboard } from '@/platform/clipboard'
import { showNativeToast } from '@/platform/plugins/ts-app-toast'
import { showToast } from '@/platform/surfaces/toast'
import { translate } from './i18n'
import { copyToClipboard, showAppToast } from './toast'

vi.mock('@/platform/clipboard')
vi.mock('@/platform/plugins/ts-app-toast')
vi.mock('@/platform/surfaces/toast')

beforeEach(() => {
  vi.clearAllMocks()
  // An automatic mock returns undefined, and reading its success would throw.
  vi.mocked(showNativeToast).mockReturnValue({ success: true })
})

test('the system shows what the native toast could not', () => {
  showAppToast({ title: 'Saved' })
  expect(showNativeToast).toHaveBeenCalledWith('Saved', 1500, false, 'center')
  expect(showToast).not.toHaveBeenCalled()

  vi.mocked(showNativeToast).mockReturnValue({ success: false })
  const complete = vi.fn<() => void>()
  showAppToast({ title: 'Saved', complete })
  // The callback isn't among the options passed on: showAppToast calls it itself, once.
  expect(showToast).toHaveBeenCalledWith({
    title: 'Saved',
    icon: 'none',
    duration: 1500,
    mask: false,
  })
  expect(complete).toHaveBeenCalledOnce()
})

// A given title replaces the general words only when the copy worked.
test.each([
  ['text', 'Link copied', true, 'Link copied'],
  ['text', '', true, translate('utils.copySuccess')],
  ['text', 'Link copied', false, translate('utils.copyFailed')],
])('copying "%s" with the title "%s" (%s) says "%s"', async (text, title, works, said) => {
  vi.mocked(writeClipboard).mockResolvedValue(works)
  await copyToClipboard(text, title)
  expect(showNativeToast).toHaveBeenCalledWith(said, 1500, false, 'center')
})

test('nothing to copy leaves the clipboard alone', async () => {
  await copyToClipboard('')
  expect(writeClipboard).not.toHaveBeenCalled()
})
