/*
 * Checks how query texts become a page of five rows.
 */
import { expect, test } from 'vitest'
import { pageOf } from './paging.ts'

const rows = [1, 2, 3, 4, 5]

// Page 9 of size 2 starts at index 16, past the end; "1e1" isn't plain digits and falls back to 1,
// while 999 is capped at 100.
test.each([
  [{}, [1, 2, 3, 4, 5], { total_page: 1, page: 1, page_size: 20 }],
  [{ page: '2', page_size: '2' }, [3, 4], { total_page: 3, page: 2, page_size: 2 }],
  [{ page: '9', page_size: '2' }, [], { total_page: 3, page: 9, page_size: 2 }],
  [{ page: '0', page_size: '-1' }, rows, { total_page: 1, page: 1, page_size: 20 }],
  [{ page: '1e1', page_size: '999' }, rows, { total_page: 1, page: 1, page_size: 100 }],
])('%o asks for %o', (query, list, pagination) => {
  expect(pageOf(rows, query)).toEqual({ list, pagination: { total: 5, ...pagination } })
})
