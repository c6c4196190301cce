import { readObject, texts, type JsonObject } from '../json.ts'
import { Refusal, refusals } from '../refusals.ts'
import type { World } from '../world.ts'
import { decide } from './proposals.ts'
import { findRecord } from './records.ts'
import { newTodo, priorities, statuses, todos, type Todo } from './todos.ts'
import type { Asker } from './tokens.ts'

export function addTodo(world: World, asker: Asker, body: JsonObject): Todo | Refusal {
  const id = texts(body, 'audio_public_id').audio_public_id
  const record = id && findRecord(world, asker.space, id)
  if (record === undefined) return refusals.notFound
  const changes = readChanges(body)
  if (!changes?.title) return refusals.invalid
  const known = { space: asker.space, title: changes.title, ...changes }
  const todo = newTodo(record ? { ...known, record: record.id } : known)
  todos(world).put(todo)
  return todo
}

/** Changes what the body names, and nothing else. */
export function changeTodo(world: World, asker: Asker, id: string, body: JsonObject) {
  const todo = findTodo(world, asker.space, id)
  if (!todo) return refusals.notFound
  const changes = readChanges(body)
  if (!changes) return refusals.invalid
  const changed = { ...todo, ...changes }
  todos(world).put(changed)
  return changed
}

export function removeTodo(world: World, asker: Asker, id: string) {
  const todo = findTodo(world, asker.space, id)
  if (!todo) return refusals.notFound
  todos(world).remove(todo.id)
  return undefined
}

/** Accepts several proposals of a recording at once, or none of them. */
export function acceptTodos(world: World, asker: Asker, recordId: string, body: JsonObject) {
  const record = findRecord(world, asker.space, recordId)
  if (!record) return refusals.notFound
  const given = readObject(body, 'payload')?.todo_ids
  if (body.action !== 'accept_todos' || !Array.isArray(given) || given.length === 0) {
    return refusals.invalid
  }
  const numbers = [...new Set(given)]
  const some = numbers.flatMap((number) => todos(world).get(`tdo_${number}`) ?? [])
  const areKnown = some.length === numbers.length && some.every((todo) => todo.record === record.id)
  if (!areKnown) return refusals.notFound
  return decide(world, asker, record.id, body, some, 'accepted')
}

export function findTodo(world: World, space: string, id: string) {
  const todo = todos(world).get(id)
  return todo?.space === space ? todo : undefined
}

/** The fields that the app sent; undefined when one of them can't be. */
function readChanges(body: JsonObject): Partial<Todo> | undefined {
  const changes: Partial<Todo> = {}
  const { title, content, assignee, deadline } = texts(
    body,
    'title',
    'content',
    'assignee',
    'deadline',
  )
  if ('title' in body) changes.title = title.trim()
  if ('content' in body) changes.content = content
  if ('assignee' in body) changes.assignee = assignee
  if ('deadline' in body) changes.deadline = deadline
  if ('status' in body) changes.status = statuses.find((known) => known === body.status)
  if ('priority' in body) changes.priority = priorities.find((known) => known === body.priority)
  // They come with the list of a whole team.
  const areShort = title.length <= 510 && content.length <= 5000 && assignee.length <= 200
  const isSound =
    areShort &&
    changes.title !== '' &&
    (!deadline || (deadline.length <= 100 && !Number.isNaN(Date.parse(deadline)))) &&
    (!('status' in body) || changes.status) &&
    (!('priority' in body) || changes.priority)
  return isSound ? changes : undefined
}
