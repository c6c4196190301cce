/*
 * These tests drive the cloud list, the status polling and the example records against a made-up
 * service: `held` says which records exist, and the mocked requests answer from it. Lists are
 * loaded by the store's own calls, and the outcome is read from its shared refs, the toasts and
 * the requests it made. That state lives in the module and outlasts a test, so `beforeEach` signs
 * in the same user again and empties list and cache. Many tests turn on order: a request is held
 * open, something else happens, and then the late answer arrives.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { fetchAudioList, fetchAudioStatus } from '@/common/records/recordApi'
import { apiRequest, type ApiResponse } from '@/common/request'
import { noteWrite } from '@/common/runningWrites'
import { showAppToast } from '@/common/toast'
import type { AudioListQuery } from '@/common/types/records'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readStorage, removeStorage } from '@/platform/storage'
import {
  cloudList,
  cloudListFilter,
  CloudListQuery,
  CloudListStatus,
  deleteCloudRecord,
  deleteCloudRecords,
  exampleList,
  forgetCloudList,
  initUserList,
  isCloudListStale,
  loadExampleRecords,
  loadUserListPage,
  lookAtRecord,
  pollingAudioIds,
  resetCloudListQuery,
  resumeStatusPolling,
  stopStatusPolling,
  syncNewestCloudRecord,
} from './userListStore'
import { userInfo } from './userInfo'
import { removeLoginToken, teamSession, workspaceBoot, writeLoginToken } from './workspaceSession'

vi.mock('@/common/records/recordApi')
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast')
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

const cacheKey = 'user_local_list_u1'

/** What the service holds, by number, the newest first. */
let held: number[]
const row = (id: number, more: object = {}) => ({
  id,
  public_id: `aud_${id}`,
  file_name: `Talk ${id}`,
  list_status: 'success',
  ...more,
})

/**
 * Cuts the page out of `held` as it is at the moment of the call. With the usual 45 records, page
 * 2 of 20 is `slice(20, 40)`, ids 80 to 61, with a total of 45.
 */
function pageFor({ page, page_size }: AudioListQuery, rowOf = (id: number): object => row(id)) {
  const list = held.slice((page - 1) * page_size, page * page_size).map(rowOf)
  return answer({ list, pagination: { total: held.length } })
}

const answer = (data: unknown, code = 200): ApiResponse => ({ code, message: '', data })

beforeEach(() => {
  // Comes first, as it also takes away the answers set below and any one-time answers that a test
  // left unused.
  vi.resetAllMocks()
  setAppLocale('en-US')
  vi.mocked(isConnected).mockReturnValue(true)
  vi.mocked(fetchAudioList).mockImplementation(async (query) => pageFor(query))
  // Ids 100 down to 56. In pages of 20 that makes 20, 20 and 5, so the third page is the last.
  held = Array.from({ length: 45 }, (_, index) => 100 - index)
  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  // Account and token repeat those of the login above. A test that changes the login has to change
  // the token in both places.
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', mode: 'choose', status: 'ready' })
  // The cache goes as well as the list, else a reload could show the records of the test before.
  removeStorage(cacheKey)
  forgetCloudList()
})

const shownIds = () => cloudList.value.map(({ id }) => id)

/** The next answer of the service comes when the test says so. */
function holdNextPage() {
  // Does nothing until the request is made, so a test must start its load before it releases the
  // answer.
  let release = () => {}
  vi.mocked(fetchAudioList).mockImplementationOnce((query) => {
    // The page is taken when the request arrives, not when it is released. What a test changes in
    // `held` meanwhile is therefore missing from the late answer, as with a slow network.
    const page = pageFor(query)
    return new Promise((resolve) => (release = () => resolve(page)))
  })
  // Wrapped, because `release` is replaced once the request comes; returning it directly would
  // hand out the empty function.
  return () => release()
}

test('page follows page until all records are there, each once', async () => {
  expect(await initUserList()).toBe(true)
  expect(CloudListStatus.tolowerFlag).toBe(true)
  await loadUserListPage()
  await loadUserListPage()
  expect(shownIds()).toEqual(held)
  expect(CloudListStatus.tolowerFlag).toBe(false)
})

test('what others add or delete moves the rest, and none is left out', async () => {
  await initUserList()
  // Two records come and five go, so the total falls from 45 to 42. Appending the second page to
  // the old 20 would keep deleted records and lack the new ones; a single call has to bring all
  // 42.
  held = [102, 101, ...held.slice(5)]
  await loadUserListPage()
  expect(shownIds()).toEqual(held)
})

test('a reload brings back as many records as were shown, all at once', async () => {
  held = Array.from({ length: 250 }, (_, index) => 1000 - index)
  while (cloudList.value.length < 140) await loadUserListPage()
  held.shift()
  const release = holdNextPage()
  const reload = initUserList()
  // Seven pages of 20 made the 140 records, so the eighth request is the first of the reload.
  // Until it is answered, the old 140 stay on show.
  await vi.waitFor(() => expect(fetchAudioList).toHaveBeenCalledTimes(8))
  expect(shownIds()).toHaveLength(140)
  release()
  expect(await reload).toBe(true)
  // To cover 140 records the reload reads pages of 100, and two of those give 200. The paging then
  // has to go on from there without gap or repeat.
  expect(shownIds()).toEqual(held.slice(0, 200))
  while (CloudListStatus.tolowerFlag) await loadUserListPage()
  expect(shownIds()).toEqual(held)
})

test('a page that answers after a reload, or in another space, is dropped', async () => {
  await initUserList()
  let release = holdNextPage()
  let late = loadUserListPage()
  await initUserList()
  release()
  expect(await late).toBe(false)
  expect(shownIds()).toHaveLength(20)
  expect(CloudListQuery.page).toBe(2)

  release = holdNextPage()
  late = initUserList()
  // A new revision stands for the move to another space. The list has just been emptied, and the
  // late answer must not fill it again.
  teamSession.revision++
  forgetCloudList()
  release()
  expect(await late).toBe(false)
  expect(cloudList.value).toEqual([])
})

test('of those who ask for a reload while one runs, the last one hears that it went well', async () => {
  const release = holdNextPage()
  const asked = [initUserList(), initUserList(), initUserList()]
  CloudListQuery.filename = 'talk'
  // The filter is module state that `beforeEach` doesn't set, so it is cleared here even when the
  // test fails.
  onTestFinished(() => void (CloudListQuery.filename = ''))
  release()
  // The first caller gets the result of the whole run, and the third is the latest to ask; the
  // second was overtaken, hence false. Three calls cost two requests: the held one, and a single
  // rerun with the new filter.
  expect(await Promise.all(asked)).toEqual([true, false, true])
  expect(fetchAudioList).toHaveBeenCalledTimes(2)
  expect(fetchAudioList).toHaveBeenLastCalledWith(expect.objectContaining({ filename: 'talk' }))
})

test('in another space or login, the records show while the list of the last one still hangs', async () => {
  const release = holdNextPage()
  const late = initUserList()
  for (const login of ['another login', 'a third one']) {
    writeLoginToken(login)
    workspaceBoot.token = login
    forgetCloudList()
    expect(await initUserList()).toBe(true)
    expect(shownIds()).toEqual(held.slice(0, 20))
  }
  release()
  expect(await late).toBe(false)
  // The late reload ends without marking the list stale, as that mark now belongs to another
  // space.
  expect(isCloudListStale.value).toBe(false)
  expect(fetchAudioList).toHaveBeenCalledTimes(3)
})

test('without an answer, the records of the last time show', async () => {
  await initUserList()
  await loadUserListPage()
  forgetCloudList()
  vi.mocked(fetchAudioList).mockResolvedValue(answer(null, 500))
  expect(await initUserList()).toBe(false)
  // Two pages were shown, but the cache is written when the list is read from its beginning, so it
  // holds the first 20.
  await vi.waitFor(() => expect(shownIds()).toEqual(held.slice(0, 20)))

  forgetCloudList()
  vi.mocked(isConnected).mockReturnValue(false)
  // Being offline counts as success, unlike the 500 above: the cached records are all that can be
  // had.
  expect(await initUserList()).toBe(true)
  await vi.waitFor(() => expect(shownIds()).toHaveLength(20))
  userInfo.user_id = 'u2'
  await initUserList()
  await vi.waitFor(() => expect(cloudList.value).toEqual([]))
})

test('a new record goes on top at once, but only of a list that begins with the newest', async () => {
  // Before the first page has loaded there is no top to put a record on, so no request is made
  // either.
  expect(await syncNewestCloudRecord('aud_101')).toBe(false)
  expect(fetchAudioList).not.toHaveBeenCalled()
  await initUserList()
  held.unshift(101)
  expect(await syncNewestCloudRecord('aud_101')).toBe(true)
  expect(await syncNewestCloudRecord('aud_100')).toBe(true)
  // Record 100 was in the list already: it is moved to the top, not doubled.
  expect(shownIds().slice(0, 3)).toEqual([100, 101, 99])
  expect(readStorage(cacheKey)).toContain('aud_101')

  const release = holdNextPage()
  const late = syncNewestCloudRecord('aud_101')
  // Sets the list back to its beginning while the request runs, so its answer no longer has a
  // place.
  resetCloudListQuery()
  release()
  expect(await late).toBe(false)
})

test('favourites that can’t be loaded lead back to all records', async () => {
  vi.mocked(fetchAudioList).mockResolvedValueOnce(answer(null, 404))
  cloudListFilter.value = 'collect'
  expect(await loadUserListPage()).toBe(false)
  expect(fetchAudioList).toHaveBeenCalledWith(expect.objectContaining({ is_collect: true }))
  expect(showAppToast).toHaveBeenCalledWith({ title: 'No favorites' })
  expect(cloudListFilter.value).toBe('all')
})

test('records follow the service while they are shown, and the others stay untouched', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  held = [3, 2, 1]
  vi.mocked(fetchAudioList).mockImplementation(async (query) =>
    pageFor(query, (id) => row(id, { list_status: id > 1 ? 'processing' : 'success' })),
  )
  const status = (id: number, list_status: string, ai_title = '') => ({
    public_id: `aud_${id}`,
    list_status,
    ai_title,
  })
  vi.mocked(fetchAudioStatus)
    .mockResolvedValueOnce(answer([status(3, 'success', 'Budget'), status(2, 'processing')]))
    .mockResolvedValueOnce(answer('no list'))
    .mockResolvedValueOnce(answer([status(2, 'failed')]))

  await initUserList()
  const [, second, first] = cloudList.value
  expect(fetchAudioStatus).not.toHaveBeenCalled()
  // Loading the list notes which records are being processed, but nothing is asked until polling
  // is resumed.
  resumeStatusPolling()
  await vi.advanceTimersByTimeAsync(0)
  expect(cloudList.value[0]).toMatchObject({ name: 'Budget', list_status: 'success' })
  // Compared by identity: a record whose status hasn't changed must stay the same object.
  expect(cloudList.value[1]).toBe(second)
  expect(cloudList.value[2]).toBe(first)
  expect(pollingAudioIds.value).toEqual(['aud_2'])

  await vi.advanceTimersByTimeAsync(4999)
  expect(fetchAudioStatus).toHaveBeenCalledTimes(1)
  // Makes 10 seconds in all, enough for two more rounds. The unreadable answer at 5 seconds must
  // not end the polling, and the one at 10 seconds does, as no record is left to wait for.
  await vi.advanceTimersByTimeAsync(5001)
  expect(cloudList.value[1]).toMatchObject({ name: 'Talk 2', list_status: 'failed' })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(fetchAudioStatus).toHaveBeenCalledTimes(3)

  pollingAudioIds.value = ['aud_1']
  vi.mocked(fetchAudioStatus).mockResolvedValueOnce(answer([status(1, 'success', 'Late')]))
  resumeStatusPolling()
  // Stopped after the question was sent but before its answer, which must then change nothing.
  stopStatusPolling()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(cloudList.value[2]).toBe(first)
  expect(fetchAudioStatus).toHaveBeenCalledTimes(4)
})

test('what only the service knows of a record is asked once, and what it says nothing about again', async () => {
  held = [2, 1]
  await initUserList()
  resumeStatusPolling()
  const outputs = [{ key: 'ai_message_count', total: 2 }]
  const asked = { ...row(2), outputs }
  vi.mocked(fetchAudioStatus).mockResolvedValueOnce(answer([asked]))
  for (const id of ['2', 'aud_9']) lookAtRecord(id)
  await vi.waitFor(() => expect(cloudList.value[0]?.outputs).toEqual(outputs))
  // `aud_9` isn't in the list, so nobody goes on waiting for it.
  expect([pollingAudioIds.value, isCloudListStale.value]).toEqual([[], false])

  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.mocked(fetchAudioStatus)
    .mockResolvedValueOnce(answer([]))
    .mockResolvedValueOnce(answer([{ ...row(1), ai_title: 'Late' }]))
  lookAtRecord('aud_1')
  await vi.advanceTimersByTimeAsync(0)
  expect(isCloudListStale.value).toBe(true)
  await vi.advanceTimersByTimeAsync(5000)
  expect(cloudList.value[1]?.name).toBe('Late')

  // Somebody has deleted it: once the list has been loaded anew, nobody asks for it.
  vi.mocked(fetchAudioStatus).mockResolvedValue(answer([]))
  lookAtRecord('aud_1')
  await vi.advanceTimersByTimeAsync(0)
  held = [2]
  await initUserList()
  await vi.advanceTimersByTimeAsync(5000)
  expect(pollingAudioIds.value).toEqual([])

  // The user renames it before the answer comes.
  vi.mocked(fetchAudioStatus)
    .mockImplementationOnce(async () => {
      // The write starts after the question was sent, so the title in this answer may be older
      // than the user's. It is dropped, and the next round 5 seconds later is believed.
      noteWrite('record:aud_2', Promise.resolve())
      return answer([{ ...row(2), ai_title: 'Old' }])
    })
    .mockResolvedValueOnce(answer([{ ...row(2), ai_title: 'New' }]))
  lookAtRecord('aud_2')
  await vi.advanceTimersByTimeAsync(0)
  expect(cloudList.value[0]?.name).toBe('Talk 2')
  await vi.advanceTimersByTimeAsync(5000)
  expect(cloudList.value[0]?.name).toBe('New')
})

test('a deleted record goes, the next page misses none, and busy ones stay', async () => {
  vi.mocked(apiRequest).mockResolvedValue(answer(null))
  await initUserList()
  held = held.filter((id) => id !== 90)
  await deleteCloudRecord(90, 'list')
  expect(showAppToast).toHaveBeenLastCalledWith({ title: 'Deleted' })
  // Without 90, record 80 moves up from the second page to the end of the first. Asking for page 2
  // as before would begin at 79 and leave 80 out.
  while (CloudListStatus.tolowerFlag) await loadUserListPage()
  expect(shownIds()).toEqual(held)

  const [newest, ...others] = cloudList.value
  if (newest) cloudList.value = [{ ...newest, list_status: 'pending' }, ...others]
  vi.mocked(apiRequest).mockClear()
  await deleteCloudRecord(100, 'list')
  // One busy record holds back the whole batch, 99 included.
  await deleteCloudRecords([99, 100])
  expect(apiRequest).not.toHaveBeenCalled()
  expect(shownIds()).toEqual(held)
})

// "Not found", by code or by text in any case, counts as deleted. Record 7 isn't in the list, so
// 99 stays there. A message of the service is shown as it is, but an empty one or a failed request
// gives the general text.
test.for<[code: number, message: string, id: number, toast: string, isGone: boolean]>([
  [404, '', 99, 'Deleted', true],
  [500, 'Record NOT FOUND', 99, 'Deleted', true],
  [500, 'record not found', 7, 'Deleted', false],
  [500, 'Try later', 99, 'Try later', false],
  [500, '', 99, 'Delete failed', false],
  [-1, 'request:fail', 99, 'Delete failed', false],
])('a deletion answered with %i "%s"', async ([code, message, id, title, isGone]) => {
  await initUserList()
  vi.mocked(apiRequest).mockResolvedValue({ code, message, data: null })
  await deleteCloudRecord(id, 'list')
  expect(showAppToast).toHaveBeenLastCalledWith({ title })
  expect(shownIds().includes(99)).toBe(!isGone)
})

test('of several that are deleted, some may be gone already', async () => {
  await initUserList()
  vi.mocked(apiRequest).mockResolvedValueOnce(answer(null, 404)).mockResolvedValue(answer(null))
  held = held.filter((id) => id !== 99)
  await deleteCloudRecords([100, 99, 98])
  // The 404 refuses the batch as a whole, so it is sent again without 99. All three leave the
  // list.
  expect(vi.mocked(apiRequest).mock.calls.map(([{ data }]) => data)).toEqual([
    { audio_ids: [100, 99, 98] },
    { audio_ids: [100, 98] },
  ])
  expect(shownIds()[0]).toBe(97)
  expect(showAppToast).toHaveBeenLastCalledWith({ title: 'Deleted' })
})

test('a list that was asked for before a change undoes nothing', async () => {
  await initUserList()
  const release = holdNextPage()
  const reload = initUserList()
  vi.mocked(apiRequest).mockImplementation(async () => {
    held = held.filter((id) => id !== 100)
    return answer(null)
  })
  await deleteCloudRecord(100, 'list')
  // The held page still contains 100, as it was cut before the deletion. The reload has to notice
  // the overlapping write and read once more.
  release()
  expect(await reload).toBe(true)
  expect(shownIds()[0]).toBe(99)
})

test('examples that could not be loaded are no empty list, and come with another try', async () => {
  // Signed-in users get true at once without a request, so the login has to go first.
  removeLoginToken()
  vi.mocked(apiRequest).mockResolvedValue(answer(null, 500))
  expect(await Promise.all([loadExampleRecords(), loadExampleRecords()])).toEqual([false, false])
  // Calls made while a load runs share it. Once it has failed it is forgotten, which lets the next
  // call try again.
  expect(apiRequest).toHaveBeenCalledOnce()
  vi.mocked(apiRequest).mockResolvedValue(answer({ list: [row(1)] }))
  expect(await loadExampleRecords()).toBe(true)
  expect(exampleList.value).toHaveLength(1)
})
