import { api } from '../api.ts'
import { titleOf } from '../data/recordAnswers.ts'
import { decide } from '../data/proposals.ts'
import { findRecord } from '../data/records.ts'
import { recordTodos, todoItem } from '../data/todoAnswers.ts'
import { newTodo, todoGroupsOf, todos, type Todo, type TodoGroup } from '../data/todos.ts'
import { dateText } from '../dates.ts'
import { readObject, texts, type JsonObject } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'

/** Pages hold whole recordings with all their to-dos, unless the app asks for those of one. */
api.get('/api/todos', ({ world, asker, query }) => {
  const { group_by, audio_public_id: id } = query
  if (id && !group_by) {
    const record = findRecord(world, asker.space, id)
    return record ? recordTodos(world, record, query) : refusals.notFound
  }
  const groups = todoGroupsOf(world, asker.space).filter(
    (group) => isWithin(group, query) && (!id || group.record?.id === id),
  )
  const page = pageOf(groups, query)
  if (group_by === 'audio') return { ...page, list: page.list.map(groupItem) }
  return pageOf(groups.flatMap((group) => group.todos).map(todoItem), query)
})

api.get('/api/todos/summary', ({ world, asker, query }) => {
  const some = todoGroupsOf(world, asker.space)
    .filter((group) => isWithin(group, query))
    .flatMap((group) => group.todos)
  const done = some.filter(({ status }) => status === 'done').length
  return { total: some.length, done, pending: 0, in_progress: some.length - done }
})

api.post('/api/todos', ({ world, asker, body }) => {
  const id = texts(body, 'audio_public_id').audio_public_id
  const record = id && findRecord(world, asker.space, id)
  if (record === undefined) return refusals.notFound
  const changes = readChanges(body)
  if (!changes?.title) return refusals.invalid
  const known = { space: asker.space, title: changes.title, ...changes }
  const todo = newTodo(record ? { ...known, record: record.id } : known)
  todos(world).put(todo)
  return todoItem(todo)
})

/** The app sends only what its user changed. A type of 0 accepts a proposal. */
api.put('/api/todos/:id', ({ world, asker, params, body }) => {
  const todo = findTodo(world, asker.space, params.id)
  if (!todo) return refusals.notFound
  if (body.type === 0) {
    return decide(world, asker, todo.record, body, [todo], 'accepted')
  }
  const changes = readChanges(body)
  if (!changes) return refusals.invalid
  const changed = { ...todo, ...changes }
  todos(world).put(changed)
  return todoItem(changed)
})

api.delete('/api/todos/:id', ({ world, asker, params }) => {
  const todo = findTodo(world, asker.space, params.id)
  if (!todo) return refusals.notFound
  todos(world).remove(todo.id)
})

/** Turns a proposal down. */
api.put('/api/todos/:id/archive', ({ world, asker, params, body }) => {
  const todo = findTodo(world, asker.space, params.id)
  if (!todo) return refusals.notFound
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

/** Accepts several proposals of a recording at once, or none of them. */
api.patch('/api/audio/:id/modules/todos', ({ world, asker, params, body }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  const numbers = readObject(body, 'payload')?.todo_ids
  if (body.action !== 'accept_todos' || !Array.isArray(numbers) || numbers.length === 0) {
    return refusals.invalid
  }
  const some = numbers.flatMap((number) => todos(world).get(`tdo_${number}`) ?? [])
  const areKnown = some.length === numbers.length && some.every((todo) => todo.record === record.id)
  if (!areKnown) return refusals.notFound
  return decide(world, asker, record.id, body, some, 'accepted')
})

function findTodo(world: World, space: string, id: string) {
  const todo = todos(world).get(id)
  return todo?.space === space ? todo : undefined
}

/** By the day of the recording; by its own for a to-do without one. */
function isWithin({ createdAt }: TodoGroup, query: Record<string, string | undefined>) {
  const { start_time: first, end_time: last } = query
  const day = dateText(createdAt).slice(0, 10)
  return (!first || day >= first) && (!last || day <= last)
}

/** The fields that the app sent; undefined when one of them can't be. */
function readChanges(body: JsonObject): Partial<Todo> | undefined {
  const changes: Partial<Todo> = {}
  const { title, content, deadline, status } = texts(body, 'title', 'content', 'deadline', 'status')
  if ('title' in body) changes.title = title.trim()
  if ('content' in body) changes.content = content
  if ('deadline' in body) changes.deadline = deadline
  if (status === 'done' || status === 'in_progress') changes.status = status
  const isSound =
    changes.title !== '' &&
    (!deadline || !Number.isNaN(Date.parse(deadline))) &&
    (!('status' in body) || changes.status)
  return isSound ? changes : undefined
}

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
