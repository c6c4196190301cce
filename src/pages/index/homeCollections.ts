import type { HomeTexts } from '@/common/i18n/homeTexts'
import { countOrZero, finiteNumberOr, isJsonObject } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { mergeById } from '@/common/records/homeListItem'
import type { WorkspaceListRequest } from '@/common/records/workspaceLists'
import type { ApiResponse } from '@/common/request'
import { readFavorites, readFolderItems, readSharedFiles } from './collectionEntries'
import { folderOperations, type FolderRights } from './folderOperations'
import type { HomeCollectionsState, HomeTab } from './homeState'

export interface LoaderSetting extends FolderRights {
  /** Names the account and the space: an answer for another one is stale. */
  identity: () => string
  /** The space may be asked. */
  authorized: () => boolean
  loggedIn: () => boolean
  online: () => boolean
  copy: () => HomeTexts
  locale: () => string
  fetch: (request: WorkspaceListRequest) => Promise<ApiResponse>
}

/** The lists that come by the page; all records of the space have a store of their own. */
export type Collection = Exclude<HomeTab, 'all'>
const collections: Collection[] = ['folders', 'favorites', 'shared']

const resourceFor = (tab: HomeTab) => (tab === 'all' ? undefined : tab)

const pageSize = 20
/** The most that the service answers with at once. */
const largePageSize = 100

/** Fills the folders, the favourites and what others have shared. */
export function createHomeCollectionLoader(state: HomeCollectionsState, setting: LoaderSetting) {
  const { identity, authorized, loggedIn, online, copy, locale, fetch } = setting
  const running = new Map<Collection, { reset: boolean; task: Promise<void> }>()
  /** How long each list was when its last page came. */
  const lengths = new Map<Collection, number>()
  let generation = 0
  /** Answers whether what starts now is still wanted. */
  function startedNow() {
    const [owner, born] = [identity(), generation]
    return () => born === generation && owner === identity()
  }

  /**
   * The next page; after `reset` the collection anew, with as many entries as were shown. Never fails:
   * the status tells how it went.
   */
  async function load(tab: HomeTab, reset = false): Promise<void> {
    const collection = resourceFor(tab)
    if (!collection || !authorized()) return
    const status = state.status[collection]
    if (!loggedIn()) {
      Object.assign(status, { ready: true, error: 'login' })
      return
    }
    const current = running.get(collection)
    if (current && (current.reset || !reset)) return current.task
    const mayGoOn = status.ready && status.hasMore && !status.error
    if (!reset && !mayGoOn) return
    const run = { reset, task: Promise.resolve() }
    running.set(collection, run)
    const isWanted = startedNow()
    const isCurrent = () =>
      isWanted() && authorized() && loggedIn() && running.get(collection) === run
    run.task = loadPages(collection, reset, isCurrent)
    return run.task
  }

  async function loadPages(collection: Collection, reset: boolean, isCurrent: () => boolean) {
    const status = state.status[collection]
    Object.assign(status, { loading: true, error: '' })
    // Who asks again in the same turn makes this load needless.
    await Promise.resolve()
    if (!isCurrent()) return
    const answer = online() ? await fetchPages(collection, reset, isCurrent) : 'offline'
    if (!isCurrent()) return

    if (typeof answer === 'string') {
      status.error = answer
      if (answer === 'login' || answer === 'forbidden') state[collection] = []
    } else {
      const { entries, ...position } = answer
      store(collection, entries, reset)
      Object.assign(status, position)
    }
    Object.assign(status, { ready: true, loading: false })
    running.delete(collection)
  }

  /** The place in a long list is kept: what was shown is there again at once. */
  async function fetchPages(collection: Collection, reset: boolean, isCurrent: () => boolean) {
    const shown = reset ? state[collection].length : 0
    const size = shown > pageSize ? largePageSize : pageSize
    const entries: unknown[] = []
    let page = reset ? 1 : nextPage(collection)
    for (;;) {
      const { code, data } = await fetch({ resource: collection, page, pageSize: size })
      if (code === 401) return 'login'
      if (code === 403) return 'forbidden'
      const answer = code === 200 && readPage(data, page, size)
      if (!answer) return online() ? 'failed' : 'offline'
      entries.push(...answer.entries)
      const { total, hasMore } = answer
      if (!hasMore || entries.length >= shown || !isCurrent()) {
        return { entries, total, hasMore, page: (page * size) / pageSize + 1 }
      }
      page++
    }
  }

  /** What was removed here has moved the rest up: the entry after the last one shown is on a page before. */
  function nextPage(collection: Collection) {
    const removed = Math.max(0, (lengths.get(collection) ?? 0) - state[collection].length)
    return Math.max(1, state.status[collection].page - Math.ceil(removed / pageSize))
  }

  function store(collection: Collection, entries: unknown[], reset: boolean) {
    if (collection === 'folders') {
      state.folders = mergeById(reset ? [] : state.folders, readFolderItems(entries, copy()))
    } else {
      const read = collection === 'shared' ? readSharedFiles : readFavorites
      state[collection] = mergeById(reset ? [] : state[collection], read(entries, copy(), locale()))
    }
    lengths.set(collection, state[collection].length)
  }

  /** Drops whatever is on its way. */
  function invalidate() {
    generation++
    running.clear()
    for (const collection of collections) state.status[collection].loading = false
  }

  const folders = folderOperations(state, setting, {
    startedNow,
    reloadFolders() {
      running.delete('folders')
      return load('folders', true)
    },
  })

  return { load, ...folders, invalidate, resourceFor }
}

function readPage(data: unknown, page: number, size: number) {
  if (!isJsonObject(data)) return undefined
  const { list, pagination } = data
  if (list !== undefined && list !== null && !Array.isArray(list)) return undefined
  const entries: unknown[] = list ?? []
  const { total, page_size } = isJsonObject(pagination) ? pagination : data
  const isCounted = total !== undefined && total !== null
  const hasMore = isCounted
    ? page * (countOrZero(page_size) || size) < countOrZero(total)
    : entries.length >= size
  return { entries, total: countOrZero(total), hasMore: entries.length > 0 && hasMore }
}

export interface CounterSetting {
  identity: () => string
  /** Only the personal space has shares. */
  authorized: () => boolean
  loggedIn: () => boolean
  online: () => boolean
  /** The profile of the user holds the count. */
  fetch: () => Promise<ApiResponse>
  setCount: (count: number) => void
}

/** Keeps the number of shares that the user hasn't seen yet. */
export function createUnreadShareCounter(setting: CounterSetting) {
  const { identity, authorized, loggedIn, online, fetch, setCount } = setting
  const runs = latestRun(identity)
  let running: Promise<void> | undefined

  async function refresh() {
    if (!authorized() || !loggedIn() || !online()) return
    running ??= count()
    await running
  }

  async function count() {
    const isCurrent = runs.start()
    await Promise.resolve()
    if (!isCurrent()) return
    const { code, data } = await fetch()
    if (!isCurrent()) return
    running = undefined
    const unread = isJsonObject(data) ? finiteNumberOr(data.unread_share_count, NaN) : NaN
    if (code !== 200 || !authorized() || !loggedIn() || Number.isNaN(unread)) return
    setCount(Math.max(0, Math.floor(unread)))
  }

  function invalidate() {
    runs.cancel()
    running = undefined
  }

  return { refresh, invalidate }
}
