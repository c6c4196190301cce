import { textIn, type Text } from '../../../src/texts.ts'
import { numberOf } from '../../data/records.ts'
import { todoItem } from '../../data/todoAnswers.ts'
import { acceptTodos, addTodo, changeTodo, removeTodo } from '../../data/todoChanges.ts'
import { todos, todosOf, type Todo } from '../../data/todos.ts'
import { dateText } from '../../dates.ts'
import { objectList, textList, texts, type JsonObject } from '../../json.ts'
import { Refusal } from '../../refusals.ts'
import { oneOf, quotesFrom, type Draft, type Editor, type Scene } from './scene.ts'

const day = 24 * 60 * 60 * 1000

export const todosEditor: Editor = {
  draft(scene, operation, version) {
    const { world, record } = scene
    const all = todosOf(world, record)
    const accepted = all
      .filter(({ proposal }) => !proposal)
      // Whoever asks rather means what is left to do.
      .toSorted((one, other) => Number(one.status === 'done') - Number(other.status === 'done'))
    const todo = oneOf(accepted, version)
    const change = todo && { todo_id: todo.id }

    if (operation === 'create_todo') return draftOf([], newOnes(scene, 1, version)[0])
    if (operation === 'append_todos') {
      const items = newOnes(scene, 2, version)
      return items.length > 0 ? draftOf([], { items }) : undefined
    }
    if (operation === 'accept_todos') {
      const open = all.filter(({ proposal }) => proposal === 'open')
      const [first] = open
      const items = first && [{ todo_id: first.id, priority: 'high' }]
      return first && draftOf(open, { todo_ids: open.map(({ id }) => id), items })
    }
    if (!todo || !change) return undefined
    if (operation === 'delete_todo') return draftOf([todo], change)
    if (operation === 'set_status') {
      return draftOf([todo], { ...change, status: todo.status === 'done' ? 'pending' : 'done' })
    }
    const urgent = (one: Todo) => ({ priority: one.priority === 'high' ? 'low' : 'high' })
    if (operation === 'update_todo') {
      return draftOf([todo], { ...change, ...urgent(todo), deadline: dateText(Date.now() + day) })
    }
    const some = accepted.slice(0, 3 + version)
    return draftOf(some, { items: some.map((one) => ({ todo_id: one.id, ...urgent(one) })) })
  },

  touched: ({ world, record }, { patch = {} }) =>
    concerned(patch).map((id) => {
      const todo = todos(world).get(id)
      if (todo?.record !== record.id) return null
      const { title, content, assignee, deadline, status, priority, proposal } = todo
      return [title, content, assignee, deadline, status, priority, proposal]
    }),

  apply({ world, asker, record }, { operation, patch = {} }) {
    const items = 'items' in patch ? objectList(patch, 'items') : [patch]
    if (operation === 'delete_todo')
      return removeTodo(world, asker, texts(patch, 'todo_id').todo_id)
    if (operation === 'create_todo' || operation === 'append_todos') {
      const added = items.map((item) =>
        addTodo(world, asker, { ...item, audio_public_id: record.id }),
      )
      return firstRefusal(added)
    }
    const changed = items.map(({ todo_id, ...change }) =>
      todo_id ? changeTodo(world, asker, String(todo_id), change) : undefined,
    )
    if (operation !== 'accept_todos') return firstRefusal(changed)
    const numbers = concerned(patch).map((id) => numberOf({ id }))
    const accepted = acceptTodos(world, asker, record.id, {
      action: 'accept_todos',
      payload: { todo_ids: numbers },
    })
    return firstRefusal([...changed, accepted])
  },
}

function firstRefusal(outcomes: unknown[]) {
  return outcomes.find((outcome) => outcome instanceof Refusal)
}

function draftOf(some: Todo[], patch: JsonObject | undefined): Draft | undefined {
  const items = some.map((todo) => ({
    ...todoItem(todo),
    id: todo.id,
    ...(todo.proposal && { type: 2 }),
  }))
  return patch && { before: { items }, patch }
}

/** The ids of the to-dos that are there already and that a change is about. */
function concerned(patch: JsonObject) {
  const one = texts(patch, 'todo_id').todo_id
  const several =
    textList(patch, 'todo_ids') ??
    objectList(patch, 'items').map((item) => texts(item, 'todo_id').todo_id)
  return [one, ...several].filter(Boolean)
}

const longestQuote = 80

function newOnes(scene: Scene, count: number, version: number) {
  return quotesFrom(scene, count, version).map(({ text }) => {
    const quote = [...text].slice(0, longestQuote).join('')
    const title = textIn(scene.record.language, listenAgain, { quote })
    return { title, status: 'pending', priority: 'high' }
  })
}

const listenAgain: Text = [
  '再听一遍：“{quote}”',
  '再聽一遍：「{quote}」',
  'Listen again: “{quote}”',
  'もう一度聞く：「{quote}」',
]
