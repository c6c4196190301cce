import type { World } from '../world.ts'

type Sample = (world: World) => void | Promise<void>

const samples: Sample[] = []

/**
 * Adds something to see to each region of a new data folder. What builds on another sample imports
 * its file, and so comes after it.
 */
export function sample(add: Sample) {
  samples.push(add)
}

export async function addSamples(world: World) {
  for (const add of samples) await add(world)
}
