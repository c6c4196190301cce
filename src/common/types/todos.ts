import { coerceString, finiteNumberOr, jsonField, oneOf, recordOf } from '../json'
import { readId } from './ids'
import { pageOf, type PagedList } from './records'

/** A to-do, or one that the AI suggests. */
export interface TodoItem {
  public_id: string
  /** The number by which a batch of suggestions names it. */
  id: number
  audio_id: number
  user_id: string
  /** The content when it has no title of its own. */
  title: string
  content: string
  status: 'pending' | 'in_progress' | 'done'
  priority: 'low' | 'medium' | 'high'
  /** The date first; "" for none. */
  deadline: string
  assignee: string
  /** The home page shows it. */
  index_show: boolean
  /** 2 for a suggestion that nobody has accepted yet. */
  type: number
  /** The suggestion was turned down. */
  is_archived: boolean
  /** Of the suggestions, for whoever changes them. */
  write_revision: string
  created_at: string
  updated_at: string
}

export interface TodoPage extends PagedList<TodoItem> {
  hasMore: boolean
}

export const todosPerPage = 100

/** Null for an answer that has no list although there are to-dos. */
export function readTodoPage(value: unknown): TodoPage | null {
  const todos = pageOf(readTodoItem)(value)
  const { page, total, total_page } = todos.pagination
  if (!Array.isArray(jsonField(value, 'list')) && total !== 0) return null
  const hasMore = total_page ? (page || 1) < total_page : todos.rowCount >= todosPerPage
  return { ...todos, hasMore }
}

function readTodoItem(value: unknown): TodoItem {
  const todo = readFields(value)
  return { ...todo, public_id: readId(value), title: todo.title || todo.content }
}

const isOne = (value: unknown) => value === 1

const readFields = recordOf<Omit<TodoItem, 'public_id'>>({
  id: finiteNumberOr,
  audio_id: finiteNumberOr,
  user_id: coerceString,
  title: coerceString,
  content: coerceString,
  status: oneOf(['pending', 'in_progress', 'done'], 'pending'),
  priority: oneOf(['low', 'medium', 'high'], 'medium'),
  deadline: coerceString,
  assignee: coerceString,
  index_show: isOne,
  type: finiteNumberOr,
  is_archived: isOne,
  write_revision: coerceString,
  created_at: coerceString,
  updated_at: coerceString,
})
