import type { Proposal } from '../../data/agentInteractions.ts'
import { contentFrom, findCard, newCard, type CardKind } from '../../data/cards.ts'
import { progressOf } from '../../data/progress.ts'
import type { AudioRecord } from '../../data/records.ts'
import type { Asker } from '../../data/tokens.ts'
import type { NumberedSentence } from '../../data/transcriptEdits.ts'
import { recordReader } from '../../data/transcripts.ts'
import type { World } from '../../world.ts'

/** A recording as it stands at one moment, for somebody who may change it. */
export interface Scene {
  world: World
  asker: Asker
  record: AudioRecord
  sentences: NumberedSentence[]
  /** False while the service listens to it once more: then nothing else is to be seen. */
  isReady: boolean
}

export type Change = Pick<Proposal, 'operation' | 'content' | 'patch' | 'before'>
export type Draft = Omit<Change, 'operation'>

/** How the assistant changes one module of a recording. */
export interface Editor {
  /** Each version is another change; undefined when there is nothing to change. */
  draft(scene: Scene, operation: string, version: number): Draft | undefined
  /** What a change replaces, and the place where it goes, as they stand. */
  touched(scene: Scene, change: Change): unknown
  /** Changes it as its people do. A refusal undoes all of it. */
  apply(scene: Scene, change: Change): unknown
}

/** As `recordReader`, for somebody who may change what they see. */
export async function sceneReader(world: World, asker: Asker, id: string) {
  const look = await recordReader(world, asker.space, id)
  return (): Scene | undefined => {
    const seen = look()
    return seen && { world, asker, ...seen, isReady: progressOf(seen.record).status === 'success' }
  }
}

/** What is written about the recording; "" when there is no such card. */
export function written({ world, record, sentences }: Scene, kind: CardKind) {
  const card = findCard(world, record, newCard(record, kind).id)
  return card ? contentFrom(sentences, record, card) : ''
}

/** The one at that place, counted on from the end to the start again. */
export function oneOf<Item>(some: readonly Item[], place: number): Item | undefined {
  return some[place % Math.max(1, some.length)]
}

/** Some of what was said, each time other sentences. */
export function quotesFrom({ sentences }: Scene, count: number, version: number) {
  const long = sentences.toSorted((one, other) => other.text.length - one.text.length)
  const some = Array.from({ length: count }, (_, index) => oneOf(long, version * count + index))
  return [...new Set(some.flatMap((sentence) => sentence ?? []))]
}
