/*
 * Loads the shares a user has received page by page and turns the paging state into what a list
 * shows. The shared paging code keeps the rows, the error and whether more is to come; this code
 * supplies the request and the row reader, adds a toast on failure and guards against loading more
 * twice at once.
 */
import { computed, ref, shallowReactive } from 'vue'
import { translate } from '@/common/i18n'
import { createRecordPages, freshRecordPages } from '@/common/records/recordPages'
import { fetchWorkspaceList } from '@/common/records/workspaceLists'
import { showAppToast } from '@/common/toast'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { readReceivedShareRow, type ReceivedShareRow } from './receivedShareRow'

/** What others shared with the user, page by page. */
export function useReceivedShares() {
  const list = shallowReactive(freshRecordPages<ReceivedShareRow>())
  const pages = createRecordPages(list, {
    identity: spaceIdentity,
    // Being signed out is named before being offline, and hasFailed leaves it out, so who is
    // signed out sees no failure.
    obstacle: () => (!userInfo.isLogin ? 'login' : !isConnected() ? 'offline' : ''),
    fetch: (page, pageSize) => fetchWorkspaceList({ resource: 'shared', page, pageSize }),
    readEntry: readReceivedShareRow,
    content: 'share',
  })
  /** Who is signed out has none. */
  const hasFailed = computed(() => list.error !== '' && list.error !== 'login')
  const isLoadingMore = ref(false)

  // Toasts only when rows are already on screen. For an empty list the failure is left to
  // hasFailed.
  async function load(ask: () => Promise<boolean>): Promise<boolean> {
    const isLoaded = await ask()
    if (hasFailed.value && list.files.length)
      showAppToast({ title: translate('menu.checkNetworkText') })
    return isLoaded
  }

  const retry = () => load(pages.retry)

  async function loadMore() {
    // An error lets this go on even when hasMore is false, as otherwise a failed load could not be
    // repeated from here.
    if (isLoadingMore.value || !(list.hasMore || list.error)) return
    isLoadingMore.value = true
    // After an error the failed load is repeated before any further page is asked for.
    await (list.error ? retry() : load(pages.loadMore))
    isLoadingMore.value = false
  }

  /** What the foot of the list says: see `refresh-bottom`. */
  const footer = computed(() => {
    // 1 while more is loading, 2 when there are rows and no more to come, else 0. An empty list
    // gives 0, not 2.
    if (isLoadingMore.value) return 1
    return list.files.length && !list.hasMore ? 2 : 0
  })

  const { restart, remove, cancel } = pages
  return {
    list,
    hasFailed,
    footer,
    // Reload and restart go through load for its toast, while remove and cancel are handed out as
    // they are.
    reload: () => load(pages.reload),
    restart: () => load(restart),
    retry,
    loadMore,
    remove,
    cancel,
  }
}
