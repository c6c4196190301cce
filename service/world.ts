import type { Region } from './plumbing/places.ts'
import type { Rows, State } from './state/state.ts'
import type { Row } from './state/stateFile.ts'

/** A region with everything that its service knows. */
export interface World {
  region: Region
  state: State
  /** The contents of uploaded files. */
  objectFolder: string
  /** Where the newest versions of the app are laid for its users. */
  releaseFolder: string
  /** Where the e-mails lie that the service would send. */
  mailFolder: string
  /** Tells the person at the terminal what a message would have brought, such as a code. */
  tell(line: string): void
}

const names = new Set<string>()

/**
 * A family of endpoints declares its own part of the data beside its routes:
 *
 *     const folders = table<Folder>('folders')
 *     folders(world).get(id)
 */
export function table<R extends Row>(name: string) {
  if (names.has(name)) throw new Error(`There is a table "${name}" already`)
  names.add(name)
  return ({ state }: World) => state.rows(name) as Rows<R>
}
