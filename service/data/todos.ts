import { textIn } from '../../src/texts.ts'
import { conversationNamed } from '../speech/conversations.ts'
import { table, type World } from '../world.ts'
import { progressOf } from './progress.ts'
import { listedRecords, newNumber, onRecordEnd, type AudioRecord } from './records.ts'
import { onSpaceEnd } from './spaces.ts'

export const statuses = ['pending', 'in_progress', 'done'] as const
export const priorities = ['low', 'medium', 'high'] as const

/** Something to do, in a space. */
export interface Todo {
  /** "tdo_" and a number. */
  id: string
  space: string
  /** The id of the recording that it comes from, or "". */
  record: string
  title: string
  content: string
  /** As the app wrote it, "2026-02-03 04:05:06", or "". */
  deadline: string
  status: (typeof statuses)[number]
  /** "medium", when missing. */
  priority?: (typeof priorities)[number]
  /** Proposed by the service and not accepted yet, or turned down; missing for all others. */
  proposal?: 'open' | 'declined'
  /** Who could do it, or "". */
  assignee?: string
  /** The home page shows it. */
  isPinned?: boolean
  createdAt: number
}

export const todos = table<Todo>('todos')

/** The to-dos of one recording, or one that belongs to none. */
export interface TodoGroup {
  record?: AudioRecord
  createdAt: number
  todos: Todo[]
}

export function newTodo(known: Pick<Todo, 'space' | 'title'> & Partial<Todo>): Todo {
  return {
    id: `tdo_${newNumber()}`,
    record: '',
    content: '',
    deadline: '',
    status: 'in_progress',
    createdAt: Date.now(),
    ...known,
  }
}

/** What people said in a recording that they would do. */
function todosHeard({ id, space, conversation, language, createdAt }: AudioRecord) {
  const heard = conversationNamed(conversation)?.todos ?? []
  return heard.map((text) =>
    newTodo({ space, record: id, createdAt, title: textIn(language, text) }),
  )
}

/** With what the service proposes besides. */
export function putTodosOf(world: World, record: AudioRecord) {
  const { id, space, conversation, language, createdAt } = record
  const heard = conversationNamed(conversation)
  const known = { space, record: id, createdAt }
  const some = todosHeard(record)
  const proposals = (heard?.suggestions ?? []).map(([speaker, text]) => {
    const name = heard?.speakers[speaker]
    const assignee = name ? textIn(language, name) : ''
    return newTodo({ ...known, title: textIn(language, text), assignee, proposal: 'open' })
  })
  for (const todo of [...some, ...proposals]) todos(world).put(todo)
  return some
}

/** Those of one recording with the open proposals; none while the service still listens. */
export function todosOf(world: World, record: AudioRecord) {
  if (progressOf(record).status !== 'success') return []
  // Nobody owns the examples, so nothing is kept for them.
  if (!record.space) {
    return todosHeard(record).map((todo, index) => ({ ...todo, id: `tdo_${index + 1}` }))
  }
  return todos(world)
    .all()
    .filter((todo) => todo.record === record.id && todo.proposal !== 'declined')
}

/** What a space shows, the newest first: nothing of a recording in the bin or still being heard. */
export function todoGroupsOf(world: World, space: string): TodoGroup[] {
  const bySource = new Map<string, Todo[]>()
  for (const todo of todos(world).all()) {
    if (todo.space !== space || todo.proposal) continue
    const known = bySource.get(todo.record)
    if (known) known.push(todo)
    else bySource.set(todo.record, [todo])
  }
  const ofRecords = listedRecords(world, space).flatMap((record) => {
    const some = bySource.get(record.id)
    const isHeard = progressOf(record).status === 'success'
    return some && isHeard ? [{ record, createdAt: record.createdAt, todos: some }] : []
  })
  const standalone = (bySource.get('') ?? [])
    .toReversed()
    .map((todo) => ({ createdAt: todo.createdAt, todos: [todo] }))
  return [...ofRecords, ...standalone].toSorted((one, other) => other.createdAt - one.createdAt)
}

onRecordEnd((world, ended) => todos(world).removeWhere(({ record }) => ended.has(record)))

onSpaceEnd((world, space) => todos(world).removeWhere((todo) => todo.space === space))
