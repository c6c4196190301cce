import { api } from '../api.ts'
import { decide } from '../data/proposals.ts'
import { titleOf } from '../data/recordAnswers.ts'
import { findRecord } from '../data/records.ts'
import { recordTodos, todoItem } from '../data/todoAnswers.ts'
import { acceptTodos, addTodo, changeTodo, findTodo, removeTodo } from '../data/todoChanges.ts'
import { statuses, todoGroupsOf, todos, type Todo, type TodoGroup } from '../data/todos.ts'
import { dateText } from '../dates.ts'
import { pageOf } from '../paging.ts'
import { Refusal, refusals } from '../refusals.ts'

/** Pages hold whole recordings with all their to-dos, unless the app asks for those of one. */
api.get('/api/todos', ({ world, asker, query }) => {
  const { group_by, audio_public_id: id } = query
  // An ID without grouping asks for the to-dos of one recording, and the days in the query are not
  // applied here. With grouping, the ID narrows the groups below instead.
  if (id && !group_by) {
    const record = findRecord(world, asker.space, id)
    return record ? recordTodos(world, record, query) : refusals.notFound
  }
  const groups = todoGroupsOf(world, asker.space).filter(
    (group) => isWithin(group, query) && (!id || group.record?.id === id),
  )
  const page = pageOf(groups, query)
  if (group_by === 'audio') return { ...page, list: page.list.map(groupItem) }
  // Here the pages count single to-dos. Two groups of three with a page size of 2 make one page
  // when grouped, but three pages here.
  return pageOf(groups.flatMap((group) => group.todos).map(todoItem), query)
})

api.get('/api/todos/summary', ({ world, asker, query }) => {
  const some = todoGroupsOf(world, asker.space)
    .filter((group) => isWithin(group, query))
    .flatMap((group) => group.todos)
  const count = (wanted: Todo['status']) => some.filter(({ status }) => status === wanted).length
  // The names are bound by position, so they must follow the order of `statuses`. Another order
  // there would swap the counts without an error.
  const [pending, in_progress, done] = statuses.map(count)
  return { total: some.length, pending, in_progress, done }
})

api.post('/api/todos', ({ world, asker, body }) => {
  const todo = addTodo(world, asker, body)
  return todo instanceof Refusal ? todo : todoItem(todo)
})

/** The app sends only what its user changed. A type of 0 accepts a proposal. */
api.put('/api/todos/:id', ({ world, asker, params, body }) => {
  const todo = findTodo(world, asker.space, params.id)
  // A to-do that was not found goes on to `changeTodo`, which answers with the refusal.
  if (todo && body.type === 0) {
    return decide(world, asker, todo.record, body, [todo], 'accepted')
  }
  const changed = changeTodo(world, asker, params.id, body)
  return changed instanceof Refusal ? changed : todoItem(changed)
})

api.delete('/api/todos/:id', ({ world, asker, params }) => removeTodo(world, asker, params.id))

/** Turns a proposal down. */
api.put('/api/todos/:id/archive', ({ world, asker, params, body }) => {
  const todo = findTodo(world, asker.space, params.id)
  if (!todo) return refusals.notFound
  // Accepts the number 1 and nothing else, so a proposal cannot be brought back by sending 0.
  if (body.is_archived !== 1) return refusals.invalid
  return decide(world, asker, todo.record, body, [todo], 'declined')
})

api.put('/api/todos/:id/index-show', ({ world, asker, params, body }) => {
  const todo = findTodo(world, asker.space, params.id)
  if (!todo) return refusals.notFound
  if (body.index_show !== 0 && body.index_show !== 1) return refusals.invalid
  todos(world).put({ ...todo, isPinned: body.index_show === 1 })
  return undefined
})

api.patch('/api/audio/:id/modules/todos', ({ world, asker, params, body }) =>
  acceptTodos(world, asker, params.id, body),
)

/** By the day of the recording; by its own for a to-do without one. */
function isWithin({ createdAt }: TodoGroup, query: Record<string, string | undefined>) {
  const { start_time: first, end_time: last } = query
  // The first ten characters are the day, as in 2026-03-06, and such texts sort like the dates
  // themselves. Both ends are included, so the same day as start and end finds that day. A bound
  // that is missing or empty leaves its side open.
  const day = dateText(createdAt).slice(0, 10)
  return (!first || day >= first) && (!last || day <= last)
}

/**
 * The date stands outside `audio` as well, because `audio` is null for a to-do without a
 * recording.
 */
function groupItem({ record, createdAt, todos: some }: TodoGroup) {
  return {
    audio: record
      ? {
          public_id: record.id,
          ai_title: titleOf(record),
          file_name: record.fileName,
          source: record.source,
          duration_seconds: record.duration,
          created_at: dateText(record.createdAt),
        }
      : null,
    created_at: dateText(createdAt),
    todos: some.map(todoItem),
  }
}
