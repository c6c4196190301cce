import type { MindmapNode } from '@/common/agent/mindmapTree'

interface OutlineRow {
  id: string
  label: string
  depth: number
  /** For each level above it, whether something follows there. */
  guides: readonly boolean[]
  /** Something follows on its own level. */
  goesOn: boolean
  /** The next topic begins below. */
  endsGroup: boolean
}

/** So deep, there is no room for more lines beside a text. */
const mostGuides = 8

/** The tree from top to bottom, with what is needed to draw its branches. */
export function outlineOf(root: MindmapNode): OutlineRow[] {
  const rows: OutlineRow[] = []
  function add({ id, label, children }: MindmapNode, depth: number, lines: readonly boolean[]) {
    const [goesOn = false] = lines.slice(-1)
    const guides = lines.slice(0, -1).slice(-mostGuides)
    rows.push({ id, label, depth, guides, goesOn, endsGroup: false })
    children.forEach((child, at) => {
      add(child, depth + 1, [...lines, at + 1 < children.length])
      const last = rows.at(-1)
      if (depth === 0 && last && at + 1 < children.length) last.endsGroup = true
    })
  }
  add(root, 0, [])
  return rows
}
