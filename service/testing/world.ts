import { openState } from '../state/state.ts'
import type { World } from '../world.ts'

/** A world without a service around it. Without a state file, it lives in memory. */
export async function openBareWorld(stateFile?: string, objectFolder = ''): Promise<World> {
  return {
    region: 'mainland',
    state: await openState(stateFile),
    objectFolder,
    releaseFolder: '',
    mailFolder: '',
    tell: () => {},
  }
}
