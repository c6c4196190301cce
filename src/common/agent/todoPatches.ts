/*
 * Works out what a proposed patch would do to a list of to-dos, without changing the list.
 * `readTodoBase` turns the stored record into plain text values, and `previewTodoPatch` sets the
 * values before and after the patch side by side. A patch that doesn't fit the list throws, which
 * `applyModulePatch` turns into an empty invalid preview. Results that break a limit are returned
 * with their entries, but marked as invalid.
 */
import { coerceObject, type JsonObject } from '../json'
import { codePointsIn } from './agentValues'
import { holdsOnly } from './mindmapPatches'
import { demand } from './mindmapTree'
import type { ModulePreview } from './modulePatches'

/** What the assistant can change in a to-do, in the order of its fields. */
const todoPatchFields = ['title', 'content', 'assignee', 'deadline', 'status', 'priority'] as const
type TodoPatchField = (typeof todoPatchFields)[number]
type TodoPatchValues = Partial<Record<TodoPatchField, string>>

export interface TodoBaseItem {
  id: string | number
  values: TodoPatchValues
  /** The user has not accepted it yet. */
  suggested: boolean
}

export interface TodoPatchEntry {
  /**
   * The id as text, or `candidate` with or without a number for a to-do that has no id yet.
   */
  key: string
  /** Not there for a new one. */
  before?: TodoPatchValues
  /** Empty for a deleted one. */
  after: TodoPatchValues
  changed: readonly TodoPatchField[]
}

/**
 * Counts the to-dos that one patch touches, not those in the list.
 */
const mostTodos = 100
const longestTitle = 255
const longestDetail = 100
const statuses = ['pending', 'in_progress', 'done']
const priorities = ['low', 'medium', 'high']

/** The to-dos of a record that can be named; others are left out. */
export function readTodoBase(value: unknown): TodoBaseItem[] {
  const items = Array.isArray(value) ? value : coerceObject(value).items
  if (!Array.isArray(items)) return []
  // An item without a usable id is dropped, since no patch could name it. An archived one stays in
  // the list but is no longer a suggestion, so it can't be accepted.
  return items.map(coerceObject).flatMap((item) => {
    const { id, type, is_archived } = item
    if (typeof id !== 'string' && typeof id !== 'number') return []
    return { id, values: readTodoPatchValues(item), suggested: type === 2 && !is_archived }
  })
}

/**
 * Serves stored and new to-dos alike. Values that aren't strings are left out, and the given ones
 * are spread last so that they win over the defaults: `{ title: 'Buy tape' }` becomes in progress
 * with medium priority.
 */
function readTodoPatchValues(todo: JsonObject): TodoPatchValues {
  const given = todoPatchFields.filter((field) => typeof todo[field] === 'string')
  return {
    // Older ones only have their place among the others.
    status: todo.sort === 0 ? 'done' : 'in_progress',
    priority: 'medium',
    ...Object.fromEntries(given.map((field) => [field, todo[field]])),
  }
}

/** Throws when the patch doesn't fit the to-dos. */
export function previewTodoPatch(
  items: readonly TodoBaseItem[],
  operation: string,
  patch: JsonObject,
): ModulePreview {
  const todos = entriesOf(items, operation, patch).map(({ key, before, after }) => ({
    key,
    before,
    after,
    changed: todoPatchFields.filter((field) => before?.[field] !== after[field]),
  }))
  // An empty patch, such as accepting no ids, changes nothing and so can't be approved.
  const isCountable = todos.length > 0 && todos.length <= mostTodos
  // A deleted to-do has no title afterwards and would fail the check, so it is exempt.
  const isSound = operation === 'delete_todo' || todos.every(({ after }) => isValidTodo(after))
  return { kind: 'todos', valid: isCountable && isSound, tree: [], changes: [], todos }
}

type Entry = Omit<TodoPatchEntry, 'changed'>

function entriesOf(
  items: readonly TodoBaseItem[],
  operation: string,
  patch: JsonObject,
): readonly Entry[] {
  // Compares ids as text, because a patch may write 1 as '1'. Two to-dos with the same text are
  // refused as well, as it would be unclear which one is meant.
  function find(id: unknown): TodoBaseItem {
    const [found, another] = items.filter((item) => String(item.id) === String(id))
    demand(found && !another, 'missing_todo')
    return found
  }

  // Fields that the patch doesn't name keep their present value. Unlike for a new to-do, an
  // unknown field or a value that isn't text is an error here, not left out.
  function update(item: JsonObject): Entry {
    const { todo_id, ...fields } = item
    const isTexts = Object.values(fields).every((value) => typeof value === 'string')
    demand(holdsOnly(fields, todoPatchFields) && isTexts, 'invalid_todo')
    const { id, values } = find(todo_id)
    return { key: String(id), before: values, after: { ...values, ...fields } }
  }

  function listed(name: string): readonly unknown[] {
    const list = patch[name]
    demand(Array.isArray(list), 'invalid_batch')
    return list
  }

  switch (operation) {
    case 'create_todo':
      return [{ key: 'candidate', after: readTodoPatchValues(patch) }]
    case 'append_todos':
      return listed('items').map((item, at) => ({
        key: `candidate-${at}`,
        after: readTodoPatchValues(coerceObject(item)),
      }))
    case 'accept_todos': {
      // Both lists become text before they are compared, so 3 and '3' count as one id.
      const ids = listed('todo_ids').map(String)
      const edits = patch.items === undefined ? [] : listed('items').map(coerceObject)
      const edited = edits.map(({ todo_id }) => String(todo_id))
      demand(areDistinct(ids) && areDistinct(edited), 'invalid_batch')
      // Edits only accompany an acceptance: one for a to-do that isn't being accepted makes the
      // whole patch fail.
      demand(
        edited.every((id) => ids.includes(id)),
        'invalid_batch',
      )
      return ids.map((id) => {
        const { suggested, values } = find(id)
        demand(suggested, 'missing_suggestion')
        // Without an edit, `indexOf` gives -1 and the lookup undefined, so the suggestion is
        // accepted as it stands and nothing in it counts as changed.
        const edit = edits[edited.indexOf(id)]
        return edit ? update(edit) : { key: id, before: values, after: values }
      })
    }
    case 'update_todos': {
      const updates = listed('items').map((item) => update(coerceObject(item)))
      // Compares the keys of the to-dos found. Two updates of one to-do would both start from its
      // present values, and neither would show the other's change.
      demand(areDistinct(updates.map(({ key }) => key)), 'duplicate_target')
      return updates
    }
    case 'delete_todo': {
      demand(holdsOnly(patch, ['todo_id']), 'invalid_delete')
      const { id, values } = find(patch.todo_id)
      return [{ key: String(id), before: values, after: {} }]
    }
    case 'update_todo':
    case 'set_status':
      return [update(patch)]
    default:
      throw new Error('invalid_operation')
  }
}

const areDistinct = (ids: readonly string[]): boolean => new Set(ids).size === ids.length

/**
 * Checks the merged values, so a stored to-do with an unknown status also fails when a patch
 * changes only its title. A missing assignee or deadline is fine, a missing title is not.
 */
function isValidTodo(todo: TodoPatchValues): boolean {
  const { title = '', assignee = '', deadline = '', status = '', priority = '' } = todo
  return (
    title.trim() !== '' &&
    codePointsIn(title) <= longestTitle &&
    statuses.includes(status) &&
    priorities.includes(priority) &&
    [assignee, deadline].every((text) => codePointsIn(text) <= longestDetail)
  )
}
