import { api } from '../api.ts'
import { titleOf } from '../data/recordAnswers.ts'
import { findRecord } from '../data/records.ts'
import { newTodo, todoGroupsOf, todos, type Todo, type TodoGroup } from '../data/todos.ts'
import { dateText } from '../dates.ts'
import { texts, type JsonObject } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'

/** Pages hold whole recordings with all their to-dos, unless the app asks for those of one. */
api.get('/api/todos', ({ world, asker, query }) => {
  const { group_by, audio_public_id: id } = query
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

/** The app sends only what its user changed. */
api.put('/api/todos/:id', ({ world, asker, params, body }) => {
  const todo = findTodo(world, asker.space, params.id)
  if (!todo) return refusals.notFound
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

function todoItem({ id, title, content, deadline, status, createdAt }: Todo) {
  return {
    public_id: id,
    title,
    content,
    deadline: deadline || null,
    status,
    created_at: dateText(createdAt),
  }
}
