import { table, type World } from '../world.ts'
import { onSpaceEnd } from './spaces.ts'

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

/** Finds a folder of a space by its id or by the number in it. */
export function findFolder(world: World, space: string, id: string) {
  const folder = folders(world).get(/^\d+$/.test(id) ? `fld_${id}` : id)
  return folder?.space === space ? folder : undefined
}

onSpaceEnd((world, space) => folders(world).removeWhere((folder) => folder.space === space))
