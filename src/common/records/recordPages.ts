import { loadErrorOf, type LoadError } from '../contentLoad'
import { countOrNull, countOrZero, isJsonObject, type JsonObject } from '../json'
import { latestRun } from '../latestRun'
import { readPages, type ListPage } from '../readPages'
import type { ApiResponse } from '../request'
import { watchWrites } from '../runningWrites'
import { classifyListEmptiness } from './folderApi'
import { mergeById, type HomeListItem } from './homeListItem'

/**
 * A list of the service, as far as it is loaded. There may be thousands of records: keep it
 * `shallowReactive`.
 */
export interface RecordPages<Entry = HomeListItem> {
  files: readonly Entry[]
  loading: boolean
  /** A load has ended since the list was last emptied. */
  ready: boolean
  /** Why the last load failed. The records that were there before it stay. */
  error: LoadError
  /** To be asked for next, from 1. */
  page: number
  /** As many as the service has. */
  total: number
  hasMore: boolean
}

export const freshRecordPages = <Entry = HomeListItem>(): RecordPages<Entry> => ({
  files: [],
  loading: false,
  ready: false,
  error: '',
  page: 1,
  total: 0,
  hasMore: true,
})

/** Of the chosen ones, those that are still in the list: others may have taken some away. */
export function stillThere(
  chosen: Iterable<string>,
  files: readonly { id: string }[],
): readonly string[] {
  const ids = new Set(files.map(({ id }) => id))
  return [...chosen].filter((id) => ids.has(id))
}

interface Source<Entry> {
  /** Answers for another one are dropped. */
  identity: () => unknown
  /** Why there is no use in asking now. */
  obstacle: () => LoadError
  fetch: (page: number, pageSize: number) => Promise<ApiResponse>
  /** `place` names the entry within the list. */
  readEntry: (entry: JsonObject, place: string) => Entry | null
  /** As writes to it are named, if not "record" for "record:aud_1". */
  content?: string
  pageSize?: number
}

interface EntryPage<Entry> extends ListPage {
  files: Entry[]
}

interface Loaded<Entry> {
  files: Entry[]
  total: number
  hasMore: boolean
  nextPage: number
}

type Load<Entry> = (isCurrent: () => boolean) => Promise<Loaded<Entry> | LoadError>

/** A long list is there again after few of them. */
const reloadedPageSize = 100

/**
 * Loads a list page by page, so that nobody who reads it loses their place. Each load resolves with
 * whether it has brought what the user waits for.
 */
export function createRecordPages<Entry extends { id: string | number } = HomeListItem>(
  state: RecordPages<Entry>,
  source: Source<Entry>,
) {
  const { pageSize = 20 } = source
  const loads = latestRun(source.identity)
  let underway: Promise<boolean> | undefined
  let lastLoad: Load<Entry> = (isCurrent) => loadUpTo(0, isCurrent)

  /** The next page. Who asks while it comes waits for the same one. */
  function loadMore(): Promise<boolean> {
    if (underway) return underway
    if (!state.hasMore || state.error) return Promise.resolve(false)
    return begin((isCurrent) => {
      const known = (state.page - 1) * pageSize
      return loadUpTo(known + pageSize, isCurrent, known)
    })
  }

  /** As many records as are shown now, which stay until all the new ones are there. */
  function reload(): Promise<boolean> {
    return begin((isCurrent) => loadUpTo(state.files.length, isCurrent))
  }

  /** For a reader at the top, who wants the latest: the first page takes the place of all others. */
  function refresh(): Promise<boolean> {
    return begin((isCurrent) => loadUpTo(0, isCurrent))
  }

  /** Another list: nothing of the last one is to be seen. */
  function restart(): Promise<boolean> {
    clear()
    return refresh()
  }

  /** The load that has failed. */
  function retry(): Promise<boolean> {
    return state.files.length ? begin(lastLoad) : restart()
  }

  function begin(load: Load<Entry>): Promise<boolean> {
    const isCurrent = loads.start()
    lastLoad = load
    state.loading = true
    state.error = ''
    const run = async () => {
      const writes = watchWrites(source.content ?? 'record')
      const loaded = await (source.obstacle() || load(isCurrent))
      if (!isCurrent()) return false
      const isOvertaken = writes.overlapped()
      const isEmpty = !state.files.length
      if (!isOvertaken || isEmpty) settle(loaded)
      if (isOvertaken) {
        // What was read may be older than the screen: it is read once more after the write.
        await writes.ended()
        if (!isCurrent()) return false
        return isEmpty ? reload() : begin(load)
      }
      underway = undefined
      return !state.error
    }
    return (underway = run())
  }

  function settle(loaded: Loaded<Entry> | LoadError) {
    state.loading = false
    state.ready = true
    if (typeof loaded === 'string') {
      state.error = loaded
      if (loaded === 'login' || loaded === 'forbidden') state.files = []
      return
    }
    const { files, total, hasMore, nextPage } = loaded
    Object.assign(state, { files, total, hasMore, page: nextPage })
  }

  /** So many entries, after those that are known. */
  async function loadUpTo(
    wanted: number,
    isCurrent: () => boolean,
    known = 0,
  ): Promise<Loaded<Entry> | LoadError> {
    const reach = { size: pageSize, longSize: reloadedPageSize, wanted, known, total: state.total }
    const found = await readPages<EntryPage<Entry>, LoadError>(loadPage, reach)
    if (typeof found === 'string') return found
    const { pages, isAnew, total, more, nextPage } = found
    const files = pages.flatMap((page) => page.files)
    return {
      files: mergeById(isAnew ? [] : state.files, files),
      total: total ?? 0,
      hasMore: more,
      nextPage,
    }

    async function loadPage(page: number, size: number) {
      const { code, data } = await source.fetch(page, size)
      const isWanted = code === 200 && isCurrent()
      return (isWanted && readPage(data, page, size)) || loadErrorOf(code)
    }
  }

  function readPage(data: unknown, page: number, size: number): EntryPage<Entry> | null {
    if (!isJsonObject(data)) return null
    const { list = null, pagination } = data
    const isEmpty = list === null && classifyListEmptiness(data) === 'empty'
    if (!Array.isArray(list) && !isEmpty) return null
    const entries: unknown[] = Array.isArray(list) ? list : []
    const { total: given, page_size } = isJsonObject(pagination) ? pagination : data
    const total = countOrNull(given)
    const files = entries.flatMap((entry, index) =>
      isJsonObject(entry) ? (source.readEntry(entry, `${page}:${index}`) ?? []) : [],
    )
    return {
      files,
      total,
      // Where nobody counts, a full page may not be the last.
      more:
        entries.length > 0 &&
        (total === null ? entries.length >= size : page * (countOrZero(page_size) || size) < total),
    }
  }

  function change(id: Entry['id'], changes: Partial<Entry>) {
    if (!state.files.some((file) => file.id === id)) return
    state.files = state.files.map((file) => (file.id === id ? { ...file, ...changes } : file))
  }

  /** For what is no longer in the list of the service. */
  function remove(ids: readonly Entry['id'][]) {
    const left = state.files.filter(({ id }) => !ids.includes(id))
    const removed = state.files.length - left.length
    if (!removed) return
    const isAwaited = state.loading
    cancel()
    state.files = left
    state.total = Math.max(0, state.total - removed)
    state.hasMore = left.length < state.total
    // The others have moved up: none of them is to fall between two pages.
    state.page = Math.min(state.page, Math.floor(left.length / pageSize) + 1)
    // What was on its way may still hold them, but the user waits for it.
    if (isAwaited) void begin(lastLoad)
    else if (left.length < pageSize) void loadMore()
  }

  /** What is still on its way changes nothing any more. */
  function cancel() {
    loads.cancel()
    underway = undefined
    state.loading = false
  }

  function clear() {
    cancel()
    Object.assign(state, freshRecordPages())
  }

  return { loadMore, reload, refresh, restart, retry, change, remove, cancel, clear }
}
