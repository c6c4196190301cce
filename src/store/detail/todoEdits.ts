/*
 * Maps a record's to-do, whose text is `description`, to and from the fields of an edit, where the
 * same text is `content`, and compares versions of it. An edit is partial: fields left undefined
 * are ones the user didn't touch.
 */
import type { TodoFields } from '@/common/detail/detailApi'
import type { RecordTodo } from '@/common/detail/recordTodos'
import { currentLocale, translate } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { deadlineText } from '@/common/todos/todoLabels'

export const fieldsOf = ({ title, description, deadline }: RecordTodo) => ({
  title,
  content: description,
  deadline,
})

export function changedTodo(todo: RecordTodo, { content, ...fields }: TodoFields): RecordTodo {
  return { ...todo, ...fields, ...(content !== undefined && { description: content }) }
}

/** What stands now where the user writes, and isn't known to them, in words. */
export function unknownTexts(
  now: Required<TodoFields>,
  edit: TodoFields,
  known: readonly TodoFields[],
): string[] {
  // With titles "A" and "B" known, a present "C" is theirs, while a present "B" is not. An empty
  // `known` makes each field of the edit count.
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

/**
 * A missing content or deadline equals an empty one, but a missing title doesn't equal "".
 */
export const isSameTodo = (one: TodoFields, other: TodoFields) =>
  one.title?.trim() === other.title?.trim() &&
  (one.content ?? '').trim() === (other.content ?? '').trim() &&
  (one.deadline ?? '') === (other.deadline ?? '')
