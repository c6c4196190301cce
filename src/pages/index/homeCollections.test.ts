/*
 * Runs the collection loader and the unread counter against an in-memory service that serves
 * slices of `held`. Each test starts with 150 folders, a fresh state and a fresh loader, then
 * changes `space`, `held` or the next answer to provoke one situation.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { fetchWorkspaceList, type WorkspaceListRequest } from '@/common/records/workspaceLists'
import type { ApiResponse } from '@/common/request'
import { createHomeCollectionLoader, createUnreadShareCounter } from './homeCollections'
import { freshCollections } from './homeState'

// With `spy`, the real functions stay in place but can be given single answers, which the folder
// deletion test relies on.
vi.mock('@/common/records/workspaceLists', { spy: true })

const copy = selectHomeTexts('en-US')
const answer = (data: unknown, code = 200): ApiResponse => ({ code, message: '', data })

let state: ReturnType<typeof freshCollections>
let space = { key: '', isLoggedIn: true, isOnline: true }
const fetch = vi.fn<(request: WorkspaceListRequest) => Promise<ApiResponse>>()

/**
 * The callbacks read `space` at the time of the call, so a test can go offline or log out without
 * a new loader.
 */
const setting = {
  identity: () => space.key,
  authorized: () => true,
  loggedIn: () => space.isLoggedIn,
  online: () => space.isOnline,
  copy: () => copy,
  locale: () => 'en-US',
  fetch,
}
let loader: ReturnType<typeof createHomeCollectionLoader>

/** What the service holds of each collection. */
let held: object[]

beforeEach(() => {
  space = { key: 'personal:u1', isLoggedIn: true, isOnline: true }
  held = Array.from({ length: 150 }, (_, index) => ({ public_id: `fld_${index}`, name: 'Talks' }))
  fetch.mockReset()
  fetch.mockImplementation(async ({ page, pageSize }) => {
    // Pages count from 1: page 2 with 20 entries is `slice(20, 40)`.
    const list = held.slice((page - 1) * pageSize, page * pageSize)
    return answer({ list, pagination: { total: held.length, page_size: pageSize } })
  })
  state = freshCollections()
  loader = createHomeCollectionLoader(state, setting)
})

const ids = () => state.folders.map(({ id }) => id)

test('page follows page, and a reload brings back as many entries as were shown, at once', async () => {
  // Without `reset`, a list that isn't ready yet is left alone, so nothing is requested.
  await loader.load('folders')
  expect(fetch).not.toHaveBeenCalled()
  await loader.load('folders', true)
  // Pages of 20: the first load and five more reach 120, hence six requests.
  while (state.folders.length < 120) await loader.load('folders')
  expect(fetch).toHaveBeenCalledTimes(6)

  // 149 entries remain and `fld_0` is gone, so the reload must begin with `fld_1`.
  held.shift()
  const lengths = new Set<number>()
  const fetchPage = fetch.getMockImplementation()
  fetch.mockImplementation(async (request) => {
    // Notes how many entries are visible at each request. Seeing only 120 proves that the old list
    // stands until the new one replaces it in one go.
    lengths.add(state.folders.length)
    return fetchPage?.(request) ?? answer(null, 500)
  })
  await loader.load('folders', true)
  expect([...lengths]).toEqual([120])
  expect(ids()).toHaveLength(149)
  expect(ids()[0]).toBe('fld_1')
  expect(state.status.folders).toMatchObject({ ready: true, hasMore: false, total: 149 })
})

test('what fails keeps the entries, unless the user may not see them any more', async () => {
  await loader.load('folders', true)
  fetch.mockResolvedValueOnce(answer(null, 500))
  await loader.load('folders', true)
  expect(state.status.folders).toMatchObject({ error: 'failed', loading: false })
  expect(ids()).toHaveLength(20)
  // After an error, loading more asks nothing: the count stays at the two reloads.
  await loader.load('folders')
  expect(fetch).toHaveBeenCalledTimes(2)

  space.isOnline = false
  await loader.load('folders', true)
  expect(state.status.folders.error).toBe('offline')
  space.isOnline = true
  // Unlike the 500 above, a 403 empties the list.
  fetch.mockResolvedValueOnce(answer(null, 403))
  await loader.load('folders', true)
  expect(state.status.folders.error).toBe('forbidden')
  expect(ids()).toEqual([])

  space.isLoggedIn = false
  await loader.load('folders', true)
  expect(state.status.folders).toMatchObject({ ready: true, error: 'login' })
})

test('an answer for another space changes nothing', async () => {
  const late = loader.load('folders', true)
  await Promise.resolve()
  space.key = 'team:u1:t1:1'
  // This also forgets the running reload; otherwise the next `load` would join it and wait for the
  // old space's answer.
  loader.invalidate()
  held = [{ public_id: 'fld_team', name: 'Team', file_count: '12' }]
  const current = loader.load('folders', true)
  await Promise.all([late, current])
  expect(state.folders).toEqual([
    expect.objectContaining({ id: 'fld_team', metadata: '12 files', fileCount: 12 }),
  ])
  expect(state.status.folders.loading).toBe(false)
})

test('a received share is known by the share, and opened by its link', async () => {
  const audio_info = {
    public_id: 'aud_1',
    file_name: 'Budget',
    file_url: 'https://a.example/1.mp3',
  }
  // Only the first entry can be listed: the second has an id starting with `aud_`, the third no
  // `share_id`, the fourth no `audio_info`.
  held = [
    { public_id: 'shr_1', share_id: 'link-1', audio_info, is_view: 0, from_user_name: ' David ' },
    { public_id: 'aud_2', share_id: 'link-2', audio_info },
    { public_id: 'shr_3', audio_info },
    { public_id: 'shr_4', share_id: 'link-4' },
  ]
  await loader.load('shared', true)
  expect(state.shared).toEqual([
    expect.objectContaining({
      id: 'shr_1',
      kind: 'shared',
      detailId: 'link-1',
      detailType: 'share',
      unread: true,
      canPlay: true,
      sharedBy: { name: 'David', avatar: '', account: '' },
    }),
  ])
})

test('a folder is deleted only when the service says that it is empty', async () => {
  await loader.load('folders', true)
  // The emptiness check goes through `fetchWorkspaceList` itself, not the `fetch` of the setting,
  // so its answers are queued here, one per call.
  const files = (data: unknown) => vi.mocked(fetchWorkspaceList).mockResolvedValueOnce(answer(data))
  files({ list: [{}] })
  expect(await loader.deleteFolder('fld_1')).toMatchObject({ code: 409 })
  // An empty list without a total proves nothing, so the folder stays. With a total of 0, even as
  // text, the check passes and also corrects the count on the card.
  files({ list: [] })
  expect(await loader.deleteFolder('fld_1')).toMatchObject({ code: 422 })
  files({ list: [], pagination: { total: '0' } })
  expect(await loader.checkFolderEmpty('fld_1')).toMatchObject({ code: 200 })
  expect(state.folders[1]).toMatchObject({ fileCount: 0, metadata: '0 files' })
  expect(await loader.checkFolderEmpty('fld_unknown')).toMatchObject({ code: 403 })
  expect(await loader.createFolder('  ')).toEqual({ code: -1, message: '' })
  space.isOnline = false
  expect(await loader.renameFolder('fld_1', 'x')).toEqual({ code: -1, message: copy.offline })
})

// `test.for` hands over each row as one array, which is why the callback destructures it.
test.for([
  [3.7, 3],
  [-2, 0],
  ['5', undefined],
])('an unread count of %j sets %j', async ([unread_share_count, expected]) => {
  const setCount = vi.fn<(count: number) => void>()
  const profile = async () => answer({ unread_share_count })
  const counter = createUnreadShareCounter({ ...setting, fetch: profile, setCount })
  // Two refreshes at once share one run, so the count is set once at most: 3.7 is rounded down to
  // 3, -2 raised to 0, and the text '5' ignored.
  await Promise.all([counter.refresh(), counter.refresh()])
  expect(setCount.mock.calls).toEqual(expected === undefined ? [] : [[expected]])
})
