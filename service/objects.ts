import { randomUUID } from 'node:crypto'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { replaceFile } from './state/durableFile.ts'
import { table, type World } from './world.ts'

/** An uploaded file. */
export interface StoredObject {
  /** Its key, such as "app/original/original_1766462885000_k3x9ab.m4a". */
  id: string
  /** The account that uploaded it. */
  owner: string
  /** The name of its contents in the object folder, a new one for each upload. */
  file: string
}

export const objects = table<StoredObject>('objects')

export function contentsOf(world: World, { file }: StoredObject) {
  return join(world.objectFolder, file)
}

/**
 * Keeps an upload, unless it is larger than allowed. The contents are on disk before the object
 * names them: whenever the service ends, the object is the old or the new one, and whole.
 */
export async function storeObject(
  world: World,
  object: Omit<StoredObject, 'file'>,
  contents: AsyncIterable<Buffer>,
  maxSize: number,
) {
  const next = { ...object, file: randomUUID() }
  let outdated: StoredObject | undefined = next
  let size = 0

  async function* allowedPart() {
    for await (const part of contents) {
      size += part.length
      if (size > maxSize) return
      yield part
    }
  }

  try {
    await replaceFile(contentsOf(world, next), allowedPart())
    if (size > maxSize) return false
    const saved = world.state.watch()
    const before = objects(world).get(object.id)
    objects(world).put(next)
    await saved()
    outdated = before
    return true
  } finally {
    if (outdated) await rm(contentsOf(world, outdated), { force: true })
  }
}
