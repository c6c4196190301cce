import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'

/** Holds recordings of a space, which name it. */
export interface Folder {
  /** "fld_" and a number. */
  id: string
  space: string
  name: string
  createdAt: number
}

export const folders = table<Folder>('folders')

/** The newest first. */
export function foldersOf(world: World, space: string) {
  return folders(world)
    .all()
    .filter((folder) => folder.space === space)
    .toSorted((one, other) => other.createdAt - one.createdAt)
}

onAccountEnd((world, { id }) => {
  for (const folder of foldersOf(world, id)) folders(world).remove(folder.id)
})
