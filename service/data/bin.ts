import type { World } from '../world.ts'
import { removeObjects } from './objects.ts'
import { taskStatusOf } from './progress.ts'
import { recordNamed, records, recordsOf, removeRecords, type AudioRecord } from './records.ts'
import { inPieces } from './spaces.ts'

const keptFor = 30 * 24 * 60 * 60 * 1000

/** What a team can still have back or delete for good, the latest first. */
export function binOf(world: World, team: string) {
  return recordsOf(world, team)
    .filter(isInBin)
    .toSorted((one, other) => other.binnedAt - one.binnedAt)
}

export function findInBin(world: World, team: string, id: string) {
  const record = recordNamed(world, team, id)
  return record && isInBin(record) ? record : undefined
}

function isInBin(record: AudioRecord) {
  return record.binnedAt > 0 && !hasLeftBin(record)
}

/** Nobody finds such a record any more, also before it is removed. */
function hasLeftBin(record: AudioRecord) {
  return record.binnedAt > 0 && (isOverdue(record) || purgeStatusOf(record) === 'success')
}

function isOverdue({ binnedAt }: AudioRecord) {
  return binnedAt + keptFor <= Date.now()
}

/** How far the service is with deleting it for good; null when nobody wants that. */
export function purgeStatusOf({ purge }: AudioRecord) {
  return purge ? taskStatusOf(purge) : null
}

/** Removes what nobody can have back any more. */
export function emptyBins(world: World) {
  const gone = records(world).all().filter(hasLeftBin)
  return inPieces(gone, (some) => removeObjects(world, removeRecords(world, some)))
}
