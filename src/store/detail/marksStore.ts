import { reactive } from 'vue'
import { buildMarkThreads, parseMarkPage, type MarkItem } from '@/common/detail/markThreads'
import {
  createMark,
  deleteMark,
  editMark,
  fetchMarks,
  marksPerPage,
  type NewMark,
} from '@/common/detail/marksApi'
import { isUnclear, refusalWords } from '@/common/failureText'
import { latestRun } from '@/common/latestRun'
import type { ApiResponse } from '@/common/request'
import { failureKind, success, unusable, type FailureKind } from './answers'
import type { DetailHost } from './detailHost'
import { memberNamesOf } from './memberNames'

export interface MarksState {
  status: 'idle' | 'loading' | 'ready' | FailureKind
  items: MarkItem[]
  /** The first page is loading. */
  refreshing: boolean
  /** A further one is. */
  loadingMore: boolean
  hasMore: boolean
  /** Names what is being saved, or "". */
  busy: string
}

export interface MarksHost extends DetailHost {
  userId: () => string
  /** "" outside of team spaces. */
  teamToken: () => string
  /** Of the recording while it is heard, in ms. */
  playbackTime?: () => number | null
  playbackRequiredText?: () => string
}

export type MarksStore = ReturnType<typeof createMarksStore>

const longestComment = 5000
/** As long, in ms, the same words are another try and not another comment. */
const longestRetry = 60_000

/** The comments of one record, with their answers. */
export function createMarksStore(host: MarksHost) {
  const state = reactive<MarksState>(freshState())
  const visits = latestRun(host.identity)
  const loads = latestRun()
  let record = { id: '', isShared: false, isCurrent: () => false }
  let rows: unknown[] = []
  let page = 0
  let names = new Map<string, string>()
  /** Comments that may have arrived although no answer came. */
  let unclear: UnclearMark[] = []

  function invalidate() {
    visits.cancel()
    loads.cancel()
    record = { id: '', isShared: false, isCurrent: () => false }
    rows = []
    page = 0
    names = new Map()
    unclear = []
    Object.assign(state, freshState())
  }

  async function enter(id: string, isShared: boolean) {
    invalidate()
    record = { id, isShared, isCurrent: visits.start() }
    await refresh()
  }

  async function refresh(more = false, force = false) {
    const { id, isShared, isCurrent: isHere } = record
    if (!id || !isHere() || (state.busy && !force) || state.refreshing) return
    if (more && (state.loadingMore || !state.hasMore)) return
    const obstacle = obstacleTo(isShared)
    if (obstacle) {
      state.status = obstacle
      return
    }
    const isLatest = loads.start()
    const isCurrent = () => isHere() && isLatest()
    const next = more ? page + 1 : 1
    state[more ? 'loadingMore' : 'refreshing'] = true
    // An empty list stays one while it is read again: what writes the first comment stays, too.
    if (!state.items.length && state.status !== 'ready') state.status = 'loading'

    const answer = await fetchMarks(id, isShared, next)
    if (!isCurrent()) return
    Object.assign(state, { refreshing: false, loadingMore: false })
    const read = answer.code === 200 ? parseMarkPage(answer.data) : null
    if (!read) {
      state.status = failureKind(answer.code === 200 ? -1 : answer.code, host.online())
      return
    }
    rows = more ? [...rows, ...read.rows] : read.rows
    page = next
    state.hasMore =
      read.total === null
        ? read.rows.length >= marksPerPage
        : read.rows.length > 0 && marksPerPage * next < read.total
    state.status = 'ready'
    showRows()
    if (!isShared && host.teamToken()) void nameMembers(isCurrent)
  }

  function showRows() {
    state.items = buildMarkThreads(rows, host.userId(), names)
  }

  async function nameMembers(isCurrent: () => boolean) {
    const authors = everyMark().map(({ authorId }) => authorId)
    const found = await memberNamesOf(authors.filter(Boolean), host.teamToken(), isCurrent)
    if (!found || !isCurrent()) return
    names = found
    showRows()
  }

  /** The first page again, whatever is loading. */
  async function refreshAfterAgentWrite() {
    if (record.isShared || !record.isCurrent()) return
    loads.cancel()
    Object.assign(state, { refreshing: false, loadingMore: false })
    await refresh(false, true)
  }

  const everyMark = () => state.items.flatMap((item) => [item, ...item.replies])
  const ownMark = (id: string) => everyMark().find((mark) => mark.id === id && mark.canManage)

  async function create(text: string, parentId: string | null = null, time: number | null = null) {
    const content = text.trim()
    if (!isSendable(content) || (time !== null && !isMoment(time))) return false
    if (parentId !== null && !state.items.some(({ id }) => id === parentId)) return false
    const mark = { content, parentId: parentId ?? '', time: time && Math.trunc(time) }
    return write(parentId ? `reply:${parentId}` : 'create', () => sendNew(mark))
  }

  /** A comment on the moment that is heard. */
  async function createTimed(text: string) {
    const time = host.playbackTime?.() ?? null
    if (time !== null && isMoment(time)) return create(text, null, time)
    const explanation = host.playbackRequiredText?.()
    if (explanation) host.notify(explanation)
    return false
  }

  async function edit(id: string, text: string) {
    const content = text.trim()
    if (!isSendable(content) || !ownMark(id)) return false
    return write(`edit:${id}`, () => editMark(id, content))
  }

  async function remove(id: string) {
    if (!ownMark(id)) return false
    // Deleted elsewhere, it is as gone as the user wants it.
    return write(`delete:${id}`, async () => {
      const answer = await deleteMark(id)
      return answer.code === 404 ? { ...answer, code: 200 } : answer
    })
  }

  /** One that may have arrived before is looked for first, so that it doesn't stand there twice. */
  async function sendNew(mark: NewMark): Promise<ApiResponse> {
    const earlier = unclear.find((other) => isRepeated(other, mark))
    if (earlier) {
      const isThere = await hasArrived(earlier)
      if (typeof isThere !== 'boolean') return isThere
      unclear = unclear.filter((other) => other !== earlier)
      if (isThere) return success
    }
    const known = new Set(everyMark().map(({ id }) => id))
    const answer = await createMark(record.id, mark)
    if (!isUnclear(answer)) return answer
    const sent = { ...mark, known, pages: state.hasMore ? page : Infinity }
    if ((await hasArrived(sent)) === true) return success
    unclear.push(sent)
    return answer
  }

  /** The refusal when the list can't be read. */
  async function hasArrived(mark: UnclearMark): Promise<boolean | ApiResponse> {
    const { id, isShared } = record
    let count = 0
    for (let at = 1; at <= mark.pages; at++) {
      const answer = await fetchMarks(id, isShared, at)
      const read = answer.code === 200 ? parseMarkPage(answer.data) : null
      if (!read) return answer.code === 200 ? unusable : answer
      const found = buildMarkThreads(read.rows, host.userId())
        .flatMap((item) => [
          item,
          ...item.replies.map((reply) => ({ ...reply, parentId: item.id })),
        ])
        .map((item) => ({ parentId: '', ...item }))
        .some((item) => item.canManage && !mark.known.has(item.id) && isSameMark(item, mark))
      if (found) return true
      count += read.rows.length
      if (!read.rows.length || count >= (read.total ?? Infinity)) return false
    }
    return false
  }

  /** One at a time. Whether it was saved; if not, the user has been told. */
  async function write(key: string, send: () => Promise<ApiResponse>): Promise<boolean> {
    const { id, isShared, isCurrent } = record
    if (!id || isShared || state.busy || !isCurrent()) return false
    if (!host.loggedIn()) {
      state.status = 'unauthorized'
      return false
    }
    state.busy = key
    const isSaved = await attempt(send, isCurrent)
    if (!isCurrent()) return false
    state.busy = ''
    return isSaved
  }

  async function attempt(send: () => Promise<ApiResponse>, isCurrent: () => boolean) {
    if (host.online() && !(await host.authorize('mark'))) return false
    if (!isCurrent()) return false
    const { code, message } = host.online() ? await send() : { code: -1, message: '' }
    if (!isCurrent()) return false
    if (code === 200) {
      await refreshAfterAgentWrite()
      return true
    }
    state.status = failureKind(code, host.online())
    // A refusal stands. After all else the list tells what is there by now, and one can go on.
    const reloading = code !== 401 && code !== 403 && refreshAfterAgentWrite()
    // Somebody has deleted the comment meanwhile.
    if (code === 404) await reloading
    const isExplained = code === 403 && (await host.denied('mark'))
    if (!isExplained && isCurrent()) {
      const words = refusalWords({ code, message })
      host.notify(words || (host.operationFailedText ?? host.failedText)())
    }
    return false
  }

  function obstacleTo(isShared: boolean) {
    if (!isShared && !host.loggedIn()) return 'unauthorized'
    return host.online() ? null : 'offline'
  }

  return {
    state,
    enter,
    refresh,
    refreshAfterAgentWrite,
    create,
    createTimed,
    edit,
    remove,
    invalidate,
  }
}

interface UnclearMark extends NewMark {
  /** Comments that were there before: they may say the same. */
  known: ReadonlySet<string>
  /** As far had the list been read: of those beyond, nobody knows what is new. */
  pages: number
}

/** While the user tries again, the player goes on: the moment is a later one by then. */
function isRepeated(earlier: NewMark, mark: NewMark) {
  if (earlier.time === null || mark.time === null) return isSameMark(earlier, mark)
  const isNear = Math.abs(mark.time - earlier.time) <= longestRetry
  return isNear && isSameMark(earlier, { ...mark, time: earlier.time })
}

function isSameMark(one: NewMark, other: NewMark) {
  return one.content === other.content && one.parentId === other.parentId && one.time === other.time
}

function isSendable(content: string) {
  return content !== '' && content.length <= longestComment
}

function isMoment(time: number) {
  return Number.isFinite(time) && time >= 0
}

function freshState(): MarksState {
  return {
    status: 'idle',
    items: [],
    refreshing: false,
    loadingMore: false,
    hasMore: false,
    busy: '',
  }
}
