/*
 * Reads the to-dos of a record page by page and sends what the user changes in them. A newer read
 * makes an older one void, and a read during which something was written is repeated once the
 * writes have ended. Changes go out through the shared `write`, with a lookup that settles what
 * became of them if the answer is lost, and a `taken` step for what follows from success. A to-do
 * that the service no longer has leaves the list, and the user's change ends as a failure.
 */
import {
  deleteRecordTodo,
  fetchRecordTodos,
  saveRecordTodo,
  setRecordTodoIndexShow,
  setRecordTodoStatus,
  type TodoFields,
} from '@/common/detail/detailApi'
import {
  parseRecordTodo,
  parseRecordTodos,
  type RecordTodo,
  type RecordTodoPage,
} from '@/common/detail/recordTodos'
import { refusalWords } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { gone, notSent, notWritten, written } from '@/common/lookup'
import { mergeById } from '@/common/records/homeListItem'
import { readPages, type ListPage, type PagesRead } from '@/common/readPages'
import type { ApiResponse } from '@/common/request'
import { watchWrites } from '@/common/runningWrites'
import { asDeletion } from '@/common/team/spaceWork'
import { askBeforeChange, changedTodo, fieldsOf, lookUpTodo, isSameTodo } from '../todoOverwrite'
import { failure, success } from './answers'
import type { DetailCore } from './detailState'
import { sameSpace } from './detailWrites'
import { createTodoSuggestions } from './todoSuggestions'

/** A to-do as the user wrote it. */
export interface TodoEdit {
  /**
   * Blank or only spaces makes `saveTodo` refuse.
   */
  title: string
  content: string
  /**
   * An empty text stands for no deadline.
   */
  deadline: string
  /** Absent when the user wasn't asked. */
  enableReminder?: boolean
}

type TodoPage = RecordTodoPage & ListPage

const itemsIn = ({ pages }: PagesRead<TodoPage>) => pages.flatMap(({ items }) => items)

/** The to-dos of a record, and those that the AI suggests. */
export function createDetailTodos(core: DetailCore) {
  const { state, host, record, visit, write } = core
  const loads = latestRun()
  // How many pages the list covers. With 3, a refresh reads three pages again, while asking for
  // more reads up to the fourth with three known.
  let pages = 1
  /** What the service counted when they were read. */
  let total: number | null = null
  /** What the user has written, by to-do: they know it, whoever reads it there. */
  const sent = new Map<string, readonly TodoFields[]>()

  // An own record goes by the id in its loaded detail, a shared one by the id in the address.
  // Empty while an own record has no detail yet.
  const recordId = () => (record.isShared ? record.id : (state.detail?.id ?? ''))
  const todoOf = (id: string) => state.todos.find((todo) => todo.id === id)
  const suggestions = createTodoSuggestions(core, { recordId, reload })

  // `kept` are to-dos that stay in the list even if the pages read don't contain them.
  async function refreshTodos(more = false, kept: readonly RecordTodo[] = []) {
    if (!state.detail || state.todosLoading || (more && !state.todosHasMore)) return
    const isHere = visit()
    const isLatest = loads.start()
    const isCurrent = () => isHere() && isLatest()
    Object.assign(state, { todosLoading: true, todosError: '' })
    const writes = watchWrites('todo')
    const loaded = await (more ? readUpTo(pages + 1, pages) : readUpTo(pages))
    if (!isCurrent()) return
    const isOvertaken = writes.overlapped()
    // An overtaken read is shown only when there is nothing on screen that it could set back.
    if (!isOvertaken || !state.todos.length) show(loaded, kept)
    if (isOvertaken) await writes.ended()
    if (!isCurrent()) return
    // Has to be cleared before the repeat below, which would otherwise refuse at its first line.
    state.todosLoading = false
    // What was read may be older than the screen.
    if (isOvertaken) await refreshTodos(more, kept)
  }

  /** The pages up to the last one; or why they can't be read, in words. */
  async function readUpTo(last: number, known = 0): Promise<PagesRead<TodoPage> | string> {
    // Taken once, so that all pages come from the same record even if the user opens another one
    // in between.
    const [id, isShared] = [recordId(), record.isShared]
    return readPages<TodoPage, string>(
      async (page) => {
        const answer = await fetchRecordTodos(id, isShared, page)
        const read = answer.code === 200 ? parseRecordTodos(answer.data) : null
        // A text in place of a page is the reason why reading failed.
        if (!read) return refusalWords(answer) || host.failedText()
        return { ...read, more: read.hasMore }
      },
      { wanted: last, known, total },
    )
  }

  function show(loaded: PagesRead<TodoPage> | string, kept: readonly RecordTodo[]) {
    if (typeof loaded === 'string') {
      // The list from before stays on screen next to the error.
      state.todosError = loaded
      return
    }
    // `nextPage` is the first one not read: 4 after three pages.
    pages = loaded.nextPage - 1
    total = loaded.total
    state.todosHasMore = loaded.more
    const known = loaded.isAnew ? [] : state.todos
    const todos = mergeById(known, itemsIn(loaded))
    // Comes before the filter below, which asks `suggestions` what to leave out of the list.
    if (!record.isShared) suggestions.take(loaded.pages, loaded.isAnew)
    // With a and b kept and only b and c read, a is added at the end.
    const missing = kept.filter(({ id }) => todos.every((todo) => todo.id !== id))
    state.todos = [...todos, ...missing].filter(({ id }) => !suggestions.isSuggested(id))
  }

  /** Also those that the list doesn't show yet. Null when they can't be read. */
  async function allTodos(): Promise<readonly RecordTodo[] | null> {
    if (!state.todosHasMore) return state.todos
    // Reads on until no page is left, without touching the list on screen or its page count.
    const loaded = await readUpTo(Infinity)
    return typeof loaded === 'string' ? null : mergeById([], itemsIn(loaded))
  }

  /** As many again, whatever is loading. */
  async function reload(kept?: readonly RecordTodo[]) {
    loads.cancel()
    state.todosLoading = false
    await refreshTodos(false, kept)
  }

  /** Others may have written since. */
  async function catchUp() {
    // Offline, the list stays as it is and gets no error text.
    if (host.online()) await refreshTodos()
  }

  function replace(id: string, change: Partial<RecordTodo>) {
    state.todos = state.todos.map((todo) => (todo.id === id ? { ...todo, ...change } : todo))
  }

  /**
   * Without an id, a new one. Another phone may have changed what the user left as it was. `begun` is
   * the to-do that the user began with: the list may have been loaded anew since.
   */
  async function saveTodo(id: string, edit: TodoEdit, begun = todoOf(id)): Promise<boolean> {
    const { title, content, deadline, enableReminder } = edit
    const before = id ? begun : undefined
    // An id whose to-do is neither in the list nor handed in can't be compared with anything, so
    // nothing is saved.
    if (!title.trim() || (id && !before)) return false
    // Only what differs is sent: if just the deadline changed, `{ deadline }`. A missing
    // description or deadline equals an empty text. A new to-do always has its title here, but no
    // empty content.
    const fields: TodoFields = {
      ...(title !== before?.title && { title }),
      ...(content !== (before?.description ?? '') && { content }),
      ...(deadline !== (before?.deadline ?? '') && { deadline }),
    }
    const isHere = visit()
    const answer = await (before
      ? changeTodo(before, fields, enableReminder)
      : createTodo(fields, enableReminder))
    if (answer?.code !== 200) return false
    // The to-do is saved even if the user has left; only the reload depends on the visit.
    if (isHere()) await reload()
    return true
  }

  async function changeTodo(begun: RecordTodo, fields: TodoFields, isWanted?: boolean) {
    const { id } = begun
    const place = recordId()
    const isHere = visit()
    // Wider than `isHere`: an edit still goes out after the user leaves the record, as long as
    // they stay in the same space.
    const isOurs = sameSpace(host.identity)
    const own = sent.get(id) ?? []
    // Noted before sending, so a text that arrived though its answer was lost still counts as the
    // user's own. `own` was taken earlier and doesn't include this edit.
    sent.set(id, [...own, fields])
    let before = begun
    /** Null when somebody else has written there meanwhile, and the user leaves it so. */
    async function send() {
      const asked = await askBeforeChange({
        recordId: place,
        id,
        fields,
        known: [fieldsOf(begun), ...own],
        isHere: isOurs,
        // Without a way to ask, the other person's text stays.
        confirm: async (theirs) => (await host.confirmOverwrite?.(theirs)) ?? false,
        show(now) {
          before = now
          if (isHere()) replace(id, now)
        },
      })
      if (asked !== 'mayChange') return asked && notSent(asked)
      // Nothing to send counts as success, since the wish for a reminder may be all that changed.
      if (!Object.keys(fields).length) return success
      return answerFor(begun, await saveRecordTodo(place, id, fields), isHere)
    }
    // After a lost answer, the to-do found is laid under the sent fields; if that makes no
    // difference, the change had arrived.
    return write(`todo:${id}`, 'todo', send, {
      name: `todo:${id}`,
      find: lookUp(begun, isHere, (now) =>
        isSameTodo({ ...fieldsOf(now), ...fields }, fieldsOf(now)),
      ),
      taken: () => host.syncTodoReminder?.(begun, changedTodo(before, fields), isWanted),
    })
  }

  async function createTodo(fields: TodoFields, isWanted?: boolean) {
    const place = recordId()
    // The ids from before tell the new to-do from an older one with the same text when it has to
    // be looked up.
    const known = new Set(state.todos.map((todo) => todo.id))
    const { title, content = '', deadline = '' } = fields
    return write('todo:new', 'todo', () => saveRecordTodo(place, '', fields), {
      name: `todo:new:${JSON.stringify([place, title, content, deadline])}`,
      isNew: true,
      find: lookUpTodo(
        place,
        (todo) => !known.has(todo.id) && isSameTodo(fields, fieldsOf(todo)),
        (todo) => (todo ? written({ ...fields, public_id: todo.id }) : notWritten),
      ),
      taken(data) {
        const saved = parseRecordTodo(data)
        if (saved) host.syncTodoReminder?.(null, changedTodo(saved, fields), isWanted)
      },
    })
  }

  async function toggleTodo(id: string): Promise<boolean> {
    const { todoTicks: ticks } = state
    // A tick still waiting for its answer outranks the list, so a quick second tap turns the first
    // one back.
    const shown = ticks.get(id) ?? todoOf(id)
    if (!shown) return false
    // A new object for each tap: comparing identity later tells this tick from a newer one with
    // the same value.
    const wanted = { done: !shown.done }
    ticks.set(id, wanted)
    // On success the list has the new value before the tick is removed; on failure removing the
    // tick brings the old value back.
    const isSaved = await switchTodo(id, 'done', wanted.done, setRecordTodoStatus)
    // Unless the user has changed their mind meanwhile.
    if (ticks.get(id) === wanted) ticks.delete(id)
    return isSaved
  }

  // Has no counterpart to the ticks, so a pin shows only after the service has answered.
  const pinTodo = (id: string) =>
    switchTodo(id, 'indexShow', !todoOf(id)?.indexShow, setRecordTodoIndexShow)

  async function switchTodo(
    id: string,
    field: 'done' | 'indexShow',
    isOn: boolean,
    send: (id: string, isOn: boolean) => Promise<ApiResponse>,
  ): Promise<boolean> {
    const todo = todoOf(id)
    if (!todo) return false
    // The opposite of what is wanted, not the list's value, which lags behind quick taps: if the
    // list says open and the second tap wants open, the to-do was done just before.
    const before = { ...todo, [field]: !isOn }
    const isHere = visit()
    const switchIt = async () => answerFor(before, await send(id, isOn), isHere)
    // The running write is named by field, such as `done:7` or `indexShow:7`, so the page can tell
    // a tick from a pin.
    const answer = await write(`${field}:${id}`, 'todo', switchIt, {
      name: `todo:${id}`,
      find: lookUp(before, isHere, (now) => now[field] === isOn),
      taken() {
        // Pinning changes nothing that a reminder depends on.
        if (field === 'done') host.syncTodoReminder?.(before, { ...before, done: isOn })
      },
    })
    if (answer?.code === 200 && isHere()) replace(id, { [field]: isOn })
    return answer?.code === 200
  }

  async function deleteTodo(id: string): Promise<boolean> {
    const before = todoOf(id)
    if (!before) return false
    const isHere = visit()
    const place = recordId()
    // Here the lookup is the other way round: not finding the to-do means that the deletion
    // arrived.
    const answer = await write(`todo:${id}`, 'todo', () => asDeletion(deleteRecordTodo(id)), {
      name: `todo:${id}`,
      find: lookUpTodo(
        place,
        (todo) => todo.id === id,
        (left) => (left ? notWritten : written()),
      ),
      taken: () => drop(before, isHere),
    })
    return answer?.code === 200
  }

  function drop(todo: RecordTodo, isHere: () => boolean) {
    // The reminder goes even if the user has left the page; the list is touched only during the
    // same visit.
    host.syncTodoReminder?.(todo, null)
    if (isHere()) state.todos = state.todos.filter(({ id }) => id !== todo.id)
  }

  /** After a lost answer: whether the to-do is as the user wanted it. */
  function lookUp(
    todo: RecordTodo,
    isHere: () => boolean,
    isAsWanted: (now: RecordTodo) => boolean,
  ) {
    return lookUpTodo(
      recordId(),
      ({ id }) => id === todo.id,
      (now) => {
        // Treated like a 404, so both ways of learning that it is gone end in the same removal and
        // message.
        if (!now) return answerFor(todo, gone, isHere)
        return isAsWanted(now) ? written() : notWritten
      },
    )
  }

  /** Another phone may have deleted it meanwhile. */
  function answerFor(todo: RecordTodo, answer: ApiResponse, isHere: () => boolean): ApiResponse {
    if (answer.code !== 404) return answer
    drop(todo, isHere)
    return failure(translate('detail.todo.deleted'))
  }

  // Keeps the page count and the noted edits, since the record is still the same one while it is
  // processed again.
  function clear() {
    loads.cancel()
    state.todosLoading = false
    suggestions.clear()
    state.todos = []
  }

  function reset() {
    clear()
    pages = 1
    suggestions.reset()
    // Texts written during an earlier visit no longer count as known to the user.
    sent.clear()
  }

  return {
    refreshTodos,
    allTodos,
    catchUp,
    reload,
    saveTodo,
    toggleTodo,
    pinTodo,
    deleteTodo,
    resolveTodoSuggestions: suggestions.resolveTodoSuggestions,
    retryTodoSuggestion: suggestions.retryTodoSuggestion,
    clear,
    reset,
  }
}
