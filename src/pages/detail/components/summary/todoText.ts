import type { RecordTodo } from '@/common/detail/recordTodos'
import { deadlineText } from '@/common/todos/todoLabels'

/** The list as it is copied, a paragraph for each to-do. */
export function todoListText(todos: readonly RecordTodo[], deadlineLabel: string): string {
  return todos
    .map((todo, at) =>
      [
        `${at + 1}. ${todo.title}`,
        describedBeyondTitle(todo),
        todo.deadline && `${deadlineLabel} ${deadlineText(todo.deadline)}`,
      ]
        .filter(Boolean)
        .join('\n'),
    )
    .join('\n\n')
}

/** The description, unless it says no more than the title. */
export function describedBeyondTitle({
  title,
  description,
}: Pick<RecordTodo, 'title' | 'description'>): string {
  return description === title ? '' : description
}
