import type { World } from '../world.ts'

/**
 * What somebody at this machine wants to go wrong:
 * - "refuse" lets nobody connect to the speech recognition, and "stall" lets it fall silent;
 * - "freeze" lets no team start a recording;
 * - "fail" lets all fail that the service begins to write, such as a mind map or a translation;
 * - "drop" ends the connections that are open, "reconnect" asks them to connect anew, both once;
 * - "none" ends all that.
 */
const kinds = ['refuse', 'stall', 'freeze', 'fail', 'drop', 'reconnect', 'none'] as const

/** Each order is an object of its own, so that whoever saw the last one knows a new one. */
interface Trouble {
  kind: (typeof kinds)[number]
}

const noTrouble: Trouble = { kind: 'none' }
const troubles = new WeakMap<World, Trouble>()

export function troubleIn(world: World): Trouble {
  return troubles.get(world) ?? noTrouble
}

/** False for a word that names no trouble. */
export function makeTrouble(world: World, word: string) {
  const kind = kinds.find((known) => known === word)
  if (kind) troubles.set(world, { kind })
  return kind !== undefined
}
