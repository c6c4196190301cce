import {
  deleteRecordTodo,
  fetchRecordTodos,
  saveRecordTodo,
  setRecordTodoIndexShow,
  setRecordTodoStatus,
  type TodoFields,
} from '@/common/detail/detailApi'
import { parseRecordTodo, parseRecordTodos, type RecordTodo } from '@/common/detail/recordTodos'
import { isUnclear } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { mergeById } from '@/common/records/homeListItem'
import type { ApiResponse } from '@/common/request'
import {
  askBeforeChange,
  changedTodo,
  fieldsOf,
  findRecordTodo,
  isSameTodo,
} from '../todoOverwrite'
import { failure, success } from './answers'
import type { DetailCore } from './detailState'
import { createTodoSuggestions } from './todoSuggestions'

/** A to-do as the user wrote it. */
export interface TodoEdit {
  title: string
  content: string
  deadline: string
  /** Absent when the user wasn't asked. */
  enableReminder?: boolean
}

/** The to-dos of a record, and those that the AI suggests. */
export function createDetailTodos(core: DetailCore) {
  const { state, host, record, visit, write } = core
  const loads = latestRun()
  let page = 1
  /** Changes that may have arrived although no answer came, by to-do. */
  const unclearChanges = new Map<string, readonly TodoFields[]>()
  /** New to-dos that may have arrived although no answer came, with those that were there before. */
  let unclearTodos: { fields: TodoFields; known: Set<string> }[] = []

  const recordId = () => (record.isShared ? record.id : (state.detail?.id ?? ''))
  const todoOf = (id: string) => state.todos.find((todo) => todo.id === id)
  const suggestions = createTodoSuggestions(core, { recordId, reload, dropLoad })

  async function refreshTodos(more = false, kept: readonly RecordTodo[] = []) {
    if (!state.detail || state.todosLoading || (more && !state.todosHasMore)) return
    const isHere = visit()
    const isLatest = loads.start()
    const next = more ? page + 1 : 1
    Object.assign(state, { todosLoading: true, todosError: '' })
    const { code, message, data } = await fetchRecordTodos(recordId(), record.isShared, next)
    if (!isHere() || !isLatest()) return
    state.todosLoading = false
    const read = code === 200 ? parseRecordTodos(data) : null
    if (!read) {
      state.todosError = (code === 200 ? '' : message) || host.failedText()
      return
    }
    page = next
    state.todosHasMore = read.hasMore
    const todos = more ? mergeById(state.todos, read.items) : read.items
    if (!record.isShared) suggestions.take(read, more)
    const missing = kept.filter(({ id }) => todos.every((todo) => todo.id !== id))
    state.todos = [...todos, ...missing].filter(({ id }) => !suggestions.isSuggested(id))
  }

  /** The first page again, whatever is loading. */
  async function reload(kept?: readonly RecordTodo[]) {
    loads.cancel()
    state.todosLoading = false
    await refreshTodos(false, kept)
  }

  function replace(id: string, change: Partial<RecordTodo>) {
    state.todos = state.todos.map((todo) => (todo.id === id ? { ...todo, ...change } : todo))
  }

  /** A running load answers with what was there before a write. */
  function dropLoad() {
    loads.cancel()
    state.todosLoading = false
  }

  /**
   * Without an id, a new one. Another phone may have changed what the user left as it was. `begun` is
   * the to-do that the user began with: the list may have been loaded anew since.
   */
  async function saveTodo(id: string, edit: TodoEdit, begun = todoOf(id)): Promise<boolean> {
    const { title, content, deadline, enableReminder } = edit
    const before = id ? begun : undefined
    if (!title.trim() || (id && !before)) return false
    const fields: TodoFields = {
      ...(title !== before?.title && { title }),
      ...(content !== (before?.description ?? '') && { content }),
      ...(deadline !== (before?.deadline ?? '') && { deadline }),
    }
    const isSaved = await write(`todo:${id || 'new'}`, 'todo', async (isHere) => {
      const answer = await (before
        ? changeTodo(before, fields, isHere)
        : createTodo(fields, isHere))
      if (answer?.code !== 200) return answer
      if (!isHere()) {
        // A reminder moves with its date, also when the user has left the page.
        if (before) host.syncTodoReminder?.(before, changedTodo(before, fields))
        return answer
      }
      const saved = before ? (todoOf(id) ?? before) : parseRecordTodo(answer.data)
      if (saved) host.syncTodoReminder?.(before ?? null, changedTodo(saved, fields), enableReminder)
      return answer
    })
    if (isSaved) await reload()
    return isSaved
  }

  /** Null when somebody else has written there meanwhile, and the user leaves it so. */
  async function changeTodo(
    begun: RecordTodo,
    fields: TodoFields,
    isHere: () => boolean,
  ): Promise<ApiResponse | null> {
    const { id } = begun
    const own = unclearChanges.get(id) ?? []
    const asked = await askBeforeChange({
      recordId: recordId(),
      id,
      fields,
      known: [fieldsOf(begun), ...own],
      isHere,
      confirm: async (theirs) => (await host.confirmOverwrite?.(theirs)) ?? false,
      show: (now) => replace(id, now),
    })
    if (asked !== 'mayChange') return asked
    if (!Object.keys(fields).length) return success
    unclearChanges.set(id, [...own, fields])
    const answer = await saveRecordTodo(recordId(), id, fields)
    if (!isUnclear(answer)) unclearChanges.delete(id)
    return isHere() ? answerFor(begun, answer) : answer
  }

  /** One that may have arrived before is looked for first, so that it doesn't stand there twice. */
  async function createTodo(fields: TodoFields, isHere: () => boolean): Promise<ApiResponse> {
    const earlier = unclearTodos.find((other) => isSameTodo(other.fields, fields))
    const known = new Set(state.todos.map((todo) => todo.id))
    if (earlier) {
      const found = await findRecordTodo(
        recordId(),
        ({ id, title, description, deadline }) =>
          !earlier.known.has(id) && isSameTodo(fields, { title, content: description, deadline }),
      )
      if (!isHere() || 'code' in found) return 'code' in found ? found : success
      unclearTodos = unclearTodos.filter((other) => other !== earlier)
      if (found.todo) {
        const { id, title, deadline } = found.todo
        return { ...success, data: { public_id: id, title, deadline } }
      }
    }
    const answer = await saveRecordTodo(recordId(), '', fields)
    if (isUnclear(answer)) {
      unclearTodos.push({ fields, known })
      // If it did arrive, the user sees it.
      if (isHere() && host.online()) void reload()
    }
    return answer
  }

  async function toggleTodo(id: string): Promise<boolean> {
    const before = todoOf(id)
    if (!before) return false
    return write(`todo:${id}`, 'todo', async (isHere) => {
      const answer = await setRecordTodoStatus(id, !before.done)
      // The phone must not remind of it, also when the user has left the page.
      if (answer.code === 200) host.syncTodoReminder?.(before, { ...before, done: !before.done })
      if (!isHere()) return null
      if (answer.code !== 200) return answerFor(before, answer)
      dropLoad()
      replace(id, { done: !before.done })
      return answer
    })
  }

  async function pinTodo(id: string): Promise<boolean> {
    const before = todoOf(id)
    if (!before) return false
    return write(`todo:${id}`, 'todo', async (isHere) => {
      const answer = await setRecordTodoIndexShow(id, !before.indexShow)
      if (!isHere()) return null
      if (answer.code !== 200) return answerFor(before, answer)
      dropLoad()
      replace(id, { indexShow: !before.indexShow })
      return answer
    })
  }

  async function deleteTodo(id: string): Promise<boolean> {
    const before = todoOf(id)
    if (!before) return false
    return write(`todo:${id}`, 'todo', async (isHere) => {
      const answer = await deleteRecordTodo(id)
      const isGone = answer.code === 200 || answer.code === 404
      if (isGone) drop(before, isHere())
      return isGone ? success : answer
    })
  }

  function drop(gone: RecordTodo, isHere = true) {
    host.syncTodoReminder?.(gone, null)
    if (!isHere) return
    dropLoad()
    state.todos = state.todos.filter((todo) => todo.id !== gone.id)
  }

  /** Another phone may have deleted it meanwhile. */
  function answerFor(todo: RecordTodo, answer: ApiResponse): ApiResponse {
    if (answer.code !== 404) return answer
    drop(todo)
    return failure(translate('detail.todo.deleted'))
  }

  function clear() {
    dropLoad()
    suggestions.clear()
    state.todos = []
  }

  function reset() {
    clear()
    page = 1
    suggestions.reset()
    unclearChanges.clear()
    unclearTodos = []
  }

  return {
    refreshTodos,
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
