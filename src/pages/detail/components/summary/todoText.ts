import type { RecordTodo } from '@/common/detail/recordTodos'
import { deadlineText } from '@/common/todos/todoLabels'

/** The list as it is copied, a paragraph for each to-do. */
export function todoListText(todos: readonly RecordTodo[], deadlineLabel: string): string {
  return todos
    .map((todo, at) =>
      [
        `${at + 1}. ${todo.title}`,
        todo.description !== todo.title && todo.description,
        todo.deadline && `${deadlineLabel} ${deadlineText(todo.deadline)}`,
      ]
        .filter(Boolean)
        .join('\n'),
    )
    .join('\n\n')
}
