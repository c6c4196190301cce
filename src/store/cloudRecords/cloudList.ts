import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { freshContent } from '@/common/contentLoad'
import { isJsonObject } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { storedText } from '@/common/storedText'
import { readRecordingItem, type RecordingItem } from '@/common/types/recording'
import { logFor } from '@/platform/log'
import { writeStorage } from '@/platform/storage'
import { spaceIdentity } from '../spaceIdentity'
import { userInfo } from '../userInfo'
import { currentLocalListKey } from '../workspaceSession'

const { error } = logFor('store/userListStore')

/**
 * The records of the current space, as far as they are loaded. There may be thousands: a change
 * replaces the list and the records that it concerns, and leaves all others the same objects.
 */
export const cloudList = shallowRef<RecordingItem[]>([])

/** The records that signed-out users see. */
export const exampleRecords = shallowReactive(freshContent<RecordingItem[]>([]))
export const exampleList = computed(() => exampleRecords.value)

/** "collect" shows the favourites only. */
export const cloudListFilter = ref<'all' | 'collect'>('all')

const firstPage = {
  page: 1,
  page_size: 20,
  status: '',
  start_time: '',
  end_time: '',
  source: '',
  sort_order: 'desc',
}

/** Asks for the next page. */
export const CloudListQuery = reactive({ ...firstPage, filename: '', is_collect: false })

export const CloudListStatus = reactive({
  /** More pages may follow. */
  tolowerFlag: true,
  loading: false,
  error: null as string | null,
})

/** Loads of pages: a later one, or a new beginning, makes the earlier ones stale. */
export const pageLoads = latestRun(spaceIdentity)

/** The next load starts at the first page, without filters. */
export function resetCloudListQuery() {
  pageLoads.cancel()
  Object.assign(CloudListQuery, firstPage)
  CloudListStatus.tolowerFlag = true
}

/** Whether the newest records are on top, wherever they come from. */
export function listsNewestFirst(): boolean {
  const { status, start_time, end_time, filename, sort_order } = CloudListQuery
  const isFiltered = cloudListFilter.value === 'collect' || status || start_time || end_time
  return !isFiltered && !filename && sort_order === 'desc'
}

/** Grows to keep a cached page that has not shown yet from showing at all. */
export const cloudCacheSeq = ref(0)

/** A quick answer of the service comes first: then nobody sees the older page flash by. */
const restoreDelay = 30
const cachedRecords = 20

/** Keeps the first records for the next start, which may be offline. */
export function saveCloudListCache() {
  // Until it is known whose records these are, or when some are left out, the kept ones are better.
  if (!userInfo.user_id || !listsNewestFirst() || CloudListQuery.source) return
  const first = cloudList.value.slice(0, cachedRecords)
  writeStorage(currentLocalListKey(userInfo.user_id), JSON.stringify(first))
}

/** Shows the records that were kept, unless `cloudCacheSeq` has left `seq` behind by then. */
export function restoreCloudListCache(seq: number) {
  const owner = spaceIdentity()
  const key = currentLocalListKey(userInfo.user_id)
  setTimeout(() => {
    if (seq === cloudCacheSeq.value && owner === spaceIdentity()) cloudList.value = cachedList(key)
  }, restoreDelay)
}

function cachedList(key: string): RecordingItem[] {
  const text = storedText(key)
  if (!text) return []
  try {
    const records: unknown = JSON.parse(text)
    if (!Array.isArray(records)) throw new TypeError('no list')
    return records
      .filter(isJsonObject)
      .map(readRecordingItem)
      .filter(({ public_id }) => public_id)
  } catch (failure) {
    error('解析本地记录列表失败:', failure)
    return []
  }
}
