import type { HomeTexts } from '@/common/i18n/homeTexts'
import type { LoadError } from '@/common/contentLoad'
import { finiteNumberOr, isJsonObject } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { recordToHomeListItem } from '@/common/records/homeListItem'
import type { FileActionRequest } from '@/common/records/recordActionApi'
import { createRecordPages } from '@/common/records/recordPages'
import type { WorkspaceListRequest } from '@/common/records/workspaceLists'
import type { ApiResponse } from '@/common/request'
import { followRecords } from '@/store/cloudRecords/recordChanges'
import { readFolderItem, readSharedFile } from './collectionEntries'
import { folderOperations, type FolderRights } from './folderOperations'
import type { Collection, HomeCollectionsState, HomeTab } from './homeState'

interface LoaderSetting extends FolderRights {
  /** Names the account and the space: an answer for another one is stale. */
  identity: () => unknown
  /** The space may be asked. */
  authorized: () => boolean
  loggedIn: () => boolean
  online: () => boolean
  copy: () => HomeTexts
  locale: () => string
  fetch: (request: WorkspaceListRequest) => Promise<ApiResponse>
}

const resourceFor = (tab: HomeTab) => (tab === 'all' ? undefined : tab)

/** Fills the folders, the favourites and what others have shared. */
export function createHomeCollectionLoader(state: HomeCollectionsState, setting: LoaderSetting) {
  const { identity, authorized, loggedIn, online, copy, locale, fetch } = setting
  const sourceOf = (resource: Collection, content: string) => ({
    identity,
    obstacle: () => (!loggedIn() ? 'login' : online() ? '' : 'offline') as LoadError,
    fetch: (page: number, pageSize: number) => fetch({ resource, page, pageSize }),
    content,
  })
  const pages = {
    folders: createRecordPages(state.status.folders, {
      ...sourceOf('folders', 'folder'),
      readEntry: (entry) => readFolderItem(entry, copy()),
    }),
    favorites: createRecordPages(state.status.favorites, {
      ...sourceOf('favorites', 'record'),
      readEntry: (entry) => recordToHomeListItem(entry, copy(), locale()),
    }),
    shared: createRecordPages(state.status.shared, {
      ...sourceOf('shared', 'share'),
      readEntry: (entry) => readSharedFile(entry, copy(), locale()),
    }),
  }

  followRecords(pages.favorites)

  /** Whoever asks for a list anew while it comes anew waits for the same one. */
  const reloads = new Map<Collection, Promise<unknown>>()

  /**
   * The next page; after `reset` the collection anew, with as many entries as were shown. Never fails:
   * the status tells how it went.
   */
  async function load(tab: HomeTab, reset = false): Promise<void> {
    const collection = resourceFor(tab)
    if (!collection || !authorized()) return
    if (!reset) {
      if (state.status[collection].ready) await pages[collection].loadMore()
      return
    }
    const running = reloads.get(collection) ?? pages[collection].reload()
    reloads.set(collection, running)
    await running
    if (reloads.get(collection) === running) reloads.delete(collection)
  }

  /** What is no favourite any more leaves them. */
  function applyFileChange(id: string, request: FileActionRequest) {
    if (request.collect === false) pages.favorites.remove([id])
  }

  /** Drops whatever is on its way. */
  function invalidate() {
    reloads.clear()
    for (const { cancel } of Object.values(pages)) cancel()
  }

  /** For another space. */
  function clear() {
    reloads.clear()
    for (const { clear: clearPages } of Object.values(pages)) clearPages()
  }

  return {
    load,
    applyFileChange,
    removeShared: pages.shared.remove,
    ...folderOperations(state, pages.folders, setting),
    invalidate,
    clear,
    resourceFor,
  }
}

interface CounterSetting {
  identity: () => unknown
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
