/*
 * Works out what a proposed patch would make of a mind map and how to show it before approval.
 * previewMindmapPatch has patchedTree build the new tree beside the old one, then changesBetween
 * compares the two by node id, and the changes give each line of the shown tree its tone. Anything
 * that doesn't fit is thrown by demand, so a preview exists only for a patch that could be applied
 * as a whole. The tree passed in is never changed.
 */
import { coerceObject, isWholeNumber, type JsonObject } from '../json'
import { demand, findMindmapNode, normaliseMindmapTree, type MindmapNode } from './mindmapTree'
import type { ModulePreview } from './modulePatches'

export type MindmapChangeKind = 'added' | 'removed' | 'renamed' | 'moved' | 'modified'

/** `before` and `after` are paths; of a modified node, its attributes. */
export interface MindmapChange {
  /**
   * The id of the node. It can occur more than once in a list, as a node may be both renamed and
   * moved.
   */
  key: string
  kind: MindmapChangeKind
  before: string
  after: string
}

export interface PreviewTreeLine {
  key: string
  label: string
  /** 0 for the root. */
  depth: number
  tone: MindmapChangeKind | 'unchanged'
}

const mostOperations = 200

/**
 * Used to refuse a patch with unknown fields, instead of ignoring them where the user wouldn't see
 * them.
 */
export const holdsOnly = (patch: JsonObject, fields: readonly string[]): boolean =>
  Object.keys(patch).every((key) => fields.includes(key))

/** Changes the tree in place. The number tells new nodes of one patch apart. */
function applyMindmapNodeOp(
  tree: MindmapNode,
  operation: string,
  patch: JsonObject,
  sequence: number,
) {
  const { node_id, parent_id, index, text } = patch
  const names = [node_id, parent_id, text]
  demand(holdsOnly(patch, ['node_id', 'parent_id', 'index', 'text']), 'invalid_patch')
  demand(
    names.every((name) => name === undefined || typeof name === 'string'),
    'invalid_patch',
  )
  // Only undefined counts as lacking; a field that is null was given.
  const lacks = (...fields: unknown[]) => fields.every((field) => field === undefined)
  const isWords = typeof text === 'string' && text.trim() !== ''
  const found = findMindmapNode(tree, node_id)
  const target = findMindmapNode(tree, parent_id)?.node

  function insert(parent: MindmapNode, node: MindmapNode) {
    const { children } = parent
    // Without an index the node goes last. An index equal to the number of children is allowed and
    // means the same.
    const at = index === undefined ? children.length : index
    demand(isWholeNumber(at) && at <= children.length, 'invalid_index')
    children.splice(at, 0, node)
  }

  function take({ node, parent }: { node: MindmapNode; parent?: MindmapNode }) {
    parent?.children.splice(parent.children.indexOf(node), 1)
  }

  if (operation === 'add_node') {
    demand(target && lacks(node_id) && isWords, 'invalid_add')
    const id = newId(tree, `candidate-${sequence}`)
    insert(target, { id, label: text, attributes: '{}', children: [] })
  } else if (operation === 'rename_node') {
    demand(found && lacks(parent_id, index) && isWords, 'invalid_rename')
    found.node.label = text
  } else if (operation === 'delete_node') {
    // The root has no parent, so it can be neither deleted nor moved.
    demand(found?.parent && lacks(parent_id, index, text), 'invalid_delete')
    take(found)
  } else {
    demand(operation === 'move_node', 'invalid_operation')
    demand(found?.parent && target && lacks(text), 'invalid_move')
    // A node put below itself would be cut off from the tree together with its new parent.
    demand(!findMindmapNode(found.node, target.id), 'invalid_move')
    // Taken out first, so the index counts the children that are left: moving A to 2 among A, B, C
    // gives B, C, A, and 3 would be refused.
    take(found)
    insert(target, found.node)
  }
}

/**
 * Adds "-new" until the id is free, as "candidate-0" may already be in the tree.
 */
const newId = (tree: MindmapNode, id: string): string =>
  findMindmapNode(tree, id) ? newId(tree, `${id}-new`) : id

/** Throws when the patch doesn't fit the tree. */
export function previewMindmapPatch(
  before: MindmapNode | undefined,
  operation: string,
  patch: JsonObject,
): ModulePreview {
  demand(before, 'missing_tree')
  const after = patchedTree(before, operation, patch)
  const changes = changesBetween(before, after, {
    isReplaced: operation === 'replace_tree',
    moved: movedIds(operation, patch),
  })
  // A node with several changes gets the tone of the last one: renamed and moved shows as moved.
  const tones = new Map(changes.map(({ key, kind }) => [key, kind]))
  // What is deleted could not be seen in the new tree.
  const shown = placesIn(operation === 'delete_node' ? before : after)
  // A patch without effect, such as a new label equal to the old one, gives no changes and is
  // therefore not valid. Nodes deleted within a batch are missing from the tree but still listed
  // among the changes.
  return {
    kind: 'mindmap',
    valid: changes.length > 0,
    tree: [...shown.values()].map(({ node: { id, label }, depth }) => ({
      key: id,
      label,
      depth,
      tone: tones.get(id) ?? 'unchanged',
    })),
    changes,
    todos: [],
    mindmap: { before, after },
  }
}

function patchedTree(before: MindmapNode, operation: string, patch: JsonObject): MindmapNode {
  if (operation === 'replace_tree') {
    demand(holdsOnly(patch, ['content']), 'invalid_replacement')
    return normaliseMindmapTree(patch.content)
  }
  // Operations change the tree in place, and the old one is still needed for the comparison.
  const tree = copyOf(before)
  if (operation !== 'batch_nodes') {
    applyMindmapNodeOp(tree, operation, patch, 0)
    return tree
  }
  const { operations } = patch
  demand(holdsOnly(patch, ['operations']) && Array.isArray(operations), 'invalid_batch')
  demand(operations.length > 0 && operations.length <= mostOperations, 'invalid_batch')
  operations.map(coerceObject).forEach((entry, at) => {
    demand(holdsOnly(entry, ['operation', 'patch']), 'invalid_batch')
    const own = coerceObject(entry.patch)
    // Each names nodes of the tree that the user knows, not of one in between.
    const named = [own.node_id, own.parent_id].filter((id) => id !== undefined)
    // A node added earlier in the batch can't be named, though it has an id by then. One deleted
    // earlier passes here and is refused by applyMindmapNodeOp, which no longer finds it.
    demand(
      named.every((id) => findMindmapNode(before, id)),
      'invalid_target',
    )
    applyMindmapNodeOp(tree, String(entry.operation), own, at)
  })
  return tree
}

/**
 * The other fields are plain text, so only the children need copies of their own.
 */
const copyOf = (node: MindmapNode): MindmapNode => ({
  ...node,
  children: node.children.map(copyOf),
})

function movedIds(operation: string, patch: JsonObject): Set<unknown> {
  const operations = Array.isArray(patch.operations) ? patch.operations.map(coerceObject) : []
  // A single operation is treated as a batch of one.
  const moves = operation === 'batch_nodes' ? operations : [{ operation, patch }]
  return new Set(
    moves
      .filter((move) => move.operation === 'move_node')
      .map((move) => coerceObject(move.patch).node_id),
  )
}

interface Place {
  node: MindmapNode
  depth: number
  /** The labels from the root on. */
  path: string
  parentId?: string
  position: number
}

/** By id, the root first and each node before its children. */
function placesIn(root: MindmapNode): Map<string, Place> {
  const places = new Map<string, Place>()
  function add(node: MindmapNode, position: number, parent?: Place) {
    const place = {
      node,
      depth: parent ? parent.depth + 1 : 0,
      path: parent ? `${parent.path} → ${node.label}` : node.label,
      parentId: parent?.node.id,
      position,
    }
    places.set(node.id, place)
    node.children.forEach((child, at) => add(child, at, place))
  }
  add(root, 0)
  return places
}

function changesBetween(
  before: MindmapNode,
  after: MindmapNode,
  { isReplaced, moved }: { isReplaced: boolean; moved: Set<unknown> },
): MindmapChange[] {
  const old = placesIn(before)
  const now = placesIn(after)
  // A replacement names no moves, so they are found by comparing ranks; otherwise the ranks stay
  // empty and unused.
  const oldRanks = isReplaced ? ranksAmongStaying(old, now) : new Map<string, number>()
  const newRanks = isReplaced ? ranksAmongStaying(now, old) : oldRanks

  function hasMoved(id: string, from: Place, to: Place): boolean {
    if (from.parentId !== to.parentId) return true
    // Deleting the first child shifts all those after it. Without the look at `moved`, each of
    // them would be reported as moved.
    return isReplaced
      ? oldRanks.get(id) !== newRanks.get(id)
      : moved.has(id) && from.position !== to.position
  }

  function changesOf(id: string, to: Place): MindmapChange[] {
    const from = old.get(id)
    if (!from) return [{ key: id, kind: 'added', before: '', after: to.path }]
    // Places are counted from 1 for the reader: position 1 under Root → A reads "Root → A → B ·
    // 2".
    const placed = ({ path, position }: Place) => `${path} · ${position + 1}`
    const changes: (MindmapChange | false)[] = [
      from.node.label !== to.node.label && {
        key: id,
        kind: 'renamed',
        before: from.path,
        after: to.path,
      },
      hasMoved(id, from, to) && { key: id, kind: 'moved', before: placed(from), after: placed(to) },
      from.node.attributes !== to.node.attributes && {
        key: id,
        kind: 'modified',
        before: from.node.attributes,
        after: to.node.attributes,
      },
    ]
    return changes.filter((change) => change !== false)
  }

  // Whatever was below a deleted node is listed, too, since its id is gone as well.
  const removed = [...old].filter(([id]) => !now.has(id))
  return [
    ...[...now].flatMap(([id, place]) => changesOf(id, place)),
    ...removed.map(([key, { path }]): MindmapChange => ({
      key,
      kind: 'removed',
      before: path,
      after: '',
    })),
  ]
}

/** Of the children that stay with their parent: what comes or goes beside them moves nobody. */
function ranksAmongStaying(places: Map<string, Place>, others: Map<string, Place>) {
  const ranks = new Map<string, number>()
  for (const { node } of places.values()) {
    // From A, B, C to X, A, C, the staying A and C rank 0 and 1 on both sides, so neither has
    // moved. From A, C to C, A the ranks are swapped and both have.
    const staying = node.children.filter(({ id }) => others.get(id)?.parentId === node.id)
    staying.forEach(({ id }, rank) => ranks.set(id, rank))
  }
  return ranks
}
