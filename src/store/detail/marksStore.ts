import { reactive } from 'vue'
import { buildMarkThreads, parseMarkPage, type MarkItem } from '@/common/detail/markThreads'
import {
  createMark,
  deleteMark,
  editMark,
  fetchMarks,
  longestComment,
  marksPerPage,
  type NewMark,
} from '@/common/detail/marksApi'
import { latestRun } from '@/common/latestRun'
import { notWritten, written } from '@/common/lookup'
import { readPages, type ListPage, type PagesRead } from '@/common/readPages'
import type { ApiResponse } from '@/common/request'
import { watchWrites } from '@/common/runningWrites'
import { asDeletion, type SpaceWrite } from '@/common/team/spaceWork'
import { isTooLong } from '@/common/textLength'
import { failureKind, type FailureKind } from './answers'
import type { DetailHost } from './detailHost'
import { save, withoutOne } from './detailWrites'
import { memberNamesOf } from './memberNames'

export interface MarksState {
  status: 'idle' | 'loading' | 'ready' | FailureKind
  items: MarkItem[]
  /** The first page is loading. */
  refreshing: boolean
  /** A further one is. */
  loadingMore: boolean
  hasMore: boolean
  /** Names what is being saved: "create", "reply:<id>", "edit:<id>" or "delete:<id>". */
  busy: readonly string[]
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

/** As long, in ms, the same words are another try and not another comment. */
const longestRetry = 60_000

/** The comments of one record, with their answers. */
export function createMarksStore(host: MarksHost) {
  const state = reactive<MarksState>(freshState())
  const visits = latestRun(host.identity)
  const loads = latestRun()
  let record = { id: '', isShared: false, isCurrent: () => false }
  let rows: unknown[] = []
  /** The last one that is shown. */
  let page = 0
  /** What the service counted when they were read. */
  let total: number | null = null
  /** The pages that are shown have to be read again. */
  let isOutdated = false
  let names = new Map<string, string>()
  /** The last comment on a moment. */
  let lastTimed: NewMark | undefined

  function invalidate() {
    visits.cancel()
    loads.cancel()
    record = { id: '', isShared: false, isCurrent: () => false }
    rows = []
    page = 0
    isOutdated = false
    names = new Map()
    lastTimed = undefined
    Object.assign(state, freshState())
  }

  async function enter(id: string, isShared: boolean) {
    invalidate()
    record = { id, isShared, isCurrent: visits.start() }
    await refresh()
  }

  /** The first page, or one more. */
  async function refresh(more = false) {
    if (state.refreshing || (more && (state.loadingMore || !state.hasMore))) return
    if (more) await load(page + 1, 'loadingMore')
    else if (state.status === 'ready') await load(1, 'refreshing')
    // Failures also show at the end of the list: who tries again from there stays there.
    else await readAgain('refreshing')
  }

  /** Others may have written since. Readers keep their place, and see no sign of it. */
  async function catchUp() {
    if (page && host.online() && !state.refreshing) await readAgain()
  }

  /** At once, whatever is loading. */
  async function refreshAfterAgentWrite() {
    if (!record.isShared && record.isCurrent()) await readAgain('refreshing')
  }

  /** As many pages as are shown or awaited now. */
  function readAgain(sign?: LoadSign) {
    isOutdated = true
    return load(Math.max(1, page + Number(state.loadingMore)), sign)
  }

  /** Up to this page; those before it are read only if they are outdated. */
  async function load(last: number, sign?: LoadSign): Promise<void> {
    const { id, isShared, isCurrent: isHere } = record
    if (!id || !isHere()) return
    const obstacle = obstacleTo(isShared)
    if (obstacle) {
      Object.assign(state, { status: obstacle, refreshing: false, loadingMore: false })
      return loads.cancel()
    }
    const isLatest = loads.start()
    const isCurrent = () => isHere() && isLatest()
    if (sign) state[sign] = true
    // An empty list stays one while it is read again: what writes the first comment stays, too.
    if (!state.items.length && state.status !== 'ready') state.status = 'loading'

    const writes = watchWrites('mark')
    const loaded = await readUpTo(last, isCurrent)
    if (!isCurrent()) return
    const isOvertaken = writes.overlapped()
    if (!isOvertaken || !state.items.length) show(loaded)
    if (isOvertaken) await writes.ended()
    if (!isCurrent()) return
    // What was read may be older than the screen.
    if (isOvertaken) return load(last, sign)
    Object.assign(state, { refreshing: false, loadingMore: false })
    if (state.status === 'ready' && !isShared && host.teamToken()) void nameMembers(isCurrent)
  }

  async function readUpTo(
    last: number,
    isCurrent: () => boolean,
  ): Promise<PagesRead<MarkPage> | FailureKind> {
    const { id, isShared } = record
    const reach = { wanted: last, known: isOutdated ? 0 : last - 1, total }
    return readPages<MarkPage, FailureKind>(async (at) => {
      const { code, data } = await fetchMarks(id, isShared, at)
      const read = code === 200 && isCurrent() ? parseMarkPage(data) : null
      if (!read) return failureKind(code === 200 ? -1 : code, host.online())
      const isFull = read.rows.length >= marksPerPage
      const more = read.total === null ? isFull : marksPerPage * at < read.total
      return { ...read, more: more && read.rows.length > 0 }
    }, reach)
  }

  function show(loaded: PagesRead<MarkPage> | FailureKind) {
    if (typeof loaded === 'string') {
      state.status = loaded
      return
    }
    const added = loaded.pages.flatMap((one) => one.rows)
    rows = loaded.isAnew ? added : [...rows, ...added]
    page = loaded.nextPage - 1
    total = loaded.total
    isOutdated = false
    Object.assign(state, { status: 'ready', hasMore: loaded.more })
    showRows()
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

  const everyMark = () => state.items.flatMap((item) => [item, ...item.replies])
  const ownMark = (id: string) => everyMark().find((mark) => mark.id === id && mark.canManage)

  async function create(text: string, parentId: string | null = null, time: number | null = null) {
    const content = text.trim()
    if (!isSendable(content) || (time !== null && !isMoment(time))) return false
    if (parentId !== null && !state.items.some(({ id }) => id === parentId)) return false
    const mark = { content, parentId: parentId ?? '', time: time && Math.trunc(time) }
    const { id } = record
    const known = new Set(everyMark().map((one) => one.id))
    // Of those beyond what was read, nobody knows what is new.
    const lastPage = state.hasMore ? page : Infinity
    return write(parentId ? `reply:${parentId}` : 'create', () => createMark(id, mark), {
      name: `mark:new:${JSON.stringify([id, mark.parentId, content, momentOf(mark)])}`,
      isNew: true,
      find: () => look(id, (one) => !known.has(one.id) && isSameMark(one, mark), lastPage),
    })
  }

  /** While the user tries again, the player goes on: that is no other comment. */
  function momentOf(mark: NewMark): number | null {
    if (lastTimed && isRepeated(lastTimed, mark)) return lastTimed.time
    if (mark.time !== null) lastTimed = mark
    return mark.time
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
    const place = record.id
    return write(`edit:${id}`, () => editMark(id, content), {
      name: `mark:${id}`,
      find: () => look(place, (one) => one.id === id && one.content === content),
    })
  }

  async function remove(id: string) {
    if (!ownMark(id)) return false
    const place = record.id
    return write(`delete:${id}`, () => asDeletion(deleteMark(id)), {
      name: `mark:${id}`,
      async find() {
        const found = await findMark(place, (one) => one.id === id)
        return found && (found.mark ? notWritten : written())
      },
    })
  }

  async function look(recordId: string, isIt: (mark: FoundMark) => boolean, lastPage?: number) {
    const found = await findMark(recordId, isIt, lastPage)
    return found && (found.mark ? written() : notWritten)
  }

  /** What the user's comment says by now, perhaps from another phone. Nothing when that can't be told. */
  async function lookAt(id: string) {
    const found = await findMark(record.id, (one) => one.id === id)
    return found?.mark && { text: found.mark.content }
  }

  /** Among those of the user. Null when the list can't be read. */
  async function findMark(
    recordId: string,
    isIt: (mark: FoundMark) => boolean,
    lastPage = Infinity,
  ): Promise<{ mark?: FoundMark } | null> {
    let count = 0
    for (let at = 1; at <= lastPage; at++) {
      const answer = await fetchMarks(recordId, false, at)
      const read = answer.code === 200 ? parseMarkPage(answer.data) : null
      if (!read) return null
      const marks = buildMarkThreads(read.rows, host.userId()).flatMap((item) => [
        { ...item, parentId: '' },
        ...item.replies.map((reply) => ({ ...reply, parentId: item.id })),
      ])
      const mark = marks.find((one) => one.canManage && isIt(one))
      if (mark) return { mark }
      count += read.rows.length
      if (!read.rows.length || count >= (read.total ?? Infinity)) return {}
    }
    return {}
  }

  /** Whether it was saved; if not, the user has been told. */
  async function write(key: string, ...what: Parameters<typeof saveMark>): Promise<boolean> {
    const { id, isShared, isCurrent } = record
    if (!id || isShared || !isCurrent()) return false
    if (!host.loggedIn()) {
      state.status = 'unauthorized'
      return false
    }
    state.busy = [...state.busy, key]
    const answer = await saveMark(...what)
    if (isCurrent()) {
      // Whatever became of it, the list tells what is there by now.
      const reloading = refreshAfterAgentWrite()
      if (answer?.code === 200 || answer?.code === 404) await reloading
      if (isCurrent()) state.busy = withoutOne(state.busy, key)
    }
    return answer?.code === 200
  }

  const saveMark = (send: () => Promise<ApiResponse>, how: SpaceWrite) =>
    save(host, 'mark', send, how)

  function obstacleTo(isShared: boolean) {
    if (!isShared && !host.loggedIn()) return 'unauthorized'
    return host.online() ? null : 'offline'
  }

  return {
    state,
    enter,
    refresh,
    catchUp,
    refreshAfterAgentWrite,
    create,
    createTimed,
    edit,
    remove,
    lookAt,
    invalidate,
  }
}

/** What the user sees of a load. */
type LoadSign = 'refreshing' | 'loadingMore'

interface MarkPage extends ListPage {
  rows: unknown[]
}

type FoundMark = MarkItem & Pick<NewMark, 'parentId'>

function isRepeated(earlier: NewMark, mark: NewMark): boolean {
  if (earlier.time === null || mark.time === null) return false
  const isNear = Math.abs(mark.time - earlier.time) <= longestRetry
  return isNear && isSameMark(earlier, { ...mark, time: earlier.time })
}

function isSameMark(one: NewMark, other: NewMark) {
  return one.content === other.content && one.parentId === other.parentId && one.time === other.time
}

function isSendable(content: string) {
  return content !== '' && !isTooLong(content, longestComment)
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
    busy: [],
  }
}
