import { coerceObject, isJsonObject, type JsonObject } from '../json'
import { secretKeyPattern } from './redactedJson'

export interface MindmapNode {
  /** Each once in a tree. */
  id: string
  label: string
  /** Everything else that the service knows of it, as JSON: only to see whether it changes. */
  attributes: string
  children: MindmapNode[]
}

const mostNodes = 10_000
const deepestLevel = 100
const mostWrappings = 4

/** Of patches and what they change: `applyModulePatch` makes one invalid preview of every problem. */
export function demand(condition: unknown, problem: string): asserts condition {
  if (!condition) throw new Error(problem)
}

/**
 * The tree in whatever the service wraps it in. Throws when it isn't one. With `previewIds`, nodes are
 * named by their place: some old trees have no ids, or have them twice.
 */
export function normaliseMindmapTree(value: unknown, previewIds = false): MindmapNode {
  const ids = new Set<string>()

  function read(source: unknown, level: number, path: string): MindmapNode {
    const node = coerceObject(source)
    const data = coerceObject(node.data)
    const id = previewIds ? `preview-before:${path}` : (node.node_id ?? node.id ?? data.uid)
    const label = [node.name, node.title, node.text, data.text].find(isWords)
    demand(typeof id === 'string' && id && !ids.has(id) && label, 'invalid_tree')
    demand(level <= deepestLevel && ids.size < mostNodes, 'invalid_tree')
    ids.add(id)
    const { children = [] } = node
    demand(Array.isArray(children), 'invalid_children')
    return {
      id,
      label,
      attributes: attributesOf(node, data, label),
      children: children.map((child, at) => read(child, level + 1, `${path}.${at}`)),
    }
  }

  return read(unwrapped(value), 0, '0')
}

function unwrapped(value: unknown): unknown {
  let inner = value
  for (let step = 0; step < mostWrappings; step++) {
    if (typeof inner === 'string') inner = JSON.parse(inner)
    else if (isJsonObject(inner) && Object.hasOwn(inner, 'content')) inner = inner.content
    else break
  }
  return inner
}

const isWords = (value: unknown): value is string => typeof value === 'string' && !!value.trim()

function attributesOf(node: JsonObject, data: JsonObject, label: string): string {
  const without = (source: JsonObject, names: readonly string[]) =>
    Object.entries(source).filter(([key, value]) => !names.includes(key) && value !== label)
  const ofData = without(data, ['uid'])
  const attributes = [
    ...without(node, ['children', 'id', 'node_id', 'data']),
    ...(ofData.length ? [['data', Object.fromEntries(ofData)]] : []),
  ]
  return JSON.stringify(redactAndSortKeys(Object.fromEntries(attributes)))
}

function redactAndSortKeys(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(redactAndSortKeys)
  if (!isJsonObject(value)) return value
  const entries = Object.entries(value)
    .filter(([key]) => !secretKeyPattern.test(key))
    .toSorted(([one], [other]) => (one < other ? -1 : 1))
  return Object.fromEntries(entries.map(([key, entry]) => [key, redactAndSortKeys(entry)]))
}

/** Without a parent, it is the root. */
export function findMindmapNode(
  node: MindmapNode,
  id: unknown,
  parent?: MindmapNode,
): { node: MindmapNode; parent?: MindmapNode } | undefined {
  if (node.id === id) return { node, parent }
  for (const child of node.children) {
    const found = findMindmapNode(child, id, node)
    if (found) return found
  }
  return undefined
}
