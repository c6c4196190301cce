import { coerceString, finiteNumberOr, jsonField, oneOf, recordOf, type ReadBy } from '../json'
import { readId } from './ids'
import { pageOf, type PagedList } from './records'

/** A to-do, or one that the AI suggests. */
export interface TodoItem extends ReadBy<typeof readFields> {
  public_id: string
}

const readFields = recordOf({
  /** The number by which a batch of suggestions names it. */
  id: finiteNumberOr,
  audio_id: finiteNumberOr,
  user_id: coerceString,
  /** The content when it has no title of its own. */
  title: coerceString,
  content: coerceString,
  status: oneOf(['pending', 'in_progress', 'done'], 'pending'),
  priority: oneOf(['low', 'medium', 'high'], 'medium'),
  /** The date first; "" for none. */
  deadline: coerceString,
  assignee: coerceString,
  /** The home page shows it. */
  index_show: isOne,
  /** 2 for a suggestion that nobody has accepted yet. */
  type: finiteNumberOr,
  /** The suggestion was turned down. */
  is_archived: isOne,
  /** Of the suggestions, for whoever changes them. */
  write_revision: coerceString,
  created_at: coerceString,
  updated_at: coerceString,
})

export interface TodoPage extends PagedList<TodoItem> {
  hasMore: boolean
}

const todosPerPage = 100

/** Null for an answer that has no list although there are to-dos. */
export function readTodoPage(value: unknown): TodoPage | null {
  const todos = pageOf(readTodoItem)(value)
  const { page, total, total_page } = todos.pagination
  if (!Array.isArray(jsonField(value, 'list')) && total !== 0) return null
  const hasMore = total_page ? (page || 1) < total_page : todos.rowCount >= todosPerPage
  return { ...todos, hasMore }
}

/** Null for one without an id: it could neither be ticked off nor changed. */
function readTodoItem(value: unknown): TodoItem | null {
  const todo = readFields(value)
  const public_id = readId(value)
  return public_id ? { ...todo, public_id, title: todo.title || todo.content } : null
}

function isOne(value: unknown) {
  return value === 1
}
