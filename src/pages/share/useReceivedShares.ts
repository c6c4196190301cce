import { reactive } from 'vue'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { fetchWorkspaceList } from '@/common/records/workspaceLists'
import { showAppToast } from '@/common/toast'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import { readReceivedSharePage, type ReceivedShareRow } from './receivedShareRow'

interface ReceivedShares {
  rows: ReceivedShareRow[]
  /** What the foot of the list says: see `refresh-bottom`. */
  footer: 0 | 1 | 2
  /** "loading" until it is known whether there are any. */
  status: 'loading' | 'loaded' | 'failed'
}

const pageSize = 20
/** The most that the service gives at once. */
const largestPage = 100

/** What others shared with the user, page by page. `onLoaded` hears of each page. */
export function useReceivedShares(onLoaded: () => void) {
  const list = reactive<ReceivedShares>({ rows: [], footer: 0, status: 'loading' })
  const runs = latestRun(() => userInfo.user_id)
  let hasMore = false

  /** Brings back as many as are shown, all at once, so that nobody loses their place. */
  async function reload() {
    const isCurrent = runs.start()
    list.footer = 0
    if (!userInfo.isLogin) {
      list.status = 'loaded'
      return
    }
    const wanted = Math.max(list.rows.length, pageSize)
    const size = wanted > pageSize ? largestPage : pageSize
    const rows: ReceivedShareRow[] = []
    for (let page = 1; rows.length < wanted; page++) {
      const found = await fetchPage(page, size)
      if (!isCurrent()) return
      if (!found) return fail()
      rows.push(...found.rows)
      hasMore = !found.isEmpty && page * size < found.total
      if (!hasMore) break
    }
    show(rows)
  }

  async function loadMore() {
    if (list.footer !== 0 || !hasMore || !isConnected()) return
    const isCurrent = runs.start()
    list.footer = 1
    // What came or went meanwhile moves the pages: some rows come twice, none is left out.
    const page = Math.floor(list.rows.length / pageSize) + 1
    const found = await fetchPage(page, pageSize)
    if (!isCurrent()) return
    if (!found) return fail()
    const rows = new Map([...list.rows, ...found.rows].map((row) => [row.id, row]))
    hasMore = rows.size > list.rows.length && page * pageSize < found.total
    show([...rows.values()])
  }

  function show(rows: ReceivedShareRow[]) {
    list.rows = rows
    list.status = 'loaded'
    list.footer = hasMore || rows.length === 0 ? 0 : 2
    onLoaded()
  }

  /** What is shown stays. */
  function fail() {
    list.footer = 0
    list.status = 'failed'
    showAppToast({ title: translate('menu.checkNetworkText') })
  }

  function forget(ids: string[]) {
    list.rows = list.rows.filter(({ id }) => !ids.includes(id))
  }

  return { list, reload, loadMore, forget, cancel: runs.cancel }
}

async function fetchPage(page: number, size: number) {
  const { code, data } = await fetchWorkspaceList({ resource: 'shared', page, pageSize: size })
  return code === 200 ? readReceivedSharePage(data) : undefined
}
