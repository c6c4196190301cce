/*
 * Shares two files, one exactly at the limit of 5 GB and one a byte above it, and expects a record
 * for the first and a toast about the second.
 */
import { expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { fileSize } from '@/platform/files/files'
import { getLastSharedFiles } from '@/platform/plugins/ts-shareReceiver'
import { LocalListStore } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import { checkSharedFiles } from './useShareExtension'

vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/files/files', { spy: true })
vi.mock('@/platform/plugins/ts-shareReceiver')

test('a shared file that is larger than the service takes is not sent in vain', async () => {
  setAppLocale('en-US')
  userInfo.isLogin = true
  const largest = 5 * 2 ** 30
  const sizes = [largest, largest + 1]
  const files = sizes.map((size) => ({ filePath: `/cache/${size}.wav`, isFromPhone: true }))
  // The size is read back from the path: `/cache/5368709120.wav` has 5368709120 bytes.
  vi.mocked(fileSize).mockImplementation((path) => Number(/\d+/.exec(path)))
  // Only the first reading finds files; the check after the import finds none and starts no other.
  vi.mocked(getLastSharedFiles).mockReturnValueOnce(JSON.stringify(files)).mockReturnValue('')
  expect(checkSharedFiles()).toBe(true)
  // Polled, because the import goes on after `checkSharedFiles` has returned.
  await expect
    .poll(() => vi.mocked(showAppToast).mock.calls)
    .toEqual([[{ title: 'Files larger than 5 GB were filtered out (1)' }]])
  expect(LocalListStore.list).toMatchObject([{ size: largest }])
})
