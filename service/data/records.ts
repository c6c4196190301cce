import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'

/** A recording that the service holds. */
export interface AudioRecord {
  id: string
  /** The inner id of a team, or the id of the account in its personal space. */
  space: string
  /** The account that looks after it: at first, whoever made it. */
  manager: string
  /** How it came: "recording" for one made with the app, anything else for an import. */
  source: string
  /** In seconds. */
  duration: number
}

export const records = table<AudioRecord>('records')

/** What a space holds, or what one of its people looks after there. */
export function recordsOf(world: World, space: string, manager?: string) {
  return records(world)
    .all()
    .filter((record) => record.space === space && (!manager || record.manager === manager))
}

onAccountEnd((world, { id }) => {
  for (const record of recordsOf(world, id)) records(world).remove(record.id)
})
