import { setTimeout as pause } from 'node:timers/promises'
import { inspect } from 'node:util'
import { removeEndedAccounts } from '../data/accounts.ts'
import { emptyBins } from '../data/bin.ts'
import { emptyEndedSpaces } from '../data/spaces.ts'
import type { World } from '../world.ts'

const second = 1000

/** Removes what has ended, beside the requests, for as long as the service runs. */
export async function keepTidy(
  world: World,
  { signal, print }: { signal: AbortSignal; print: (line: string) => void },
) {
  while (!signal.aborted) {
    let rest = 2 * second
    try {
      removeEndedAccounts(world)
      await emptyEndedSpaces(world)
      await emptyBins(world)
    } catch (problem) {
      // What a service that ends can't save any more, the next one does.
      if (signal.aborted) return
      print(inspect(problem))
      rest = 60 * second
    }
    await pause(rest, undefined, { signal, ref: false }).catch(() => {})
  }
}
