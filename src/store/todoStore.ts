import { shallowReactive } from 'vue'
import { latestRun } from '@/common/latestRun'
import type { ApiResponse } from '@/common/request'
import {
  parseTodoEntry,
  readTodoGroupPage,
  readTodoSummary,
  type TodoEntry,
  type TodoFailure,
  type TodoGroup,
  type TodoSummary,
} from '@/common/todos/todoAnswers'
import { todoApi, type TodoChanges, type TodoFields } from '@/common/todos/todoApi'
import type { TodoPeriodRange } from '@/common/todos/todoPeriods'
import { logFor } from '@/platform/log'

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
  /** The id of the to-do that is being changed, or "create". */
  busy: string
  writeError: '' | TodoFailure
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
  busy: '',
  writeError: '',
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

export interface TodoStorePorts {
  context: () => TodoContext
  online: () => boolean
  /** Before each change. The user has been told when it isn't allowed. */
  authorizeWrite: () => Promise<boolean>
  /** After a refused change: whether the user has been told why. */
  denied: () => Promise<boolean>
  /** `after` is null for a deleted to-do; `wish` is absent unless the user was asked for one. */
  syncReminder: (
    before: TodoEntry | null,
    after: TodoEntry | null,
    sourceTitle: string,
    wish?: boolean,
  ) => void
  /** The to-do is saved, but it can't have the reminder that the user wants. */
  reminderUnavailable: () => void
}

/** "denied": nothing was sent, or the user knows why not. "stale": it no longer concerns what is shown. */
export type TodoWriteResult = 'saved' | 'failed' | 'denied' | 'stale'

export type TodoStore = ReturnType<typeof createTodoStore>

/** How much a load asks for: the next page, the first one, or all that was there already. */
type Reach = 'next' | 'top' | 'same'

const pageSize = 10
const reloadSize = 100
const { error: logError } = logFor('store/todoStore')

/** The to-dos of one period. Its owner resets it whenever the context changes. */
export function createTodoStore(ports: TodoStorePorts) {
  const state = shallowReactive(freshState())

  const identity = () => {
    const { scope, loggedIn, enabled, range } = ports.context()
    return JSON.stringify([scope, loggedIn, enabled, range])
  }
  const loads = latestRun(identity)
  const counts = latestRun(identity)
  const writes = latestRun(identity)
  let running: { reach: Reach; end: Promise<void> } | undefined
  let failed: Reach = 'top'

  function reset() {
    for (const runs of [loads, counts, writes]) runs.cancel()
    running = undefined
    Object.assign(state, freshState())
  }

  // Loading

  /** The next page; with `isRefresh`, the list from its beginning. */
  function load(isRefresh = false): Promise<void> {
    if (!running && !isRefresh && state.ready && !state.hasMore) return Promise.resolve()
    return start(isRefresh ? 'top' : 'next')
  }

  /** After a change or a return: nobody loses their place, because as much comes back as was there. */
  const reload = () => start('same')

  const retry = () => start(failed)

  function start(reach: Reach): Promise<void> {
    if (running && (reach === 'next' || running.reach !== 'next')) {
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
    const pages = pagesOf(reach)
    if (reach === 'top') Object.assign(state, { nextPage: 1, summary: null, refreshing: true })
    Object.assign(state, { loading: true, error: '' })
    const failure = await loadPages(pages, reach, isCurrent)
    if (!isCurrent()) return
    if (failure) {
      failed = reach
      refuse(failure)
    }
    Object.assign(state, { loading: false, refreshing: false })
    running = undefined
  }

  function pagesOf(reach: Reach) {
    const known = (state.nextPage - 1) * pageSize
    if (reach === 'next') return [{ page: state.nextPage, size: pageSize }]
    if (reach === 'top' || known <= pageSize) return [{ page: 1, size: pageSize }]
    const length = Math.ceil(known / reloadSize)
    return Array.from({ length }, (_, index) => ({ page: index + 1, size: reloadSize }))
  }

  async function loadPages(
    pages: { page: number; size: number }[],
    reach: Reach,
    isCurrent: () => boolean,
  ): Promise<TodoFailure | undefined> {
    const context = ports.context()
    const obstacle = obstacleIn(context)
    if (obstacle) return obstacle
    const api = todoApi(context.token)
    const isFromTop = pages[0]?.page === 1
    const [answers] = await Promise.all([
      Promise.all(pages.map(({ page, size }) => api.groups(context.range, page, size))),
      isFromTop && loadCounts(),
    ])
    if (!isCurrent()) return undefined
    // The counts were refused: what the list holds is no longer for this user either.
    if (isRefusal(state.error)) return state.error

    let hasMore = false
    const groups = new Map(reach === 'next' ? state.groups.map((group) => [group.key, group]) : [])
    for (const [index, answer] of answers.entries()) {
      const page = failureIn(answer) ?? readTodoGroupPage(answer.data, pages[index]?.page ?? 0)
      if (typeof page === 'string') return page
      for (const group of page.groups) groups.set(group.key, group)
      hasMore = page.hasMore
    }
    const { page, size } = pages.at(-1) ?? { page: 0, size: 0 }
    const nextPage = (page * size) / pageSize + 1
    Object.assign(state, { groups: [...groups.values()], nextPage, hasMore, ready: true })
    return undefined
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

  // Changing

  /**
   * Creates a to-do without an id, else changes one. An edit names only the fields that the user
   * changed: another phone may have written the others meanwhile.
   */
  async function save(
    id: string,
    audioId: string,
    fields: Partial<TodoFields>,
    wantsReminder: boolean,
  ): Promise<TodoWriteResult> {
    if (fields.title?.trim() === '') return 'denied'
    const source = state.groups.find((group) => group.audioId === audioId)?.title ?? ''
    return id
      ? change(id, fields, (before, after) => remind(before, after, source, wantsReminder))
      : create(audioId, { title: '', content: '', deadline: '', ...fields }, source, wantsReminder)
  }

  async function create(
    audioId: string,
    fields: TodoFields,
    source: string,
    wantsReminder: boolean,
  ): Promise<TodoWriteResult> {
    if (!fields.title) return 'denied'
    return write('create', {
      send: (api) => api.add(audioId, fields),
      taken(data) {
        const added = parseTodoEntry(data)
        if (added) remind(null, changedEntry(added, fields), source, wantsReminder)
        else if (wantsReminder) ports.reminderUnavailable()
        return reload()
      },
    })
  }

  /** `reopen` for one that is done now. */
  async function toggle(id: string, reopen: boolean): Promise<TodoWriteResult> {
    const source = state.groups.find(({ items }) => items.some((item) => item.id === id))?.title
    const status = reopen ? 'in_progress' : 'done'
    return change(id, { status }, (before, after) => remind(before, after, source ?? ''))
  }

  async function change(
    id: string,
    changes: TodoChanges,
    follow: (before: TodoEntry, after: TodoEntry) => void,
  ): Promise<TodoWriteResult> {
    const before = findEntry(id)
    if (!before) return 'stale'
    const after = changedEntry(before, changes)
    if (Object.keys(changes).length === 0) {
      follow(before, after)
      return 'saved'
    }
    return write(id, {
      send: (api) => api.change(id, changes),
      taken(_, wasLoading) {
        replaceEntry(id, (entry) => changedEntry(entry, changes))
        follow(before, after)
        // The row is right already, and its reader stays where they are.
        void (wasLoading ? reload() : loadCounts())
      },
    })
  }

  async function remove(id: string): Promise<TodoWriteResult> {
    const before = findEntry(id)
    if (!before) return 'stale'
    return write(id, {
      async send(api) {
        const answer = await api.remove(id)
        // Another phone was faster.
        return answer.code === 404 ? { ...answer, code: 200 } : answer
      },
      taken() {
        replaceEntry(id, () => null)
        remind(before, null, '')
        return reload()
      },
    })
  }

  /** One at a time. */
  async function write(key: string, steps: WriteSteps): Promise<TodoWriteResult> {
    if (state.busy) return 'denied'
    const isCurrent = writes.start()
    Object.assign(state, { busy: key, writeError: '' })
    const result = await attempt(steps, isCurrent)
    if (!isCurrent()) return 'stale'
    state.busy = ''
    if (result === 'saved' || result === 'denied') return result
    state.writeError = result
    if (isRefusal(result)) refuse(result)
    return 'failed'
  }

  async function attempt({ send, taken }: WriteSteps, isCurrent: () => boolean) {
    const context = ports.context()
    const obstacle = obstacleIn(context)
    if (obstacle) return obstacle
    if (!(await ports.authorizeWrite()) || !isCurrent()) return 'denied'
    const answer = await send(todoApi(context.token))
    if (!isCurrent() || (answer.code === 403 && (await ports.denied()))) return 'denied'
    const failure = failureIn(answer)
    if (answer.code === 404) void reload()
    if (failure) return failure

    // What is still on its way was read before the change.
    const wasLoading = running !== undefined
    loads.cancel()
    running = undefined
    await taken(answer.data, wasLoading)
    return 'saved'
  }

  function remind(...news: Parameters<TodoStorePorts['syncReminder']>) {
    try {
      ports.syncReminder(...news)
    } catch (error) {
      logError('calendar reminder', error)
      ports.reminderUnavailable()
    }
  }

  function findEntry(id: string) {
    return state.groups.flatMap(({ items }) => items).find((entry) => entry.id === id)
  }

  /** Groups that don't hold it stay the same objects, and so do their rows. */
  function replaceEntry(id: string, replace: (entry: TodoEntry) => TodoEntry | null) {
    const groups = state.groups.map((group) => {
      if (!group.items.some((entry) => entry.id === id)) return group
      const items = group.items.map((entry) => (entry.id === id ? replace(entry) : entry))
      return { ...group, items: items.filter((entry) => entry !== null) }
    })
    state.groups = groups.filter(({ items }) => items.length > 0)
  }

  return { state, reset, load, reload, retry, save, toggle, remove }
}

interface WriteSteps {
  send: (api: ReturnType<typeof todoApi>) => Promise<ApiResponse>
  /** Shows on the phone what the service has taken. */
  taken: (data: unknown, wasLoading: boolean) => void | Promise<void>
}

function changedEntry(entry: TodoEntry, { content, status, ...changes }: TodoChanges): TodoEntry {
  return {
    ...entry,
    ...changes,
    ...(content !== undefined && { description: content }),
    ...(status && { done: status === 'done' }),
  }
}

function isRefusal(failure: string | undefined): failure is 'login' | 'forbidden' {
  return failure === 'login' || failure === 'forbidden'
}
