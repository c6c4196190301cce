import { isJsonObject, jsonField } from '../json'
import { readTodoPage, type TodoItem } from '../types/todos'

/** A to-do of the record. */
export interface RecordTodo {
  id: string
  title: string
  description: string
  deadline: string
  done: boolean
  /** The home page shows it. */
  indexShow: boolean
}

/** A to-do that the AI suggests. */
export interface TodoSuggestion {
  id: string
  title: string
  description: string
  /** The date alone. */
  deadline: string
  assignee: string
}

/** What accepting or rejecting a suggestion needs to know. */
export interface TodoSuggestionWrite {
  /** The number by which a batch names it. */
  batchId: number | null
  revision: string
  /** The to-do that it becomes. */
  formal: RecordTodo
}

export interface RecordTodoPage {
  items: RecordTodo[]
  suggestions: TodoSuggestion[]
  suggestionWrites: Map<string, TodoSuggestionWrite>
  hasMore: boolean
  /** With the suggestions; null where nobody counts. */
  total: number | null
}

/** Null for an answer that has no list although there are to-dos. */
export function parseRecordTodos(value: unknown): RecordTodoPage | null {
  const page = readTodoPage(value)
  if (!page) return null
  const suggested = page.list.filter(({ type, is_archived }) => type === 2 && !is_archived)
  return {
    items: page.list.filter(({ type }) => type !== 2).map(todoOf),
    suggestions: suggested.map((todo) => ({
      id: todo.public_id,
      title: todo.title,
      description: todo.content,
      deadline: todo.deadline.slice(0, 10),
      assignee: todo.assignee,
    })),
    suggestionWrites: new Map(suggested.map((todo) => [todo.public_id, writeOf(todo)])),
    hasMore: page.hasMore,
    total: page.pagination.total,
  }
}

/** The one to-do that the service answers with after a write. */
export function parseRecordTodo(value: unknown): RecordTodo | null {
  const row = isJsonObject(jsonField(value, 'todo')) ? jsonField(value, 'todo') : value
  return parseRecordTodos({ list: [row] })?.items[0] ?? null
}

function todoOf(todo: TodoItem): RecordTodo {
  return {
    id: todo.public_id,
    title: todo.title,
    description: todo.content,
    deadline: todo.deadline,
    done: todo.status === 'done',
    indexShow: todo.index_show,
  }
}

function writeOf(todo: TodoItem): TodoSuggestionWrite {
  const batchId = Number.isSafeInteger(todo.id) && todo.id > 0 ? todo.id : null
  return { batchId, revision: todo.write_revision, formal: todoOf(todo) }
}
