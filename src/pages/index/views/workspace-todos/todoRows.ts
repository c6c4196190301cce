import type { TodoEntry, TodoGroup } from '@/common/todos/todoAnswers'
import { deadlineText } from '@/common/todos/todoLabels'
import type { ViewListRow } from '@/components/uni-view-list/uni-view-list.vue'
import type { TodoFilter } from '../../homeState'

/** A group as the first of its rows shows it. */
interface TodoGroupView extends TodoGroup {
  /** Length and day of the recording. */
  metadata: string
  sourceLabel: string
}

export interface TodoRow extends TodoEntry, ViewListRow {
  group: TodoGroupView
  isFirst: boolean
  isLast: boolean
  /** "" without a deadline. */
  deadlineText: string
  reminderAdded: boolean
}

/** What rows show beside the to-do itself. */
interface TodoRowLook {
  filter: TodoFilter
  viewOf: (group: TodoGroup) => TodoGroupView
  deadlineLabel: string
  hasReminder: (id: string) => boolean
}

/**
 * Makes the rows of groups. Each group's are made once: those of a group that hasn't changed stay the
 * same objects, so that the list draws nothing anew when it grows or another group changes.
 */
export function todoRowMaker(look: TodoRowLook) {
  const known = new WeakMap<TodoGroup, TodoRow[]>()

  function rowsOf(group: TodoGroup): TodoRow[] {
    const made = known.get(group) ?? makeRows(group, look)
    known.set(group, made)
    return made
  }

  return (groups: readonly TodoGroup[], limit: number): TodoRow[] => {
    const rows: TodoRow[] = []
    for (const group of groups) {
      if (rows.length >= limit) break
      rows.push(...rowsOf(group))
    }
    return rows.slice(0, limit)
  }
}

export function passes(filter: TodoFilter, { done }: TodoEntry): boolean {
  return filter === 'all' || done === (filter === 'done')
}

function makeRows(group: TodoGroup, look: TodoRowLook): TodoRow[] {
  const shown = group.items.filter((todo) => passes(look.filter, todo))
  const view = look.viewOf(group)
  return shown.map((todo, index) => {
    const isFirst = index === 0
    const isLast = index === shown.length - 1
    const dueText = todo.deadline && `${look.deadlineLabel} ${deadlineText(todo.deadline)}`
    const reminderAdded = look.hasReminder(todo.id)
    const hasMeta = dueText !== '' || reminderAdded
    const layout = [isFirst, isLast, hasMeta, !group.audioId]
    return {
      ...todo,
      key: todo.id,
      type: layout.reduce((sum, holds, bit) => sum + (holds ? 2 ** bit : 0), 0),
      paddingTop: isFirst ? 12 : 0,
      group: view,
      isFirst,
      isLast,
      deadlineText: dueText,
      reminderAdded,
    }
  })
}
