/*
 * Checks the paging of received shares against a service imitated by slicing an array. One of the
 * 70 shares is unreadable, and two are removed between page loads, on the service and in the list
 * alike; all others must still arrive.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { userInfo } from '@/store/userInfo'
import { useReceivedShares } from './useReceivedShares'

vi.mock('@/common/request', { spy: true })

test('a share that can’t be shown hides none of those after it, and removed ones leave no gap', async () => {
  let shares = Array.from({ length: 70 }, (_, index) => ({
    public_id: `shr_${index}`,
    share_id: `key${index}`,
    audio_info: index === 3 ? null : { file_name: `Talk ${index}` },
  }))
  vi.mocked(apiRequest).mockImplementation(async ({ data }) => {
    const { page, page_size } = data as { page: number; page_size: number }
    const list = shares.slice((page - 1) * page_size, page * page_size)
    return { code: 200, message: '', data: { list, total: shares.length } }
  })
  Object.assign(userInfo, { isLogin: true })
  onTestFinished(() => void Object.assign(userInfo, { isLogin: false }))

  const { list, footer, reload, loadMore, remove } = useReceivedShares()
  await reload()
  await loadMore()
  // The first 40 shares have been read, and the one at index 3 has no usable data.
  expect(list.files).toHaveLength(39)
  const gone = ['shr_5', 'shr_6']
  // What follows moves up by two: shr_40 now stands at index 38, within the stretch already read,
  // where a plain next page would miss it.
  shares = shares.filter(({ public_id }) => !gone.includes(public_id))
  remove(gone)
  for (let times = 0; times < 5; times++) await loadMore()
  // 70 shares less two removed and one unreadable.
  expect(list.files).toHaveLength(67)
  expect(footer.value).toBe(2)
})
