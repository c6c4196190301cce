import { shallowReactive } from 'vue'
import { latestRun } from '@/common/latestRun'
import { readPages } from '@/common/readPages'
import type { ApiResponse } from '@/common/request'
import { watchWrites } from '@/common/runningWrites'
import {
  readTodoGroupPage,
  readTodoSummary,
  type TodoFailure,
  type TodoGroup,
  type TodoGroupPage,
  type TodoSummary,
} from '@/common/todos/todoAnswers'
import { todoApi } from '@/common/todos/todoApi'
import type { TodoPeriodRange } from '@/common/todos/todoPeriods'

export interface TodoStoreState {
  groups: readonly TodoGroup[]
  /** Of the whole period; null while unknown. */
  summary: TodoSummary | null
  summaryError: boolean
  /** A page has come since the last reset. */
  ready: boolean
  loading: boolean
  /** The user waits for the list to be renewed. */
  refreshing: boolean
  /** Of ten groups each. */
  nextPage: number
  hasMore: boolean
  error: '' | TodoFailure
}

const freshState = (): TodoStoreState => ({
  groups: [],
  summary: null,
  summaryError: false,
  ready: false,
  loading: false,
  refreshing: false,
  nextPage: 1,
  hasMore: true,
  error: '',
})

/** Whose to-dos of which days are shown. */
export interface TodoContext {
  /** Names the space; compared with `===`. */
  scope: unknown
  /** Not compared: the token of a team is renewed while the user stays where they are. */
  token: string
  loggedIn: boolean
  /** Requests may go out. */
  enabled: boolean
  range: TodoPeriodRange
}

export interface TodoLoadingPorts {
  context: () => TodoContext
  online: () => boolean
}

type LoadedGroups = Pick<TodoStoreState, 'groups' | 'nextPage' | 'hasMore'>

/** What a load asks for: the next page, a far longer one, the first one, or all that was there already. */
type Reach = 'next' | 'far' | 'top' | 'same'

const goesOn = (reach: Reach) => reach === 'next' || reach === 'far'

const pageSize = 10
const longPageSize = 100

/** The reading half of the to-do store. */
export function createTodoLoading(ports: TodoLoadingPorts) {
  const state = shallowReactive(freshState())
  const identity = () => contextKey(ports.context())
  const loads = latestRun(identity)
  const counts = latestRun(identity)
  let running: { reach: Reach; end: Promise<void> } | undefined
  let failed: Reach = 'top'
  /** What the service counted when the list was read. */
  let total: number | null = null

  function reset() {
    loads.cancel()
    counts.cancel()
    running = undefined
    Object.assign(state, freshState())
  }

  /** The next page; with `isRefresh`, the list from its beginning. */
  function load(isRefresh = false): Promise<void> {
    if (!running && !isRefresh && state.ready && !state.hasMore) return Promise.resolve()
    return start(isRefresh ? 'top' : 'next')
  }

  /** Looks for to-dos that pass a filter which few do. */
  const search = () => start('far')

  /** After a change or a return: nobody loses their place, because as much comes back as was there. */
  const reload = () => start('same')

  const retry = () => start(failed)

  function start(reach: Reach): Promise<void> {
    if (running && (goesOn(reach) || !goesOn(running.reach))) {
      if (reach === 'top') state.refreshing = true
      return running.end
    }
    const { loggedIn, enabled } = ports.context()
    if (loggedIn && !enabled) return Promise.resolve()
    const end = run(reach)
    running = { reach, end }
    return end
  }

  async function run(reach: Reach) {
    const isCurrent = loads.start()
    if (reach === 'top') Object.assign(state, { nextPage: 1, summary: null, refreshing: true })
    Object.assign(state, { loading: true, error: '' })
    for (let next = reach; ;) {
      const writes = watchWrites('todo')
      const loaded = await loadPages(next)
      if (!isCurrent()) return
      // What was read before a change may not undo it on screen: it is read once more after that.
      const isOvertaken = writes.overlapped()
      const isEmpty = !state.groups.length
      if (!isOvertaken || isEmpty) settle(loaded, reach)
      if (!isOvertaken) break
      if (isEmpty && state.groups.length) next = 'same'
      await writes.ended()
      if (!isCurrent()) return
    }
    Object.assign(state, { loading: false, refreshing: false })
    running = undefined
  }

  function settle(loaded: LoadedGroups | TodoFailure, reach: Reach) {
    // The counts were refused: what the list holds is no longer for this user either.
    const failure = isRefusal(state.error) ? state.error : loaded
    if (typeof failure === 'string') {
      failed = reach
      refuse(failure)
    } else Object.assign(state, failure, { ready: true, error: '' })
  }

  function extentOf(reach: Reach) {
    const shown = (state.nextPage - 1) * pageSize
    if (!goesOn(reach)) return { size: pageSize, known: 0, wanted: reach === 'top' ? 0 : shown }
    const size = reach === 'far' ? longPageSize : pageSize
    const known = Math.floor(shown / size) * size
    return { size, known, wanted: known + size }
  }

  async function loadPages(reach: Reach): Promise<LoadedGroups | TodoFailure> {
    const context = ports.context()
    const obstacle = obstacleIn(context)
    if (obstacle) return obstacle
    const api = todoApi(context.token)
    const extent = extentOf(reach)
    const [found] = await Promise.all([
      readPages<TodoGroupPage, TodoFailure>(
        async (page, size) => {
          const answer = await api.groups(context.range, page, size)
          return failureIn(answer) ?? readTodoGroupPage(answer.data, page)
        },
        { ...extent, longSize: longPageSize, total },
      ),
      extent.known || loadCounts(),
    ])
    if (typeof found === 'string') return found
    if (extent.known && found.isAnew) void loadCounts()
    total = found.total
    const groups = new Map(
      [...(found.isAnew ? [] : state.groups), ...found.pages.flatMap((page) => page.groups)].map(
        (group) => [group.key, group],
      ),
    )
    const nextPage = ((found.nextPage - 1) * extent.size) / pageSize + 1
    return { groups: [...groups.values()], nextPage, hasMore: found.more }
  }

  async function loadCounts() {
    const isCurrent = counts.start()
    const { token, range } = ports.context()
    const answer = await todoApi(token).summary(range)
    if (!isCurrent()) return
    const failure = failureIn(answer)
    state.summary = failure ? null : readTodoSummary(answer.data)
    state.summaryError = !state.summary
    if (isRefusal(failure)) refuse(failure)
  }

  function obstacleIn({ loggedIn, enabled, token }: TodoContext): TodoFailure | undefined {
    if (!loggedIn || !token) return 'login'
    if (!enabled) return 'forbidden'
    return ports.online() ? undefined : 'offline'
  }

  function failureIn({ code }: ApiResponse): TodoFailure | undefined {
    if (code === 200) return undefined
    if (code === 401) return 'login'
    if (code === 403) return 'forbidden'
    return ports.online() ? 'failed' : 'offline'
  }

  /** What a user may no longer see goes from the screen; after any other failure it stays. */
  function refuse(failure: TodoFailure) {
    state.error = failure
    if (!isRefusal(failure)) return
    failed = 'top'
    Object.assign(state, { groups: [], summary: null, hasMore: false })
  }

  return {
    state,
    reset,
    load,
    search,
    reload,
    retry,
    loadCounts,
    obstacleIn,
    failureIn,
    refuse,
  }
}

/** Compared with `===`. */
function contextKey({ scope, loggedIn, enabled, range }: TodoContext): string {
  return JSON.stringify([scope, loggedIn, enabled, range])
}

export function isRefusal(failure: string | undefined): failure is 'login' | 'forbidden' {
  return failure === 'login' || failure === 'forbidden'
}
