/*
 * Runs `readPages` against a list in memory that `othersChange` may alter after each answer is
 * made, so that a count goes stale between two reads. `beforeEach` restores a quiet list of 100.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { readPages } from './readPages'

/** The list at the service; others change it. */
let list: number[] = []
let othersChange = () => {}

const read = vi.fn<(page: number, size: number) => Promise<{ entries: number[] } & Told>>()
interface Told {
  total: number
  more: boolean
}

beforeEach(() => {
  list = Array.from({ length: 100 }, (_, index) => index)
  othersChange = () => {}
  read.mockReset()
  read.mockImplementation(async (page, size) => {
    const entries = list.slice((page - 1) * size, page * size)
    const answer = { entries, total: list.length, more: page * size < list.length }
    othersChange()
    return answer
  })
})

async function entriesRead(reach: Parameters<typeof readPages>[1]) {
  const { pages, ...rest } = await readPages(read, reach)
  return { entries: pages.flatMap(({ entries }) => entries), ...rest }
}

test('a further page comes alone, unless others have moved what is on it', async () => {
  const next = { size: 10, longSize: 50, known: 20, wanted: 30, total: 100 }
  expect(await entriesRead(next)).toEqual({
    entries: list.slice(20, 30),
    isAnew: false,
    more: true,
    total: 100,
    nextPage: 4,
  })
  // Page 3 now tells 97 instead of the known 100, so reading starts over. As 30 wanted exceeds the
  // size of 10, a single page of 50 is read, and page 6 of ten comes next.
  list = list.slice(3)
  expect(await entriesRead(next)).toEqual({
    entries: list.slice(0, 50),
    isAnew: true,
    more: true,
    total: 97,
    nextPage: 6,
  })
})

test('what others delete between two pages costs no other entry', async () => {
  othersChange = () => {
    // Entry 40 slides to the end of page 2, which has been read already. Page 3 then counts 99
    // rather than 100, and the second try reads everything.
    if (read.mock.calls.length === 2) list = list.slice(1)
  }
  expect((await entriesRead({ size: 20 })).entries).toEqual(list)
})

test('a list that others change all the time is read all the same', async () => {
  othersChange = () => (list = list.slice(1))
  const { entries, more } = await entriesRead({ size: 20 })
  // The first two tries stop at their second page; the third ignores the count and goes on to the
  // end. That makes 2 + 2 + 5 = 9 reads and 92 entries.
  expect(entries.length).toBeGreaterThan(70)
  expect(more).toBe(false)
  expect(read.mock.calls.length).toBeLessThan(12)
})
