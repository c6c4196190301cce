/*
 * Runs patches through `buildModulePreviewBase` and `applyModulePatch` together and compares the
 * resulting previews with what a user should be shown. Two fixtures serve as the present state: a
 * small tree for mind maps and a list of three to-dos. Tables of operations cover patches that
 * fit, with their exact changes, and patches that must come back as invalid previews instead of
 * throwing. Further tests pin down unwrapping, broken ids, redaction and the upper limits.
 */
import { describe, expect, test } from 'vitest'
import { applyModulePatch, buildModulePreviewBase } from './modulePatches'

/**
 * `a1` has its text in `data` while the others have a `name`, so both places for a label are read.
 * `colour` on `b` is neither id, label nor children, which makes it an attribute whose change can
 * be seen.
 */
const tree = {
  id: 'root',
  name: 'Market',
  children: [
    { id: 'a', name: 'Stalls', children: [{ id: 'a1', data: { text: 'Bread' } }] },
    { id: 'b', name: 'Music', colour: 'red' },
  ],
}

/**
 * Builds a new base on each call. Previews are remembered by base object, so no case can get the
 * result of another one.
 */
function previewOf(module: string, data: unknown, operation: string, patch: object) {
  const base = buildModulePreviewBase(`audio:aud_1:${module}`, data, { ...patch }, operation)
  return applyModulePatch({ module: base, operation })
}

const mindmap = (operation: string, patch: object, data: unknown = tree) =>
  previewOf('mindmap', data, operation, patch)

/**
 * Makes one string of a change: an addition has no `before` and a removal no `after`, and the
 * missing side is filtered out so that no stray colon is left. Without `data`, the default tree of
 * `mindmap` is used.
 */
const changesOf = (operation: string, patch: object, data?: unknown) =>
  mindmap(operation, patch, data)?.changes.map(({ kind, before, after }) =>
    [kind, before, after].filter(Boolean).join(': '),
  )

describe('a mind map', () => {
  // Changes name a node by its path of labels. For a move within one parent the path stays the
  // same, so its place is added, counted from 1: index 0 is shown as "· 1". Deleting `a` also
  // lists its child `a1`.
  test.each([
    ['add_node', { parent_id: 'b', text: 'Choir' }, ['added: Market → Music → Choir']],
    [
      'rename_node',
      { node_id: 'a1', text: 'Cakes' },
      ['renamed: Market → Stalls → Bread: Market → Stalls → Cakes'],
    ],
    [
      'delete_node',
      { node_id: 'a' },
      ['removed: Market → Stalls', 'removed: Market → Stalls → Bread'],
    ],
    [
      'move_node',
      { node_id: 'b', parent_id: 'root', index: 0 },
      ['moved: Market → Music · 2: Market → Music · 1'],
    ],
    [
      'batch_nodes',
      {
        operations: [
          { operation: 'add_node', patch: { parent_id: 'root', text: 'Rain' } },
          { operation: 'add_node', patch: { parent_id: 'root', text: 'Sun', index: 0 } },
        ],
      },
      ['added: Market → Sun', 'added: Market → Rain'],
    ],
    [
      'replace_tree',
      {
        content: {
          ...tree,
          children: [
            { id: 'new', name: 'Food' },
            { id: 'b', name: 'Music', colour: 'blue' },
          ],
        },
      },
      [
        'added: Market → Food',
        'modified: {"colour":"red"}: {"colour":"blue"}',
        'removed: Market → Stalls',
        'removed: Market → Stalls → Bread',
      ],
    ],
  ])('shows what %s changes', (operation, patch, changes) => {
    expect(changesOf(operation, patch)).toEqual(changes)
    expect(mindmap(operation, patch)?.valid).toBe(true)
  })

  // The lines come from the present tree here, as the changed one no longer has the nodes to be
  // marked as removed. `Bread` is marked along with its parent.
  test('still shows what would be deleted', () => {
    const lines = mindmap('delete_node', { node_id: 'a' })?.tree
    expect(lines?.map(({ label, depth, tone }) => [label, depth, tone])).toEqual([
      ['Market', 0, 'unchanged'],
      ['Stalls', 1, 'removed'],
      ['Bread', 2, 'removed'],
      ['Music', 1, 'unchanged'],
    ])
  })

  const batch = (...operations: object[]) => ({ operations })
  const rename = { operation: 'rename_node', patch: { node_id: 'a', text: 'Tents' } }

  // A refused patch still gives a preview, with `valid` false. The batch of 201 goes beyond what
  // one batch may hold, and in the last case `candidate-0` would have to be a node that the same
  // batch adds, which a patch can't refer to.
  test.each([
    ['deletes its root', 'delete_node', { node_id: 'root' }],
    ['moves a node into itself', 'move_node', { node_id: 'a', parent_id: 'a1' }],
    ['moves a node to where it is', 'move_node', { node_id: 'b', parent_id: 'root', index: 1 }],
    ['changes nothing', 'rename_node', { node_id: 'a', text: 'Stalls' }],
    ['names no node', 'rename_node', { node_id: 'x', text: 'Tents' }],
    ['has an empty name', 'rename_node', { node_id: 'a', text: ' ' }],
    ['has more than it should', 'rename_node', { node_id: 'a', text: 'Tents', colour: 'red' }],
    ['is a batch of nothing', 'batch_nodes', batch()],
    ['is a batch of too much', 'batch_nodes', batch(...Array.from({ length: 201 }, () => rename))],
    [
      'names a node that is not there yet',
      'batch_nodes',
      batch(
        { operation: 'add_node', patch: { parent_id: 'root', text: 'Rain' } },
        { operation: 'add_node', patch: { parent_id: 'candidate-0', text: 'Umbrellas' } },
      ),
    ],
  ])('has no valid preview of a patch that %s', (_what, operation, patch) => {
    expect(mindmap(operation, patch)?.valid).toBe(false)
  })

  // At most four layers are taken off. The JSON string and three `content` objects are exactly
  // four; of five `content` objects one remains, which has neither id nor label and so is no tree.
  test('is found in what it is wrapped in, within reason', () => {
    const wrap = (value: unknown, times: number): unknown =>
      times ? wrap({ content: value }, times - 1) : value
    const patch = { node_id: 'a', text: 'Tents' }
    expect(mindmap('rename_node', patch, JSON.stringify(wrap(tree, 3)))?.valid).toBe(true)
    expect(mindmap('rename_node', patch, wrap(tree, 5))?.valid).toBe(false)
  })

  // An id must be a string, so the number 1 makes the whole tree unreadable and a rename has
  // nothing to work on. For `replace_tree` it is read again with ids made from places. None of
  // these equals `x`, so four removed nodes and one added make five changes.
  test('with broken ids can only be replaced', () => {
    const old = { ...tree, id: 1 }
    expect(mindmap('rename_node', { node_id: 'a', text: 'Tents' }, old)?.valid).toBe(false)
    expect(changesOf('replace_tree', { content: { id: 'x', name: 'Fair' } }, old)).toHaveLength(5)
  })

  // Attributes leave out the id, the children and the name that became the label. Of the rest,
  // `accessToken` is dropped even inside a nested object, and keys are sorted: `a` comes before
  // `b` although it was given after it.
  test('shows no secrets', () => {
    const base = buildModulePreviewBase(
      'audio:aud_1:mindmap',
      { ...tree, b: 1, a: { accessToken: 'x', kept: 2 } },
      {},
      '',
    )
    expect(base).toMatchObject({ before: { attributes: '{"a":{"kept":2},"b":1}' } })
  })
})

describe('to-dos', () => {
  // Covers the ways a to-do can be stored: ids as number and as string, a status given outright,
  // one derived from `sort` (0 means done, 3 in progress), and a suggestion, marked by `type: 2`.
  const items = [
    { id: 1, title: 'Book the hall', status: 'pending', priority: 'high' },
    { id: 'tdo_2', title: 'Call Mei', sort: 0 },
    { id: 3, title: 'Print posters', type: 2, sort: 3 },
  ]
  const todos = (operation: string, patch: object) => previewOf('todos', items, operation, patch)

  // Ids match as text, so '1' finds the to-do with the number 1. `Call Jun` is done without the
  // patch saying so, since its `sort` is 0. A deleted to-do has an empty `after`, hence the two
  // undefined values.
  test.each([
    ['create_todo', { title: 'Buy tape' }, [[undefined, 'Buy tape', 'in_progress']]],
    ['set_status', { todo_id: '1', status: 'done' }, [['Book the hall', 'Book the hall', 'done']]],
    ['update_todo', { todo_id: 'tdo_2', title: 'Call Jun' }, [['Call Mei', 'Call Jun', 'done']]],
    [
      'accept_todos',
      { todo_ids: [3], items: [{ todo_id: 3, title: 'Print 50 posters' }] },
      [['Print posters', 'Print 50 posters', 'in_progress']],
    ],
    ['delete_todo', { todo_id: 1 }, [['Book the hall', undefined, undefined]]],
  ])('show what %s changes', (operation, patch, expected) => {
    const preview = todos(operation, patch)
    expect(preview?.valid).toBe(true)
    expect(
      preview?.todos.map(({ before, after }) => [before?.title, after.title, after.status]),
    ).toEqual(expected)
  })

  const many = (count: number) => ({
    items: Array.from({ length: count }, () => ({ title: 'Buy tape' })),
  })

  // 1 and '1' are the same to-do, so changing both in one patch counts as a duplicate. An unknown
  // priority is refused, not replaced by the default.
  test.each([
    ['has a title too long by one', 'create_todo', { title: '字'.repeat(256) }],
    ['has a priority that nobody knows', 'create_todo', { title: 'Buy tape', priority: 'urgent' }],
    ['accepts what is no suggestion', 'accept_todos', { todo_ids: [1] }],
    ['changes one twice', 'update_todos', { items: [{ todo_id: 1 }, { todo_id: '1' }] }],
    ['names none', 'update_todo', { todo_id: 9, title: 'Call Jun' }],
    ['adds too many', 'append_todos', many(101)],
    ['deletes and changes', 'delete_todo', { todo_id: 1, title: 'Call Jun' }],
  ])('have no valid preview of a patch that %s', (_what, operation, patch) => {
    expect(todos(operation, patch)?.valid).toBe(false)
  })

  // Exactly at the limits, where the table above has one more. '𠮷' takes two UTF-16 units, so this
  // title has a `length` of 510 but 255 code points, and passes only because code points are
  // counted.
  test('are added up to the limits', () => {
    expect(todos('append_todos', many(100))?.valid).toBe(true)
    expect(todos('create_todo', { title: '𠮷'.repeat(255) })?.valid).toBe(true)
  })
})
