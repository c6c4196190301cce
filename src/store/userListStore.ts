import { createContentLoad } from '@/common/contentLoad'
import { hostFor } from '@/common/hosts'
import { apiRequest } from '@/common/request'
import { watchWrites } from '@/common/runningWrites'
import { isJsonObject } from '@/common/json'
import { readPages, type ListPage } from '@/common/readPages'
import { currentLocale, translate } from '@/common/i18n'
import { mapRemoteRecord } from '@/common/records/mapRemoteRecord'
import { fetchAudioList } from '@/common/records/recordApi'
import { captureWorkspaceContext, isWorkspaceContextCurrent } from '@/common/team/workspaceContext'
import { showAppToast } from '@/common/toast'
import type { RecordingItem } from '@/common/types/recording'
import { pageOf, readAudioListItem } from '@/common/types/records'
import { logFor } from '@/platform/log'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import {
  cloudCacheSeq,
  cloudList,
  cloudListFilter,
  CloudListQuery,
  CloudListStatus,
  exampleRecords,
  listsNewestFirst,
  pageLoads,
  resetCloudListQuery,
  restoreCloudListCache,
  saveCloudListCache,
} from './cloudRecords/cloudList'
import { isCloudListStale } from './cloudRecords/recordChanges'
import {
  pollingAudioIds,
  startStatusPollIfIdle,
  stopStatusPolling,
  trackProcessingRecord,
} from './statusPoll'
import { spaceIdentity } from './spaceIdentity'
import { hasLoginToken } from './userStore'
import { isWorkspaceUsable } from './workspaceSession'

// What most other rooms need of the records at the service.
export {
  cloudCacheSeq,
  cloudList,
  cloudListFilter,
  CloudListQuery,
  CloudListStatus,
  exampleList,
  resetCloudListQuery,
  saveCloudListCache,
} from './cloudRecords/cloudList'
export { fetchFolders, fetchWorkspaceList } from '@/common/records/workspaceLists'
export {
  deleteCloudRecord,
  deleteCloudRecords,
  isAlreadyDeletedAnswer,
} from './cloudRecords/deletion'
export { isCloudListStale } from './cloudRecords/recordChanges'
export * from './statusPoll'

const { log, error } = logFor('store/userListStore')

/** For who goes to another space: what was loaded, or is on its way, belongs to the last one. */
export function forgetCloudList() {
  stopStatusPolling()
  pollingAudioIds.value = []
  cloudCacheSeq.value++
  cloudList.value = []
  resetCloudListQuery()
  cloudListFilter.value = 'all'
  CloudListQuery.is_collect = false
}

let latestReload = 0
let reloading: { space: number; isLoaded: Promise<boolean> } | undefined

/**
 * Loads the records of the current space anew, and shows those of the last time until they are there.
 * Who asks while that runs makes it run once more, as filters may have changed; only the last one to
 * ask hears that it went well. In another space, nobody waits for the list of the last one.
 */
export async function initUserList(): Promise<boolean> {
  if (!isWorkspaceUsable()) return false
  if (!hasLoginToken()) return true
  const reload = ++latestReload
  const space = spaceIdentity()
  if (reloading?.space !== space) {
    reloading = { space, isLoaded: reloadUntilCurrent(space) }
    return reloading.isLoaded
  }
  const isLoaded = await reloading.isLoaded
  return isLoaded && reload === latestReload
}

async function reloadUntilCurrent(space: number): Promise<boolean> {
  try {
    for (;;) {
      const reload = latestReload
      const isLoaded = await loadAnew()
      if (space !== spaceIdentity()) return false
      if (reload === latestReload) return isLoaded
      log('initUserList 条件已变更，按最新筛选重跑')
    }
  } finally {
    if (reloading?.space === space) reloading = undefined
  }
}

/** Whose records the list has from the service, as `spaceIdentity` tells. */
let loadedFor = 0

async function loadAnew() {
  const space = spaceIdentity()
  const shown = loadedFor === space ? cloudList.value.length : 0
  cloudCacheSeq.value++
  if (!shown) restoreCloudListCache(cloudCacheSeq.value)
  resetCloudListQuery()
  if (!isConnected()) return true
  isCloudListStale.value = false
  const isLoaded = await loadUserListPage(shown)
  if (space !== spaceIdentity()) return false
  if (!isLoaded) isCloudListStale.value = true
  // Without an answer, the records of the last time are all there is.
  if (isLoaded) cloudCacheSeq.value++
  return isLoaded
}

/** The most that the service answers with at once. */
const largePageSize = 100

/** What the service counted when the list was read. */
let knownTotal: number | null = null

/**
 * Loads the page that `CloudListQuery` asks for. From the first one on, it loads as many records as
 * the list has shown, and shows them at once: nobody loses their place in it. What the user changes
 * meanwhile is not undone: the list is read once more after that.
 */
export async function loadUserListPage(shown = 0): Promise<boolean> {
  if (!isWorkspaceUsable()) return false
  const isCurrent = pageLoads.start()
  const writes = watchWrites('record')
  const { is_collect: _, ...query } = CloudListQuery
  const wantsFavourites = cloudListFilter.value === 'collect'
  const size = query.page_size
  const known = (query.page - 1) * size
  const wanted = Math.max(shown, known + size)
  const reach = { size, longSize: largePageSize, wanted, known, total: knownTotal }
  const found = await readPages<RecordPage, 'failed'>(async (page, page_size) => {
    const answer = await fetchAudioList({
      ...query,
      page,
      page_size,
      ...(wantsFavourites && { is_collect: true as const }),
    })
    if (!isCurrent()) return 'failed'
    log(`获取数据，第${page}页`, answer.code)
    const read = recordPageIn(answer)
    CloudListStatus.error = read ? null : answer.message
    if (!read) return 'failed'
    return { ...read, more: read.rowCount > 0 && page * page_size < read.total }
  }, reach)
  if (!isCurrent()) return false
  if (found === 'failed') {
    if (wantsFavourites) leaveFavourites()
    return false
  }
  const added = found.pages.flatMap((page) => page.records)
  added.forEach(trackProcessingRecord)
  const records = withoutRepeats(found.isAnew ? [] : cloudList.value, added)

  const isOvertaken = writes.overlapped()
  if (isOvertaken && cloudList.value.length) {
    await writes.ended()
    return isCurrent() && loadUserListPage(shown)
  }
  cloudList.value = records
  knownTotal = found.total
  loadedFor = spaceIdentity()
  if (found.isAnew) saveCloudListCache()
  startStatusPollIfIdle()
  CloudListQuery.page = found.nextPage
  CloudListStatus.tolowerFlag = found.more
  if (!isOvertaken) return true
  await writes.ended()
  if (!isCurrent()) return false
  CloudListQuery.page = 1
  return loadUserListPage(records.length)
}

const readPage = pageOf(readAudioListItem)

interface RecordPage extends ListPage {
  records: RecordingItem[]
}

/** Undefined unless the service answered with records. */
function recordPageIn({ code, data }: { code: number; data: unknown }) {
  if (code !== 200 || !isJsonObject(data)) return undefined
  const { list, rowCount, pagination } = readPage(data)
  // An answer that doesn't speak of pages has all in one.
  const total = pagination.total ?? (data.pagination ? Infinity : 0)
  return {
    records: list.filter(({ public_id }) => public_id).map(mapRemoteRecord),
    rowCount,
    total,
  }
}

function withoutRepeats(known: RecordingItem[], added: RecordingItem[]) {
  const ids = new Set(known.map(({ public_id }) => public_id))
  const isNew = ({ public_id }: RecordingItem) => !ids.has(public_id) && ids.add(public_id)
  return [...known, ...added.filter(isNew)]
}

function leaveFavourites() {
  showAppToast({ title: translate('filter.noCollectContent') })
  CloudListQuery.is_collect = false
  cloudListFilter.value = 'all'
}

const newestRecords = 5

/**
 * Puts a record that the service has just made on top of the list. False when it isn't there now;
 * `initUserList` then finds it.
 */
export async function syncNewestCloudRecord(publicId: string): Promise<boolean> {
  const context = captureWorkspaceContext()
  if (!publicId || !showsNewestFirst()) return false
  const { is_collect: _, ...query } = CloudListQuery
  const answer = await fetchAudioList({ ...query, page: 1, page_size: newestRecords })
  // A reload that began meanwhile may have been answered before the record was made.
  if (!isWorkspaceContextCurrent(context) || !showsNewestFirst()) {
    error('同步最新创建记录失败:', 'the list has changed')
    return false
  }
  const newest = recordPageIn(answer)?.records.find(({ public_id }) => public_id === publicId)
  if (!newest) return false
  cloudList.value = [newest, ...cloudList.value.filter(({ public_id }) => public_id !== publicId)]
  saveCloudListCache()
  trackProcessingRecord(newest)
  startStatusPollIfIdle()
  return true
}

/** Whether the list has begun, and a new recording belongs at its top. */
function showsNewestFirst() {
  const { page, source } = CloudListQuery
  return page > 1 && listsNewestFirst() && (!source || source.includes('recording'))
}

/** They are written in the language of the app. */
const exampleIdentity = () => `${hostFor('api')} ${currentLocale()}`
const { load: loadExamples } = createContentLoad(exampleRecords, {
  identity: exampleIdentity,
  fetch: () => apiRequest({ url: 'api/example-audio-list', method: 'GET' }),
  read: (data) => recordPageIn({ code: 200, data })?.records ?? null,
})
let loadingExamples: { identity: string; load: Promise<boolean> } | undefined

/** Loads what signed-out users see. Resolves with whether it is there. */
export async function loadExampleRecords(): Promise<boolean> {
  if (hasLoginToken()) return true
  const identity = exampleIdentity()
  if (loadingExamples?.identity === identity) return loadingExamples.load
  const load = loadExamples()
  const loading = (loadingExamples = { identity, load })
  const isLoaded = await load
  if (loadingExamples === loading) loadingExamples = undefined
  return isLoaded
}
