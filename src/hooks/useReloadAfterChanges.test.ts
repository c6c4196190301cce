import { expect, test, vi } from 'vitest'
import { openPage, openPages } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { recordChangeCount } from '@/store/cloudRecords/recordChanges'
import { pageOf, startPages } from '@/testing/pages'
import { useReloadAfterChanges } from './useReloadAfterChanges'

const reload = vi.fn<() => void>()
const list = { setup: () => (useReloadAfterChanges(reload), () => 'records') }
await startPages([
  pageOf('/pages/search/index', list, { isEntry: true }),
  pageOf('/pages/detail/index', () => 'a record'),
])

async function visitRecord(change: () => void) {
  await openPage('/pages/detail/index')
  change()
  pressBack()
  await vi.waitUntil(() => openPages().length === 1)
}

test('a list is loaded again after a change on another page, not after its own', async () => {
  recordChangeCount.value++
  await visitRecord(() => {})
  expect(reload).not.toHaveBeenCalled()
  await visitRecord(() => recordChangeCount.value++)
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce())
  await visitRecord(() => {})
  expect(reload).toHaveBeenCalledOnce()
})
