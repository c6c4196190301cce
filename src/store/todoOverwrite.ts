import { fetchRecordTodos, type TodoFields } from '@/common/detail/detailApi'
import { parseRecordTodos, type RecordTodo } from '@/common/detail/recordTodos'
import { currentLocale, translate } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { searchList } from '@/common/lookup'
import { apiRequest, type ApiResponse } from '@/common/request'
import { deadlineText } from '@/common/todos/todoLabels'
import { failure } from './detail/answers'

/** What the user wants to change of a to-do that belongs to a recording. */
interface TodoChange {
  recordId: string
  id: string
  fields: TodoFields
  /** What the user has seen or written there. */
  known: readonly TodoFields[]
  isHere: () => boolean
  /** Shows what somebody else wrote where the user did: whether the user's own takes its place. */
  confirm: (theirs: string) => Promise<boolean>
  /** Gets the to-do as it is now. */
  show?: (now: RecordTodo) => void
}

/**
 * Reads the to-do again before it is changed, and once more after the user was asked: others write on
 * while they think. Null when it stays; a refusal when it can't be read.
 */
export async function askBeforeChange({
  recordId,
  id,
  fields,
  known,
  isHere,
  confirm,
  show,
}: TodoChange): Promise<ApiResponse | 'mayChange' | null> {
  for (let seen = [...known, fields]; ;) {
    const found = await findRecordTodo(recordId, (todo) => todo.id === id)
    if ('code' in found || !isHere()) return 'code' in found ? found : null
    if (!found.todo) return 'mayChange'
    show?.(found.todo)
    const now = fieldsOf(found.todo)
    const theirs = unknownTexts(now, fields, seen)
    if (!theirs.length) return 'mayChange'
    if (!(await confirm(theirs.join('\n'))) || !isHere()) return null
    seen = [now, fields]
  }
}

/**
 * As the service has it now; the refusal when the list can't be read. Without a recording, it is looked
 * for among those that belong to none.
 */
export async function findRecordTodo(
  recordId: string,
  isIt: (todo: RecordTodo) => boolean,
): Promise<{ todo?: RecordTodo } | ApiResponse> {
  if (!recordId) return findLooseTodo(isIt)
  for (let at = 1; ; at++) {
    const answer = await fetchRecordTodos(recordId, false, at)
    const read = answer.code === 200 ? parseRecordTodos(answer.data) : null
    if (!read) return answer.code === 200 ? failure() : answer
    const todo = read.items.find(isIt)
    if (todo || !read.hasMore) return { todo }
  }
}

/**
 * For `find` of a write whose answer was lost: `read` tells by the to-do, as it is now or isn't there, what
 * became of it.
 */
export const lookUpTodo =
  (
    recordId: string,
    isIt: (todo: RecordTodo) => boolean,
    read: (todo: RecordTodo | undefined) => ApiResponse,
  ) =>
  async (): Promise<ApiResponse | null> => {
    const found = await findRecordTodo(recordId, isIt)
    return 'code' in found ? null : read(found.todo)
  }

async function findLooseTodo(isIt: (todo: RecordTodo) => boolean) {
  let todo: RecordTodo | undefined
  const isRead = await searchList(
    (page, page_size) =>
      apiRequest({ url: 'api/todos', method: 'GET', data: { group_by: 'audio', page, page_size } }),
    ({ audio, todos }) => {
      if (!audio) todo = parseRecordTodos({ list: todos })?.items.find(isIt)
      return todo !== undefined
    },
  )
  return isRead ? { todo } : failure()
}

export const fieldsOf = ({
  title,
  description,
  deadline,
}: Pick<RecordTodo, 'title' | 'description' | 'deadline'>) => ({
  title,
  content: description,
  deadline,
})

export function changedTodo(todo: RecordTodo, { content, ...fields }: TodoFields): RecordTodo {
  return { ...todo, ...fields, ...(content !== undefined && { description: content }) }
}

/** What stands now where the user writes, and isn't known to them, in words. */
function unknownTexts(
  now: Required<TodoFields>,
  edit: TodoFields,
  known: readonly TodoFields[],
): string[] {
  const isTheirs = (field: keyof TodoFields) =>
    edit[field] !== undefined && known.every((texts) => texts[field] !== now[field])
  const { deadline } = selectDetailModuleTexts(currentLocale())
  const due = now.deadline ? deadlineText(now.deadline) : translate('detail.todo.noDueTimeHint')
  return [
    ...(isTheirs('title') ? [now.title] : []),
    ...(isTheirs('content') ? [now.content] : []),
    ...(isTheirs('deadline') ? [`${deadline} ${due}`] : []),
  ]
}

export const isSameTodo = (one: TodoFields, other: TodoFields) =>
  one.title?.trim() === other.title?.trim() &&
  (one.content ?? '').trim() === (other.content ?? '').trim() &&
  (one.deadline ?? '') === (other.deadline ?? '')
