import { randomUUID } from 'node:crypto'
import { open, readdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { syncFolder } from './state/durableFile.ts'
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
  try {
    if (!(await writeContents(contentsOf(world, next), contents, maxSize))) return false
    const before = objects(world).get(object.id)
    objects(world).put(next)
    await world.state.saved()
    outdated = before
    return true
  } finally {
    if (outdated) await rm(contentsOf(world, outdated), { force: true })
  }
}

/** Removes contents that no object names: a killed service leaves some behind. */
export async function removeLitter(world: World) {
  const stored = objects(world).all()
  const named = new Set(stored.map(({ file }) => file))
  for (const file of await readdir(world.objectFolder)) {
    if (!named.has(file)) await rm(join(world.objectFolder, file))
  }
}

async function writeContents(path: string, contents: AsyncIterable<Buffer>, maxSize: number) {
  const file = await open(path, 'wx', 0o600)
  let size = 0
  try {
    for await (const part of contents) {
      size += part.length
      if (size > maxSize) return false
      await file.writeFile(part)
    }
    await file.sync()
  } finally {
    await file.close()
  }
  await syncFolder(dirname(path))
  return true
}
