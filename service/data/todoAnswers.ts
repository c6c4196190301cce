import { dateText } from '../dates.ts'
import { pageOf } from '../paging.ts'
import type { World } from '../world.ts'
import { proposalsRevision } from './proposals.ts'
import { numberOf, type AudioRecord } from './records.ts'
import { todosOf, type Todo } from './todos.ts'

/** The to-dos of one recording as its page shows them. */
export function recordTodos(
  world: World,
  record: AudioRecord,
  query: Record<string, string | undefined>,
) {
  const revision = proposalsRevision(world, record.id)
  const page = pageOf(todosOf(world, record), query)
  const list = page.list.map((todo) => ({
    ...todoItem(todo),
    ...(todo.proposal && { type: 2, write_revision: revision }),
  }))
  return { ...page, list }
}

export function todoItem({ id, title, content, deadline, status, createdAt, ...more }: Todo) {
  return {
    id: numberOf({ id }),
    public_id: id,
    title,
    content,
    deadline: deadline || null,
    status,
    priority: more.priority ?? 'medium',
    type: 0,
    is_archived: 0,
    assignee: more.assignee ?? '',
    index_show: Number(more.isPinned === true),
    created_at: dateText(createdAt),
  }
}
