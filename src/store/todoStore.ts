import { currentLocale, translate } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { writeFailure } from '@/common/failureText'
import { gone, notSent, notWritten, written } from '@/common/lookup'
import { asDeletion, sendInSpace, type SpaceWrite, type WriteGuard } from '@/common/team/spaceWork'
import { showAppToast } from '@/common/toast'
import { reminderSource, type ReminderSource } from '@/common/todos/calendarReminders'
import { parseTodoEntry, type TodoEntry, type TodoGroup } from '@/common/todos/todoAnswers'
import { todoApi, type TodoChanges, type TodoFields } from '@/common/todos/todoApi'
import { todoFailureText } from '@/common/todos/todoLabels'
import { selectTodoTexts } from '@/common/todos/todoTexts'
import { logFor } from '@/platform/log'
import { followRecords } from './cloudRecords/recordChanges'
import { createTodoLoading, isRefusal, type TodoLoadingPorts } from './todoLoading'
import { askBeforeChange, fieldsOf, isSameTodo, lookUpTodo } from './todoOverwrite'

export interface TodoStorePorts extends TodoLoadingPorts {
  /** Before each change. The user has been told when it isn't allowed. */
  authorizeWrite: () => Promise<boolean>
  /** After a refused change: whether the user has been told why. */
  denied: () => Promise<boolean>
  /** `after` is null for a deleted to-do; `wish` is absent unless the user was asked for one. */
  syncReminder: (
    before: TodoEntry | null,
    after: TodoEntry | null,
    source: ReminderSource,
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

/**
 * "failed": the user has been told why. "denied": nothing was sent, as they know. "stale": it no longer
 * concerns the space that they are in, or no to-do that is known.
 */
export type TodoWriteResult = 'saved' | 'failed' | 'denied' | 'stale'
export type TodoStore = ReturnType<typeof createTodoStore>

const { error: logError } = logFor('store/todoStore')

/**
 * The to-dos of one period. Its owner resets it whenever the context changes; what the user has changed
 * before is sent all the same.
 */
export function createTodoStore(ports: TodoStorePorts) {
  const loading = createTodoLoading(ports)
  const { state, reset, load, search, reload, retry, loadCounts } = loading
  const scope = () => ports.context().scope
  const guard: WriteGuard = {
    identity: scope,
    online: ports.online,
    authorize: ports.authorizeWrite,
    denied: ports.denied,
  }
  followRecords({
    change(recordId, { title }) {
      const isRenamed = (group: TodoGroup) => group.audioId === recordId && group.title !== title
      if (!title || !state.groups.some(isRenamed)) return
      state.groups = state.groups.map((group) => (isRenamed(group) ? { ...group, title } : group))
    },
    remove(recordIds) {
      state.groups = state.groups.filter(({ audioId }) => !recordIds.includes(audioId))
    },
  })

  /** What the user has written, by to-do: they know it when they meet it there. */
  const sent = new Map<string, TodoFields[]>()

  /**
   * Creates a to-do without an id, else changes one. An edit names only the fields that the user
   * changed: another phone may have written the others meanwhile. `begun` is the to-do as they saw it.
   */
  async function save(
    id: string,
    audioId: string,
    fields: Partial<TodoFields>,
    wantsReminder: boolean,
    begun = find(id)?.entry,
  ): Promise<TodoWriteResult> {
    if (fields.title?.trim() === '') return 'denied'
    const group = state.groups.find((one) => one.audioId === audioId)
    const source = reminderSource(audioId, group?.title)
    if (id) return begun ? edit(begun, audioId, fields, source, wantsReminder) : 'stale'
    const all = { title: '', content: '', deadline: '', ...fields }
    return all.title ? create(audioId, all, source, wantsReminder) : 'denied'
  }

  async function create(
    audioId: string,
    fields: TodoFields,
    source: ReminderSource,
    wantsReminder: boolean,
  ): Promise<TodoWriteResult> {
    const known = new Set(state.groups.flatMap(({ items }) => items.map(({ id }) => id)))
    const { add } = todoApi(ports.context().token)
    const result = await write(() => add(audioId, fields), {
      name: `todo:new:${JSON.stringify([audioId, fields])}`,
      isNew: true,
      find: lookUpTodo(
        audioId,
        (todo) => !known.has(todo.id) && !todo.done && isSameTodo(fields, fieldsOf(todo)),
        (todo) => (todo ? written({ ...fields, public_id: todo.id }) : notWritten),
      ),
      taken(data) {
        const added = parseTodoEntry(data)
        if (added) remind(null, changedEntry(added, fields), source, wantsReminder)
        else if (wantsReminder) ports.reminderUnavailable()
      },
    })
    if (result === 'saved') await reload()
    return result
  }

  async function edit(
    begun: TodoEntry,
    audioId: string,
    fields: Partial<TodoFields>,
    source: ReminderSource,
    wantsReminder: boolean,
  ): Promise<TodoWriteResult> {
    const { id } = begun
    /** As the service had it last. */
    let now = begun
    const follow = () => remind(begun, changedEntry(now, fields), source, wantsReminder)
    if (Object.keys(fields).length === 0) {
      follow()
      return 'saved'
    }
    const known = [fieldsOf(begun), ...(sent.get(id) ?? [])]
    sent.set(id, [...known, { ...fieldsOf(begun), ...fields }])
    const { change: send } = todoApi(ports.context().token)
    const owner = scope()
    return change(begun, audioId, fields, follow, async () => {
      const { confirmOverwrite: confirm } = ports
      const isHere = () => owner === scope()
      const show = (read: TodoEntry) => {
        now = read
        const { title, description, deadline } = read
        replace(id, (entry) => ({ ...entry, title, description, deadline }))
      }
      const asked = confirm
        ? await askBeforeChange({ recordId: audioId, id, fields, known, isHere, confirm, show })
        : 'mayChange'
      return asked === 'mayChange' ? send(id, fields) : asked && notSent(asked)
    })
  }

  /** `reopen` for one that is done now. */
  async function toggle(id: string, reopen: boolean): Promise<TodoWriteResult> {
    const found = find(id)
    if (!found) return 'stale'
    const { entry, group } = found
    const changes = { status: reopen ? 'in_progress' : 'done' } as const
    const { change: send } = todoApi(ports.context().token)
    const source = reminderSource(group.audioId, group.title)
    const follow = () => remind(entry, changedEntry(entry, changes), source)
    return change(entry, group.audioId, changes, follow, () => send(id, changes))
  }

  async function change(
    entry: TodoEntry,
    audioId: string,
    changes: TodoChanges,
    taken: () => void,
    send: Parameters<typeof sendInSpace>[1],
  ): Promise<TodoWriteResult> {
    const { id } = entry
    const steps: SpaceWrite = {
      name: `todo:${id}`,
      find: lookUpTodo(
        audioId,
        (todo) => todo.id === id,
        (now) => {
          if (!now) return gone
          return isChanged(now, changes) ? written() : notWritten
        },
      ),
      taken,
    }
    const result = await write(send, steps, entry)
    if (result !== 'saved') return result
    replace(id, (known) => changedEntry(known, changes))
    void loadCounts()
    return result
  }

  async function remove(id: string): Promise<TodoWriteResult> {
    const found = find(id)
    if (!found) return 'stale'
    const { entry, group } = found
    const { remove: send } = todoApi(ports.context().token)
    const steps: SpaceWrite = {
      name: `todo:${id}`,
      find: lookUpTodo(
        group.audioId,
        (todo) => todo.id === id,
        (left) => (left ? notWritten : written()),
      ),
      taken: () => remind(entry, null, reminderSource()),
    }
    const result = await write(() => asDeletion(send(id)), steps, entry, 'deleteFailed')
    if (result !== 'saved') return result
    replace(id, () => null)
    await reload()
    return result
  }

  async function write(
    send: Parameters<typeof sendInSpace>[1],
    steps: SpaceWrite,
    known?: TodoEntry,
    failed: 'saveFailed' | 'deleteFailed' = 'saveFailed',
  ): Promise<TodoWriteResult> {
    const texts = selectTodoTexts(currentLocale())
    const obstacle = loading.obstacleIn(ports.context())
    if (obstacle) {
      const title = todoFailureText(obstacle, selectHomeTexts(currentLocale()), texts)
      showAppToast({ title })
      if (isRefusal(obstacle)) loading.refuse(obstacle)
      return 'failed'
    }
    const owner = scope()
    const answer = await sendInSpace('todo', send, steps, guard)
    if (!answer) return owner === scope() ? 'denied' : 'stale'
    if (answer.code === 200) return 'saved'
    const failure = loading.failureIn(answer)
    if (isRefusal(failure)) loading.refuse(failure)
    if (answer.code !== 404) {
      showAppToast({ title: writeFailure(answer, texts[failed]) })
      return 'failed'
    }
    // Without a to-do, it is its recording that somebody has deleted.
    showAppToast({
      title: translate(known ? 'detail.todo.deleted' : 'store.userList.alreadyDeleted'),
    })
    if (known) remind(known, null, reminderSource())
    void reload()
    return 'failed'
  }

  function remind(...news: Parameters<TodoStorePorts['syncReminder']>) {
    try {
      ports.syncReminder(...news)
    } catch (error) {
      logError('calendar reminder', error)
      ports.reminderUnavailable()
    }
  }

  function find(id: string): { entry: TodoEntry; group: TodoGroup } | undefined {
    for (const group of state.groups) {
      const entry = group.items.find((item) => item.id === id)
      if (entry) return { entry, group }
    }
    return undefined
  }

  /** Groups that don't hold it stay the same objects, and so do their rows. */
  function replace(id: string, next: (entry: TodoEntry) => TodoEntry | null) {
    const groups = state.groups.map((group) => {
      if (!group.items.some((entry) => entry.id === id)) return group
      const items = group.items.map((entry) => (entry.id === id ? next(entry) : entry))
      return { ...group, items: items.filter((entry) => entry !== null) }
    })
    state.groups = groups.filter(({ items }) => items.length > 0)
  }

  return { state, reset, load, search, reload, retry, find, save, toggle, remove }
}

function changedEntry(entry: TodoEntry, { content, status, ...changes }: TodoChanges): TodoEntry {
  return {
    ...entry,
    ...changes,
    ...(content !== undefined && { description: content }),
    ...(status && { done: status === 'done' }),
  }
}

function isChanged(now: TodoEntry, changes: TodoChanges): boolean {
  const wanted = changedEntry(now, changes)
  return wanted.done === now.done && isSameTodo(fieldsOf(wanted), fieldsOf(now))
}
