import { newCard, writeCard } from '../../data/cards.ts'
import { newNumber } from '../../data/records.ts'
import { objectList, readJsonObject, texts, type JsonObject } from '../../json.ts'
import { refusals } from '../../refusals.ts'
import { oneOf, quotesFrom, written, type Change, type Editor, type Scene } from './scene.ts'
import { ticked } from './transcript.ts'

/** People may have written anything into a node: all of it stays. */
interface Node extends JsonObject {
  id: string
  name: string
  children: Node[]
}

interface Place {
  node: Node
  /** Missing for the middle of the map. */
  parent?: Node
}

export const mindMapEditor: Editor = {
  draft(scene, operation, version) {
    const root = treeOf(scene)
    if (!root) return undefined
    const before = root
    const places = placesIn(root)
    const inner = places.filter(({ parent }) => parent)
    const leaf = oneOf(
      inner.filter(({ node }) => node.children.length === 0),
      version,
    )?.node
    const branch = oneOf(inner, version)?.node
    const text = quotesFrom(scene, 1, version)[0]?.text
    const add = text && { parent_id: oneOf(places, version)?.node.id, text }
    const rename = branch && { node_id: branch.id, text: ticked(branch.name) }
    if (operation === 'add_node') return add ? { before, patch: add } : undefined
    if (operation === 'rename_node') return rename && { before, patch: rename }
    if (operation === 'delete_node') return leaf && { before, patch: { node_id: leaf.id } }
    if (operation === 'move_node') {
      const moved = oneOf(
        inner.filter(({ node, parent }) => parent?.children.indexOf(node) !== 0),
        version,
      )
      const patch = moved && { node_id: moved.node.id, parent_id: moved.parent?.id, index: 0 }
      return patch && { before, patch }
    }
    if (operation === 'batch_nodes') {
      if (!add || !rename) return undefined
      const operations = [
        { operation: 'add_node', patch: add },
        { operation: 'rename_node', patch: rename },
      ]
      return { before, patch: { operations } }
    }
    if (root.children.length === 0) return undefined
    const shown = root.children.map((child) => ({ ...child, children: [] }))
    const turned = [...root.children].toReversed()
    const content = { ...root, children: version % 2 === 0 ? shown : turned }
    return JSON.stringify(content) === JSON.stringify(root)
      ? undefined
      : { before, patch: { content } }
  },

  touched(scene, change) {
    const root = treeOf(scene)
    if (!root || change.operation === 'replace_tree') return root
    const places = placesIn(root)
    const find = (id: unknown) => places.find(({ node }) => node.id === id)
    return stepsIn(change).map(({ operation, patch }) => {
      const { node, parent } = find(patch.node_id) ?? {}
      const name = (one?: Node) => one && [one.id, one.name]
      const what = operation === 'delete_node' ? node : name(node)
      const isMove = operation === 'move_node'
      return [what, isMove && name(parent), name(find(patch.parent_id)?.node)]
    })
  },

  apply(scene, change) {
    const { world, record } = scene
    const root = treeOf(scene)
    const content = change.patch?.content
    const isWhole = change.operation === 'replace_tree'
    if (!root || (!isWhole && !stepsIn(change).every((step) => changeTree(root, step)))) {
      return refusals.invalid
    }
    const id = newCard(record, '35').id
    return writeCard(world, record, id, JSON.stringify(isWhole ? content : root))
  },
}

/** A copy; undefined when there is no map, or when its nodes have no ids to tell them apart. */
function treeOf(scene: Scene): Node | undefined {
  const root = readNode(readJsonObject(written(scene, '35')) ?? {})
  const ids = placesIn(root).map(({ node }) => node.id)
  return ids.every(Boolean) && new Set(ids).size === ids.length ? root : undefined
}

function readNode(value: JsonObject): Node {
  const { id, name } = texts(value, 'id', 'name')
  return { ...value, id, name, children: objectList(value, 'children').map(readNode) }
}

function placesIn(node: Node, parent?: Node, places: Place[] = []): Place[] {
  places.push({ node, parent })
  for (const child of node.children) placesIn(child, node, places)
  return places
}

interface Step {
  operation: string
  patch: JsonObject
}

function stepsIn({ operation, patch = {} }: Pick<Change, 'operation' | 'patch'>): Step[] {
  if (operation !== 'batch_nodes') return [{ operation, patch }]
  return objectList(patch, 'operations').map((step) => {
    const [own] = objectList({ own: [step.patch] }, 'own')
    return { operation: texts(step, 'operation').operation, patch: own ?? {} }
  })
}

/** Changes the tree in place; false when that can't be done. */
function changeTree(root: Node, { operation, patch }: Step) {
  const places = placesIn(root)
  const found = places.find(({ node }) => node.id === patch.node_id)
  const target = places.find(({ node }) => node.id === patch.parent_id)?.node
  const { text } = texts(patch, 'text')
  const index = typeof patch.index === 'number' ? patch.index : Infinity
  if (operation === 'add_node') {
    if (!target || !text.trim()) return false
    target.children.splice(index, 0, { id: `node-${newNumber()}`, name: text, children: [] })
    return true
  }
  if (operation === 'rename_node') {
    if (!found || !text.trim()) return false
    found.node.name = text
    return true
  }
  if (!found?.parent) return false
  const { node, parent } = found
  const isInside = target && placesIn(node).some((place) => place.node === target)
  if (operation === 'move_node' && (!target || isInside)) return false
  parent.children.splice(parent.children.indexOf(node), 1)
  if (operation === 'move_node') target?.children.splice(index, 0, node)
  return true
}
