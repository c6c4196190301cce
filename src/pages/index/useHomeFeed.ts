import { computed, onBeforeUnmount, ref, shallowRef, watch, type Ref } from 'vue'
import { fetchUserInfo } from '@/common/account/accountApi'
import { currentLocale, translate } from '@/common/i18n'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import { createFileCardPlayback } from '@/common/records/fileCardPlayback'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { authorizeTeamAction, explainTeamDenial } from '@/common/team/teamAccess'
import { showAppToast } from '@/common/toast'
import { whenOutdated } from '@/common/whenOutdated'
import { useAccountChanges } from '@/hooks/useAccountChanges'
import { useRetryOnline } from '@/hooks/useRetryOnline'
import { onNetworkChange } from '@/platform/network'
import { onPageHide, onPageShow } from '@/platform/pages/pageLife'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { checkLocalUpload } from '@/store/listStore'
import { noteFolderNames } from '@/store/cloudRecords/recordChanges'
import { userInfo } from '@/store/userInfo'
import {
  fetchWorkspaceList,
  forgetCloudList,
  resumeStatusPolling,
  stopStatusPolling,
} from '@/store/userListStore'
import { isWorkspaceUsable, teamSession } from '@/store/workspaceSession'
import { createHomeCollectionLoader, createUnreadShareCounter } from './homeCollections'
import { useHomeFiles } from './homeFiles'
import { isPreviewBetter, loadCachedHomePreview, previewCollections } from './homePreview'
import {
  freshCollections,
  freshStatus,
  selectHomeTab,
  type HomeCollectionsState,
  type HomeTab,
  type WorkspaceTabState,
} from './homeState'

interface Home {
  tabs: WorkspaceTabState
  /** Names the account and the space. */
  identityKey: Ref<string>
  copy: Ref<HomeTexts>
}

/** The collections of the home page, in step with who is signed in and which space is shown. */
export function useHomeFeed({ tabs, identityKey, copy }: Home) {
  const identity = () => identityKey.value
  const state = freshCollections()
  const playback = createFileCardPlayback(identity)
  const files = useHomeFiles({ state, identity, copy, playback })

  const authorized = () => privacyAuthorized.value && isWorkspaceUsable()
  const loggedIn = () => userInfo.isLogin && userInfo.user_id !== ''
  const loader = createHomeCollectionLoader(state, {
    identity,
    authorized,
    loggedIn,
    online: isConnected,
    copy: () => copy.value,
    locale: currentLocale,
    fetch: fetchWorkspaceList,
    authorizeWrite: authorizeTeamAction,
    denied: explainTeamDenial,
  })
  // The cards of records name their folders.
  watch(() => state.folders, noteFolderNames)
  const unreadShares = createUnreadShareCounter({
    identity,
    authorized: () => authorized() && !teamSession.teamId,
    loggedIn,
    online: isConnected,
    fetch: fetchUserInfo,
    setCount: (count) => (userInfo.unread_share_count = count),
  })

  const preview = shallowRef(loadCachedHomePreview(copy.value, currentLocale()))
  const previewState = preview.value && previewCollections(preview.value)
  // It is of the last start: who comes back to the space later has seen what is newer.
  watch(
    () => state.allReady && !state.status.all.error,
    (isKnown) => isKnown && (preview.value = null),
  )
  for (const tab of ['folders', 'favorites', 'shared'] as const) {
    useRetryOnline(state.status[tab], () => loader.load(tab, true))
    // Their cards hold words in the language of before.
    whenOutdated(['language'], () => state.status[tab].ready && void loader.load(tab, true))
  }
  // Records come to stand under another header, also while nobody leaves the page.
  whenOutdated(['midnight'], () => void files.catchUp())
  useAccountChanges(() => {
    if (state.allReady) void files.loadAllFiles(true)
    if (state.status[tabs.homeTab].ready) void loader.load(tabs.homeTab, true)
  })
  const isOnline = ref(isConnected())
  onBeforeUnmount(onNetworkChange((now) => (isOnline.value = now.isConnected)))
  /** What is shown until the space is there; null as soon as the space itself can be shown. */
  const shownPreview = computed(() => {
    void isOnline.value
    return preview.value && isPreviewBetter(preview.value, state) ? preview.value : null
  })
  /** Nothing was kept of the other lists: they say themselves that there is no network. */
  const status = computed(() => {
    const kept = shownPreview.value && previewState
    return kept ? { ...state.status, all: kept.status.all } : state.status
  })
  const collections = computed<HomeCollectionsState>(() => {
    const { all, allReady } = (shownPreview.value && previewState) || state
    return {
      ...state,
      all: [...files.localFiles.value, ...all],
      allReady,
      status: status.value,
    }
  })

  function forgetSpace() {
    playback.reset()
    loader.clear()
    unreadShares.invalidate()
    userInfo.unread_share_count = 0
    if (teamSession.teamId && tabs.homeTab === 'shared') selectHomeTab(tabs, 'all')
    forgetCloudList()
    state.allReady = false
    Object.assign(state.status.all, freshStatus())
  }
  // Nothing of another space is drawn, not even once.
  watch(identityKey, forgetSpace, { flush: 'sync' })

  watch(
    () => authorized() && identityKey.value,
    (isUsable) => {
      if (!isUsable) return
      checkLocalUpload('check')
      resumeStatusPolling()
      if (!state.status[tabs.homeTab].ready) void loader.load(tabs.homeTab, true)
      void files.loadAllFiles(true)
      void unreadShares.refresh()
    },
    { immediate: true },
  )
  /** Also who comes from the to-dos or the assistant sees what others have changed meanwhile. */
  watch(
    () => tabs.activeTab === 'home' && tabs.homeTab,
    (tab) => {
      if (!tab) return
      if (tab === 'all') void files.catchUp()
      void loader.load(tab, true)
      if (tab === 'shared') void unreadShares.refresh()
    },
  )

  onPageShow(() => {
    void loader.load(tabs.homeTab, true)
    void unreadShares.refresh()
    if (!state.allReady && !state.status.all.loading) void files.loadAllFiles(true)
    else void files.catchUp()
    if (loggedIn()) resumeStatusPolling()
  })
  onPageHide(() => {
    unreadShares.invalidate()
    playback.reset()
    stopStatusPolling()
  })
  onBeforeUnmount(() => {
    loader.invalidate()
    unreadShares.invalidate()
    playback.reset()
    stopStatusPolling()
  })

  /** For a pull: `complete` is called when it is over, however it ended. */
  async function refresh({ tab, complete }: { tab: HomeTab; complete: () => void }) {
    const owner = identity()
    const isRefreshed = isWorkspaceUsable() && (await reload(tab))
    complete()
    if (isRefreshed && owner === identity()) {
      showAppToast({ title: translate('index.refreshComplete') })
    }
  }

  async function reload(tab: HomeTab): Promise<boolean> {
    if (tab === 'all') return files.loadAllFiles(true, true)
    await loader.load(tab, true)
    if (tab === 'shared') await unreadShares.refresh()
    const { ready, error } = state.status[tab]
    return ready && !error
  }

  async function loadMore(tab: HomeTab) {
    if (!isWorkspaceUsable()) return
    await (tab === 'all' ? files.loadMoreFiles() : loader.load(tab))
  }

  return {
    /** Of the service; operations change it. */
    state,
    /** What the page shows. */
    collections,
    shownPreview,
    localFiles: files.localFiles,
    present: files.present,
    loadAllFiles: files.loadAllFiles,
    playback,
    loader,
    unreadShares,
    refresh,
    loadMore,
  }
}
