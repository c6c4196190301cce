import type { Locale } from '../../src/texts.ts'
import type { AgentConversation } from '../data/agentConversations.ts'
import type { AgentTask } from '../data/agentTasks.ts'
import { findRecord, listedRecords, type AudioRecord } from '../data/records.ts'
import type { World } from '../world.ts'
import { ownTodos, passagesHeard, passagesIn } from './passages.ts'

/** Where the assistant looks. */
export interface Place {
  /** The newest first. */
  records: AudioRecord[]
  /** The recording session whose sentences count, or "". */
  session: string
  /** The space whose own to-dos count, or "". */
  space: string
}

/** What was attached, else what the conversation is about, else the whole space. */
export function placeOf(
  world: World,
  { space, record: about, session }: AgentConversation,
  { resources }: Pick<AgentTask, 'resources'>,
): Place {
  const attached = resources.flatMap(({ kind, id }) =>
    kind === 'audio' ? (findRecord(world, space, id) ?? []) : [],
  )
  if (attached.length > 0) return { records: attached, session: '', space: '' }
  const all = listedRecords(world, space)
  if (!about && !session) return { records: all, session: '', space }
  const own = all.filter((record) => record.id === about || (session && record.session === session))
  return { records: own, session: own.length > 0 ? '' : session, space: '' }
}

export async function* passagesAt(
  world: World,
  { records, session, space }: Place,
  reader: Locale,
) {
  if (session) yield* passagesHeard(world, session, reader)
  if (space) yield* ownTodos(world, space, reader)
  yield* passagesIn(world, records)
}
