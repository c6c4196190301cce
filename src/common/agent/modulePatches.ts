import type { JsonObject } from '../json'
import type { AgentInteraction } from './agentInteractions'
import { previewMindmapPatch, type MindmapChange, type PreviewTreeLine } from './mindmapPatches'
import { normaliseMindmapTree, type MindmapNode } from './mindmapTree'
import {
  previewTodoPatch,
  readTodoBase,
  type TodoBaseItem,
  type TodoPatchEntry,
} from './todoPatches'

// The service applies what the user approves. Before that, the app applies it to a copy, to show what
// would come of it.

/** What would be changed, and how. */
export type ModulePreviewBase = { patch: JsonObject } & (
  | {
      kind: 'mindmap'
      /** Not there when it can't be read. */
      before?: MindmapNode
    }
  | { kind: 'todos'; before: readonly TodoBaseItem[] }
)

export interface ModulePreview {
  kind: 'mindmap' | 'todos'
  /** It can be approved. */
  valid: boolean
  /** Of a mind map: the changed one, or the present one when something is deleted. */
  tree: readonly PreviewTreeLine[]
  changes: readonly MindmapChange[]
  todos: readonly TodoPatchEntry[]
  mindmap?: { before: MindmapNode; after: MindmapNode }
}

/** Undefined for what is neither a mind map nor a list of to-dos. */
export function buildModulePreviewBase(
  resourceRef: string,
  beforeData: unknown,
  patch: JsonObject,
  operation: string,
): ModulePreviewBase | undefined {
  if (resourceRef.endsWith(':todos')) {
    return { kind: 'todos', before: readTodoBase(beforeData), patch }
  }
  if (!resourceRef.endsWith(':mindmap')) return undefined
  // A tree with broken ids can still be replaced as a whole.
  const before =
    readTree(beforeData) ?? (operation === 'replace_tree' ? readTree(beforeData, true) : undefined)
  return { kind: 'mindmap', before, patch }
}

function readTree(value: unknown, previewIds?: boolean): MindmapNode | undefined {
  try {
    return normaliseMindmapTree(value, previewIds)
  } catch {
    return undefined
  }
}

/** Screens ask for the same one again and again. */
const previews = new WeakMap<ModulePreviewBase, ModulePreview>()

/** What would come of the proposed patch, or of the user's version of it. */
export function applyModulePatch(
  { module, operation }: Pick<AgentInteraction, 'module' | 'operation'>,
  patch = module?.patch,
): ModulePreview | undefined {
  if (!module || !patch) return undefined
  const known = patch === module.patch ? previews.get(module) : undefined
  const preview = known ?? previewOf(module, operation, patch)
  if (patch === module.patch) previews.set(module, preview)
  return preview
}

function previewOf(module: ModulePreviewBase, operation: string, patch: JsonObject): ModulePreview {
  try {
    return module.kind === 'mindmap'
      ? previewMindmapPatch(module.before, operation, patch)
      : previewTodoPatch(module.before, operation, patch)
  } catch {
    return { kind: module.kind, valid: false, tree: [], changes: [], todos: [] }
  }
}
