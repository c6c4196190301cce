import { latestRun } from '@/common/latestRun'
import type { ApiResponse } from '@/common/request'
import { parseTodoEntry, type TodoEntry } from '@/common/todos/todoAnswers'
import { todoApi, type TodoChanges, type TodoFields } from '@/common/todos/todoApi'
import { logFor } from '@/platform/log'
import { askBeforeChange, fieldsOf } from './todoOverwrite'
import { contextKey, createTodoLoading, isRefusal, type TodoLoadingPorts } from './todoLoading'

export interface TodoStorePorts extends TodoLoadingPorts {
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
  /**
   * Somebody else has changed what the user is about to save: shows it, and asks whether the user's
   * own takes its place.
   */
  confirmOverwrite?: (theirs: string) => Promise<boolean>
  /** The to-do is saved, but it can't have the reminder that the user wants. */
  reminderUnavailable: () => void
}

/** "denied": nothing was sent, or the user knows why not. "stale": it no longer concerns what is shown. */
export type TodoWriteResult = 'saved' | 'failed' | 'denied' | 'stale'

export type TodoStore = ReturnType<typeof createTodoStore>

const { error: logError } = logFor('store/todoStore')

/** The to-dos of one period. Its owner resets it whenever the context changes. */
export function createTodoStore(ports: TodoStorePorts) {
  const loading = createTodoLoading(ports)
  const { state, reload, loadCounts, obstacleIn, failureIn, refuse } = loading
  const writes = latestRun(() => contextKey(ports.context()))

  function reset() {
    writes.cancel()
    loading.reset()
  }

  /**
   * Creates a to-do without an id, else changes one. An edit names only the fields that the user
   * changed: another phone may have written the others meanwhile. `begun` is the to-do as they saw it.
   */
  async function save(
    id: string,
    audioId: string,
    fields: Partial<TodoFields>,
    wantsReminder: boolean,
    begun = findEntry(id),
  ): Promise<TodoWriteResult> {
    if (fields.title?.trim() === '') return 'denied'
    const source = state.groups.find((group) => group.audioId === audioId)?.title ?? ''
    if (!id) {
      const all = { title: '', content: '', deadline: '', ...fields }
      return create(audioId, all, source, wantsReminder)
    }
    const { confirmOverwrite: confirm } = ports
    const known = begun && [fieldsOf(begun)]
    return change(id, fields, (before, after) => remind(before, after, source, wantsReminder), {
      ask: async (isHere) =>
        audioId && known && confirm
          ? askBeforeChange({ recordId: audioId, id, fields, known, isHere, confirm, show })
          : 'mayChange',
    })
  }

  /** As it was just read. */
  function show({ id, title, description, deadline }: TodoEntry) {
    replaceEntry(id, (entry) => ({ ...entry, title, description, deadline }))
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

  /** `reopen` for one that is done now. A `known` one need not be among those that are shown. */
  async function toggle(id: string, reopen: boolean, known?: TodoEntry): Promise<TodoWriteResult> {
    const source = state.groups.find(({ items }) => items.some((item) => item.id === id))?.title
    const status = reopen ? 'in_progress' : 'done'
    return change(id, { status }, (before, after) => remind(before, after, source ?? ''), { known })
  }

  async function change(
    id: string,
    changes: TodoChanges,
    follow: (before: TodoEntry, after: TodoEntry) => void,
    { known, ask }: { known?: TodoEntry; ask?: WriteSteps['ask'] },
  ): Promise<TodoWriteResult> {
    const before = findEntry(id) ?? known
    if (!before) return 'stale'
    const after = changedEntry(before, changes)
    if (Object.keys(changes).length === 0) {
      follow(before, after)
      return 'saved'
    }
    return write(id, {
      ask,
      send: (api) => api.change(id, changes),
      taken(_, wasLoading) {
        replaceEntry(id, (entry) => changedEntry(entry, changes))
        follow(before, findEntry(id) ?? after)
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

  async function attempt({ ask, send, taken }: WriteSteps, isCurrent: () => boolean) {
    const context = ports.context()
    const obstacle = obstacleIn(context)
    if (obstacle) return obstacle
    if (!(await ports.authorizeWrite()) || !isCurrent()) return 'denied'
    const asked = ask ? await ask(isCurrent) : 'mayChange'
    if (!asked || !isCurrent()) return 'denied'
    const answer = asked === 'mayChange' ? await send(todoApi(context.token)) : asked
    if (!isCurrent() || (answer.code === 403 && (await ports.denied()))) return 'denied'
    const failure = failureIn(answer)
    if (answer.code === 404) void reload()
    if (failure) return failure

    await taken(answer.data, loading.drop())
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

  const { load, search, retry } = loading
  return { state, reset, load, search, reload, retry, save, toggle, remove }
}

interface WriteSteps {
  /** Null when nothing is to be sent; a refusal is the answer. */
  ask?: (isCurrent: () => boolean) => ReturnType<typeof askBeforeChange>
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
