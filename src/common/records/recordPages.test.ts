/*
 * Runs the page loader against a fake service and checks both what it asks for and what the list
 * then shows. Tests change `names` to let records come and go, push to `answers` to replace a
 * response, and set `space` to switch the identity or put up an obstacle. One state and one loader
 * serve all tests, so they are cleared before each.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { LoadError } from '../contentLoad'
import type { ApiResponse } from '../request'
import { noteWrite } from '../runningWrites'
import type { HomeListItem } from './homeListItem'
import { createRecordPages, freshRecordPages } from './recordPages'

/** The records of the service; tests change them. */
let names: string[] = []
/**
 * Each request uses up one of them; when none is left, pages are cut from `names` again.
 */
const answers: ApiResponse[] = []
const space = { identity: 'lena', obstacle: '' as LoadError }

const fetchPage = vi.fn<(page: number, pageSize: number) => Promise<ApiResponse>>()
const state = freshRecordPages()
const pages = createRecordPages(state, {
  identity: () => space.identity,
  obstacle: () => space.obstacle,
  fetch: fetchPage,
  // Only the id is filled in, so a title can come from `change` alone. The last test relies on
  // that.
  readEntry: ({ public_id }) => ({ id: String(public_id) }) as HomeListItem,
})

const numbered = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => `aud_${from + index}`)
const shown = () => state.files.map(({ id }) => id)
const asked = () => fetchPage.mock.calls

beforeEach(() => {
  names = numbered(0, 250)
  answers.length = 0
  Object.assign(space, { identity: 'lena', obstacle: '' })
  // Also cancels a load that the last test left underway, so that its answer can't land in this
  // one.
  pages.clear()
  fetchPage.mockReset()
  fetchPage.mockImplementation(async (page, page_size) => {
    const list = names.slice((page - 1) * page_size, page * page_size)
    const pagination = { total: names.length, page_size }
    const data = { list: list.map((public_id) => ({ public_id })), pagination }
    return answers.shift() ?? { code: 200, message: '', data }
  })
})

async function readOn(times: number) {
  while (times--) await pages.loadMore()
}

test('loads one page at a time, to the end', async () => {
  names = numbered(0, 45)
  // The second call gets the promise of the first, so page 1 is asked for once.
  await Promise.all([pages.loadMore(), pages.loadMore()])
  expect(shown()).toEqual(numbered(0, 20))
  // Only two of these five calls send a request: page 3 reaches 60 of 45, `hasMore` turns false
  // and the rest resolve at once.
  await readOn(5)
  expect(shown()).toEqual(names)
  expect(asked()).toEqual([1, 2, 3].map((page) => [page, 20]))
})

test('a reload brings back as many as were shown, all at once, and goes on after them', async () => {
  await readOn(6)
  names = ['new', ...names]
  fetchPage.mockClear()
  const reloading = pages.reload()
  expect(shown()).toEqual(numbered(0, 120))
  await reloading
  // 120 records take two pages of 100, so 200 are there afterwards, and the next page of 20 goes
  // on from 200.
  expect(asked()).toEqual([1, 2].map((page) => [page, 100]))
  expect(shown()).toEqual(names.slice(0, 200))
  await readOn(1)
  expect(shown()).toEqual(names.slice(0, 220))
})

test('what moves up when records go is not left out', async () => {
  await readOn(2)
  const gone = numbered(3, 6)
  names = names.filter((id) => !gone.includes(id))
  // Of 40 records 37 are left, so the next page goes back from 3 to floor(37 / 20) + 1 = 2. Page 2
  // partly repeats what is known, and merging by id keeps it from showing twice.
  pages.remove(gone)
  expect([state.total, state.hasMore]).toEqual([247, true])
  await readOn(2)
  expect(shown()).toEqual(names.slice(0, 60))

  // Nor what was on its way when they went.
  void pages.loadMore()
  // The removal drops the load underway and begins it again. The load reads `state.page` only when
  // it runs: with 59 records left that is page 3, which ends at 60.
  names = names.slice(1)
  pages.remove(['aud_0'])
  await vi.waitFor(() => expect(shown()).toEqual(names.slice(0, 60)))
  expect(state.loading).toBe(false)
})

test('what moves up when others delete records is not left out', async () => {
  await readOn(2)
  names = names.slice(3)
  await readOn(1)
  // One more page of 20 would have ended at 60. The 100 show that the list was read anew in long
  // pages, since the positions behind the 40 known records had shifted.
  expect(shown()).toEqual(names.slice(0, 100))
})

test.each<[what: string, fail: () => void, error: LoadError, kept: number]>([
  ['Without a network', () => (space.obstacle = 'offline'), 'offline', 20],
  ['After a failure', () => answers.push(answer(500)), 'failed', 20],
  ['After an odd answer', () => answers.push(answer(200, { list: null })), 'failed', 20],
  ['Signed out', () => answers.push(answer(401)), 'login', 0],
  ['Without the right', () => answers.push(answer(403)), 'forbidden', 0],
])('%s, a reload says so', async (_, fail, error, kept) => {
  await readOn(1)
  fail()
  expect(await pages.reload()).toBe(false)
  expect([state.error, state.files.length, state.loading]).toEqual([error, kept, false])
  space.obstacle = ''
  names = ['new', ...names]
  // Where records were kept, this repeats the failed reload; where none are left, it restarts the
  // list.
  expect(await pages.retry()).toBe(true)
  expect([state.error, shown()[0]]).toEqual(['', 'new'])
})

test('an empty list may come as none at all', async () => {
  // The total of 0 makes the difference: the same null list without a total counts as a failure in
  // the table above.
  answers.push(answer(200, { list: null, pagination: { total: 0 } }))
  await pages.restart()
  expect([state.ready, state.error, state.hasMore]).toEqual([true, '', false])
})

test('the answer for one space never shows in the next', async () => {
  const loading = pages.loadMore()
  space.identity = 'david'
  pages.clear()
  expect(await loading).toBe(false)
  expect(shown()).toEqual([])
  await readOn(1)
  expect(shown()).toHaveLength(20)
})

function answer(code: number, data: unknown = null): ApiResponse {
  return { code, message: '', data }
}

test('a load undoes nothing that is being written, and looks once more after it', async () => {
  let confirm = () => {}
  // Each call puts a new function into `confirm`, which ends the write noted last.
  const writeNow = () => noteWrite('record:aud_1', new Promise<void>((done) => (confirm = done)))
  writeNow()
  const first = pages.loadMore()
  // An empty screen has nothing to lose, so the first answer shows although a write is still
  // running.
  await vi.waitFor(() => expect(shown()).toEqual(numbered(0, 20)))
  confirm()
  await first

  pages.change('aud_1', { title: 'As the user wrote it' })
  writeNow()
  const again = pages.reload()
  // Two requests came from the first load and its repetition; the third is this reload, whose
  // answer is held back during the write.
  await vi.waitFor(() => expect(asked()).toHaveLength(3))
  expect(state.files[1]?.title).toBe('As the user wrote it')
  confirm()
  expect(await again).toBe(true)
  expect(asked()).toHaveLength(4)
  // The fake service never heard of the title, so its absence proves that the fourth answer was
  // put on the screen.
  expect(state.files[1]?.title).toBeUndefined()
})
