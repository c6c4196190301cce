import { setTimeout as pause } from 'node:timers/promises'
import { inspect } from 'node:util'
import { removeEndedAccounts } from '../data/accounts.ts'
import { removeUnusedFiles } from '../data/agentFiles.ts'
import { emptyBins } from '../data/bin.ts'
import { removeForgottenUploads } from '../data/objects.ts'
import { tellOfReadyRecords } from '../data/readyRecords.ts'
import { emptyEndedSpaces } from '../data/spaces.ts'
import { followTimeZone } from '../dates.ts'
import type { World } from '../world.ts'

const second = 1000
const hour = 60 * 60 * second

/**
 * Tells of what is ready and removes what has ended, beside the requests, for as long as the service
 * runs.
 */
export async function keepTidy(
  world: World,
  { signal, print }: { signal: AbortSignal; print: (line: string) => void },
) {
  let uploadsSeenAt = -Infinity
  let toldUntil = Date.now()
  while (!signal.aborted) {
    let rest = 2 * second
    followTimeZone()
    try {
      const now = Date.now()
      tellOfReadyRecords(world, toldUntil, now)
      toldUntil = now
      removeEndedAccounts(world)
      await emptyEndedSpaces(world)
      await emptyBins(world)
      // It reads everything that there is.
      if (Math.abs(Date.now() - uploadsSeenAt) > hour) {
        await removeUnusedFiles(world)
        await removeForgottenUploads(world)
        uploadsSeenAt = Date.now()
      }
    } catch (problem) {
      // What a service that ends can't save any more, the next one does.
      if (signal.aborted) return
      print(inspect(problem))
      rest = 60 * second
    }
    await pause(rest, undefined, { signal, ref: false }).catch(() => {})
  }
}
