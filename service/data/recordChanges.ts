import { texts, type JsonObject } from '../json.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'
import { cards, newCard } from './cards.ts'
import { records, type AudioRecord } from './records.ts'

/** It comes with the list of a whole team, which no name may fill. */
export const longestName = 255

/** Gives a recording another title, or other notes. */
export function changeRecord(world: World, record: AudioRecord, body: JsonObject) {
  const { title, overview } = texts(body, 'title', 'overview')
  const isOverview = typeof body.overview === 'string'
  if (!title.trim() && !isOverview) return refusals.invalid
  if (title.trim().length > longestName) return refusals.invalid
  if (title.trim()) records(world).put({ ...record, title: title.trim() })
  if (isOverview) cards(world).put(newCard(record, 'ai_notes', { content: overview }))
  return undefined
}
