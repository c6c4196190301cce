/*
 * Keeps the records of the phone and of the service in step with the space, the network and the
 * page's visibility. Loads go through load, where only a run that is still current may settle
 * isLoading and hasFailed. When the space changes, one watcher empties the cloud list at once and
 * another loads anew as soon as the workspace is usable. applyToCloudList needs no instance: it
 * patches the shared list directly.
 */
import { computed, onUnmounted, ref, watch } from 'vue'
import { latestRun } from '@/common/latestRun'
import type { FileActionRequest } from '@/common/records/recordActionApi'
import type { RecordingItem } from '@/common/types/recording'
import { onNetworkChange } from '@/platform/network'
import { onPageHide, onPageShow } from '@/platform/pages/pageLife'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import {
  checkLocalUpload,
  LocalListStore,
  reconcileStuckRecordings,
  reconcileSubmittedRecords,
} from '@/store/listStore'
import { spaceIdentity } from '@/store/spaceIdentity'
import {
  cloudList,
  CloudListStatus,
  exampleList,
  forgetCloudList,
  initUserList,
  loadExampleRecords,
  loadUserListPage,
  resumeStatusPolling,
  stopStatusPolling,
} from '@/store/userListStore'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceUsable } from '@/store/workspaceSession'

/** The records of the phone and of the current space, as long as the page lives. */
export function useRecords() {
  const isLoading = ref(false)
  const hasFailed = ref(false)

  /** What the service has already shows there only. */
  const local = computed(() => {
    // A record of the phone leaves the local list once its public_id turns up in the cloud list.
    // One without a public_id stays until its status is 'success'.
    const known = new Set(cloudList.value.map(({ public_id }) => public_id))
    return LocalListStore.list.filter(
      ({ status, public_id }) => status !== 'success' && !(public_id && known.has(public_id)),
    )
  })
  const cloud = computed(() => (userInfo.isLogin ? cloudList.value : exampleList.value))

  const loads = latestRun(spaceIdentity)
  async function load(loadRecords: () => Promise<unknown>) {
    const isCurrent = loads.start()
    isLoading.value = true
    const answer = await loadRecords()
    // An overtaken run must not touch the flags, since they now belong to the newer one.
    if (!isCurrent()) return
    isLoading.value = false
    // Without a network, the records of the last time are there, and nobody says that it failed.
    hasFailed.value = answer === false || !isConnected()
  }

  const reload = () => load(userInfo.isLogin ? initUserList : loadExampleRecords)

  async function refresh() {
    checkLocalUpload('refresh')
    await reload()
  }

  function loadMore() {
    const hasMore = userInfo.isLogin && cloudList.value.length > 0 && CloudListStatus.tolowerFlag
    // While a load is running, another page would overtake it and its result would be dropped.
    if (hasMore && !isLoading.value) void load(loadUserListPage)
  }

  watch(
    spaceIdentity,
    () => {
      // Being sync, this runs within the change itself, before anything is drawn or loaded for the
      // new space. The flags are reset here because a run that is no longer current returns
      // without doing so.
      forgetCloudList()
      isLoading.value = false
      hasFailed.value = false
    },
    { flush: 'sync' },
  )
  watch(
    () => isWorkspaceUsable() && spaceIdentity(),
    (isUsable) => {
      // The watched value is false or the identity, so a load follows both when the space becomes
      // usable and when it gives way to another.
      if (!isUsable) return
      checkLocalUpload('check')
      resumeStatusPolling()
      void reload()
    },
    { immediate: true },
  )
  watch(cloudList, reconcileSubmittedRecords)
  onPageShow(() => {
    resumeStatusPolling()
    reconcileStuckRecordings()
  })
  onPageHide(stopStatusPolling)
  onUnmounted(stopStatusPolling)
  // A load that ended without a network also counts as failed, so it is made up for as soon as the
  // connection is back.
  onUnmounted(onNetworkChange((now) => void (now.isConnected && hasFailed.value && reload())))

  return { local, cloud, isLoading, hasFailed, refresh, loadMore, reload }
}

/** Shows what an action has done to a record, before any reload. */
export function applyToCloudList(id: string, { action, title, collect }: FileActionRequest) {
  const change: Partial<RecordingItem> | undefined =
    action === 'read'
      ? { is_read: 1 }
      : action === 'rename'
        ? { name: title }
        : action === 'collect'
          ? { is_collect: collect }
          : undefined
  // A new array is assigned even if no record matches, so watchers of cloudList run. An action
  // without a change, other than 'delete', leaves the records as they are.
  cloudList.value = cloudList.value
    .filter(({ public_id }) => action !== 'delete' || public_id !== id)
    .map((record) => (change && record.public_id === id ? { ...record, ...change } : record))
}
