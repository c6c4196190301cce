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
  /** From 1. Not every entry of a page becomes a row. */
  let nextPage = 1

  /** Brings back as many as are shown, all at once, so that nobody loses their place. */
  async function reload() {
    const isCurrent = runs.start()
    list.footer = 0
    if (list.rows.length === 0) list.status = 'loading'
    if (!userInfo.isLogin) {
      list.status = 'loaded'
      return
    }
    const shown = list.rows.length
    const size = shown > pageSize ? largestPage : pageSize
    const rows: ReceivedShareRow[] = []
    let page = 0
    do {
      const found = await fetchPage(++page, size)
      if (!isCurrent()) return
      if (!found) return fail()
      rows.push(...found.rows)
      hasMore = !found.isEmpty && page * size < found.total
    } while (hasMore && rows.length < shown)
    nextPage = (page * size) / pageSize + 1
    show(rows)
  }

  async function loadMore() {
    if (list.footer !== 0 || !hasMore || !isConnected()) return
    const isCurrent = runs.start()
    list.footer = 1
    const found = await fetchPage(nextPage, pageSize)
    if (!isCurrent()) return
    if (!found) return fail()
    const rows = new Map([...list.rows, ...found.rows].map((row) => [row.id, row]))
    hasMore = !found.isEmpty && nextPage * pageSize < found.total
    nextPage++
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
    // The others have moved up: none of them is to fall between two pages.
    nextPage = Math.min(nextPage, Math.floor(list.rows.length / pageSize) + 1)
  }

  return { list, reload, loadMore, forget, cancel: runs.cancel }
}

async function fetchPage(page: number, size: number) {
  const { code, data } = await fetchWorkspaceList({ resource: 'shared', page, pageSize: size })
  return code === 200 ? readReceivedSharePage(data) : undefined
}
