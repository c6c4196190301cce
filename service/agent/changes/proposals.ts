import { createHash } from 'node:crypto'
import type { ChangedModule, Proposal } from '../../data/agentInteractions.ts'
import { progressOf } from '../../data/progress.ts'
import type { World } from '../../world.ts'
import type { Place } from '../place.ts'
import { commentsEditor } from './comments.ts'
import { mindMapEditor } from './mindMap.ts'
import { sceneReader, type Editor, type Scene } from './scene.ts'
import { summaryEditor } from './summary.ts'
import { titleEditor } from './title.ts'
import { todosEditor } from './todos.ts'
import { transcriptEditor } from './transcript.ts'

export const editors: Record<ChangedModule, Editor> = {
  summary: summaryEditor,
  todos: todosEditor,
  mindmap: mindMapEditor,
  transcript: transcriptEditor,
  comments: commentsEditor,
  title: titleEditor,
}

type Wish = Pick<Proposal, 'title' | 'module' | 'operation' | 'version' | 'isOldForm'>

/** Undefined when there is nothing of the kind to change. */
export function propose(scene: Scene | undefined, wish: Wish): Proposal | undefined {
  if (!scene?.isReady) return undefined
  const { title, module, operation, version, isOldForm } = wish
  const draft = editors[module].draft(scene, operation, version)
  if (!draft) return undefined
  const seen = touchedBy(scene, { module, operation, ...draft })
  const known = { kind: 'proposal', record: scene.record.id, seen } as const
  return { ...known, title, module, operation, version, isOldForm, ...draft }
}

/** What a change is about, as it stands now, in a form that can be compared. */
export function touchedBy(
  scene: Scene,
  change: Pick<Proposal, 'module' | 'operation' | 'content' | 'patch' | 'before'>,
) {
  return JSON.stringify(editors[change.module].touched(scene, change)) ?? ''
}

/** Names what stands somewhere since then: each change gives it another one. */
export function revisionOf(touched: string, since = 0) {
  return createHash('sha256').update(`${since}/${touched}`).digest('base64url').slice(0, 16)
}

/** Looks at the recording that it is to change: the wanted one, or else the latest there. */
export function readerFor(
  world: World,
  asker: Scene['asker'],
  { records }: Pick<Place, 'records'>,
  wanted = '',
) {
  const isThere = records.some(({ id }) => id === wanted)
  const latest = records.find((record) => progressOf(record).status === 'success')
  return sceneReader(world, asker, isThere ? wanted : (latest?.id ?? ''))
}
