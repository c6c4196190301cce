import { watch, type Ref } from 'vue'
import { currentLocale, translate } from '@/common/i18n'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import { latestRun } from '@/common/latestRun'
import type { createFileCardPlayback } from '@/common/records/fileCardPlayback'
import { toHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import { toLocalListItem } from '@/common/records/localListItem'
import { presentRecordStatus } from '@/common/records/recordStatus'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { showAppToast } from '@/common/toast'
import type { RecordingItem } from '@/common/types/recording'
import { useRetryOnline } from '@/hooks/useRetryOnline'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { reconcileSubmittedRecords } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import {
  cloudList,
  cloudListFilter,
  CloudListQuery,
  CloudListStatus,
  exampleList,
  initUserList,
  isCloudListStale,
  loadExampleRecords,
  loadUserListPage,
} from '@/store/userListStore'
import { isWorkspaceUsable } from '@/store/workspaceSession'
import type { HomeCollectionsState, PresentedFile } from './homeState'
import { useLocalFiles } from './localFiles'

/** In ms. */
const listLasts = 60_000

interface Home {
  state: HomeCollectionsState
  /** Names the account and the space. */
  identity: () => unknown
  copy: Ref<HomeTexts>
  playback: ReturnType<typeof createFileCardPlayback>
}

/** All records of the phone and of the current space, as long as the page lives. */
export function useHomeFiles({ state, identity, copy, playback }: Home) {
  const { localRecords, localFiles, withProgress } = useLocalFiles(copy)

  watch(
    [() => (userInfo.isLogin ? cloudList.value : exampleList.value), copy],
    ([records]) => {
      state.all = toItems(records, copy.value)
      if (userInfo.isLogin) reconcileSubmittedRecords(cloudList.value)
    },
    // What belongs to another space is gone before anything is drawn.
    { immediate: true, flush: 'sync' },
  )

  const loads = latestRun(identity)
  let loadedAt = 0

  /** Resolves with whether the list is up to date now. */
  async function loadAllFiles(reset = false, fromPull = false): Promise<boolean> {
    const status = state.status.all
    if (!privacyAuthorized.value || !isWorkspaceUsable()) return false
    if (status.loading && !reset) return false
    const isCurrent = loads.start()
    Object.assign(status, { loading: true, error: '' })
    // Without a network, what is shown is from the last time.
    const isLoaded = ((await loadRecords(reset, fromPull)) || isReplaced()) && isConnected()
    if (!isCurrent()) return false
    state.allReady = true
    Object.assign(status, {
      ready: true,
      loading: false,
      hasMore: userInfo.isLogin && CloudListStatus.tolowerFlag,
      error: isLoaded ? '' : isConnected() ? 'failed' : 'offline',
    })
    if (isLoaded) loadedAt = Date.now()
    if (!isLoaded && fromPull) showAppToast({ title: copy.value.loadFilesFailed })
    return isLoaded
  }

  /** After changes on other pages, and after a while: the user has other phones, and a team other members. */
  async function catchUp() {
    const isOld = Math.abs(Date.now() - loadedAt) > listLasts
    const isDue = state.allReady && !state.status.all.loading && isConnected()
    if (isDue && (isOld || isCloudListStale.value)) await loadAllFiles(true)
  }

  async function loadMoreFiles() {
    const { error, hasMore } = state.status.all
    if (userInfo.isLogin && state.allReady && !error && hasMore) await loadAllFiles()
  }

  useRetryOnline(state.status.all, () => loadAllFiles(true))

  /** With what changes by the second: only the records that are drawn need it. */
  function present(item: HomeListItem): PresentedFile {
    return playback.present(presentRecordStatus(withProgress(item), { text: translate }))
  }

  // Once a record is uploaded, another card stands for it, and goes on playing.
  watch(localRecords, (records, before) => {
    const remaining = new Set(records)
    for (const record of before.filter((one) => !remaining.has(one))) {
      const successor = state.all.find(({ id }) => id === record.public_id)
      playback.handOver(toLocalListItem(record, {}, copy.value), successor)
    }
  })

  return { localFiles, loadAllFiles, loadMoreFiles, catchUp, present }
}

/** Another load has taken the place of this one, which is no failure. */
const isReplaced = () => userInfo.isLogin && CloudListStatus.error === null

async function loadRecords(reset: boolean, fromPull: boolean): Promise<boolean> {
  if (!userInfo.isLogin) {
    return (!fromPull && exampleList.value.length > 0) || loadExampleRecords()
  }
  cloudListFilter.value = 'all'
  CloudListQuery.is_collect = false
  return reset ? initUserList() : loadUserListPage()
}

/** In ms: then, records may have come to stand under another header. */
const itemsLast = 60 * 60 * 1000
let items = new WeakMap<RecordingItem, HomeListItem>()
let itemsAreIn: HomeTexts | undefined
let itemsAreOf = 0

/** A record that hasn't changed stays the same item: a long list grows at the cost of the new page. */
function toItems(records: readonly RecordingItem[], copy: HomeTexts): HomeListItem[] {
  const now = Date.now()
  if (itemsAreIn !== copy || Math.abs(now - itemsAreOf) > itemsLast) {
    items = new WeakMap()
    itemsAreIn = copy
    itemsAreOf = now
  }
  const locale = currentLocale()
  return records
    .map((record) => {
      const known = items.get(record)
      if (known) return known
      const item = toHomeListItem(record, copy, locale, now)
      items.set(record, item)
      return item
    })
    .filter(({ id }) => id)
}
