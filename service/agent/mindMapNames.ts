import { objectList, readJsonObject, texts, type JsonObject } from '../json.ts'

/** What stands in a mind map, from its middle outwards. People may have changed it to anything. */
export function namesIn(content: string): string[] {
  const root = readJsonObject(content)
  return root ? nodesFrom(root).map(nameOf) : []
}

/** Its ends say something; all else stands over them like a title. */
export function pointsIn(content: string): string[] {
  const root = readJsonObject(content)
  const ends = root
    ? nodesFrom(root).filter((node) => objectList(node, 'children').length === 0)
    : []
  return ends.map(nameOf).filter((name) => name.trim())
}

/** Without recursion: a map may be deeper than that goes. */
function nodesFrom(root: JsonObject): JsonObject[] {
  const nodes: JsonObject[] = []
  const left = [root]
  for (let node = left.pop(); node; node = left.pop()) {
    nodes.push(node)
    for (const child of objectList(node, 'children').toReversed()) left.push(child)
  }
  return nodes
}

function nameOf(node: JsonObject) {
  return texts(node, 'name').name
}
