/*
 * Opens a detail page over a list and goes back, twice, counting how often the list is reloaded.
 */
import { expect, test, vi } from 'vitest'
import { openPage, openPages } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { pageOf, startPages } from '@/testing/pages'
import { useReloadAfterChanges } from './useReloadAfterChanges'

const reload = vi.fn<() => void>()
const list = { setup: () => (useReloadAfterChanges(reload), () => 'records') }
await startPages([
  pageOf('/pages/search/index', list, { isEntry: true }),
  pageOf('/pages/detail/index', () => 'a record'),
])

test('a list is loaded again whenever its reader comes back to it', async () => {
  expect(reload).not.toHaveBeenCalled()
  for (const visits of [1, 2]) {
    await openPage('/pages/detail/index')
    // Leaving must not reload: on the first visit the count is still 0 here and 1 after the way
    // back, on the second 1 and then 2.
    expect(reload).toHaveBeenCalledTimes(visits - 1)
    pressBack()
    await vi.waitUntil(() => openPages().length === 1)
    await vi.waitFor(() => expect(reload).toHaveBeenCalledTimes(visits))
  }
})
