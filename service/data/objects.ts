import { randomUUID } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { syncFolder } from '../state/durableFile.ts'
import { table, type World } from '../world.ts'
import { accounts } from './accounts.ts'
import { agentFolder, isPublic } from './objectAddresses.ts'
import { attachments, records } from './records.ts'
import { inPieces, onSpaceEnd } from './spaces.ts'
import { members, teams } from './teams.ts'

/** An uploaded file. */
interface StoredObject {
  /** Its key, such as "app/original/original_1766462885000_k3x9ab.m4a". */
  id: string
  /** The account that uploaded it. */
  owner: string
  /** The team that it was uploaded for, or the same account. */
  space: string
  /** The name of its contents in the object folder, a new one for each upload. */
  file: string
  /** Missing for those that came before anybody noted it. */
  storedAt?: number
}

export const objects = table<StoredObject>('objects')

/** Files that no object names: uploads under way, and what others have replaced. */
const spareFiles = table<{ id: string }>('spareFiles')

export function contentsOf(world: World, { file }: StoredObject) {
  return join(world.objectFolder, file)
}

/**
 * The first account that uploads under a key keeps it, until a record, a person or a team shows the
 * file: whoever uploaded it may have left the team since.
 */
export function isTaken(world: World, key: string, account: string) {
  const object = objects(world).get(key)
  if (!object) return false
  return object.owner !== account || isInRecord(world, key) || picturesShown(world).has(key)
}

/** Whether people may show it as their own. */
export function isOwnPicture(world: World, account: string, key: string) {
  return isPublic(key) && objects(world).get(key)?.owner === account
}

/** Whether somebody may make a new record of it. Other uses of a file end without the record. */
export function isForNewRecord(world: World, account: string, key: string) {
  const isOwn = objects(world).get(key)?.owner === account
  const isForRecords = !isPublic(key) && !key.startsWith(agentFolder)
  return isOwn && isForRecords && !isInRecord(world, key)
}

function isInRecord(world: World, key: string) {
  return (
    records(world)
      .all()
      .some(({ sound, liveTranscript }) => sound === key || liveTranscript === key) ||
    attachments(world)
      .all()
      .some((picture) => picture.key === key)
  )
}

/**
 * Keeps an upload, unless it is larger than allowed or another account was faster. The contents are
 * on disk before the object names them: whenever the service ends, the object is the old or the new
 * one, and whole.
 */
export async function storeObject(
  world: World,
  object: Omit<StoredObject, 'file' | 'storedAt'>,
  contents: AsyncIterable<Buffer>,
  maxSize: number,
) {
  const next = { ...object, file: randomUUID(), storedAt: Date.now() }
  let spare: StoredObject | undefined = next
  try {
    await noteSpareFile(world, next.file)
    if (!(await writeContents(contentsOf(world, next), contents, maxSize))) return 'too large'
    if (isTaken(world, object.id, object.owner)) return 'taken'
    const saved = world.state.trackSaves()
    const before = objects(world).get(object.id)
    objects(world).put(next)
    spareFiles(world).remove(next.file)
    if (before) spareFiles(world).put({ id: before.file })
    await saved()
    spare = before
    return 'stored'
  } finally {
    if (spare) await removeSpareFile(world, spare.file)
  }
}

/** What was uploaded for one space can come to belong to another one. */
export function moveObject(world: World, key: string, space: string) {
  const object = objects(world).get(key)
  if (object && object.space !== space) objects(world).put({ ...object, space })
}

/** A picture stays as long as somebody shows it, wherever they uploaded it. */
onSpaceEnd(async (world, space) => {
  const shown = picturesShown(world)
  const isLeft = (object: StoredObject) => object.space === space && !shown.has(object.id)
  const keys = Array.from(objects(world).all().filter(isLeft), ({ id }) => id)
  // Some may have gone to another space since.
  const isStillHere = (key: string) => objects(world).get(key)?.space === space
  await inPieces(keys, (some) => removeObjects(world, some.filter(isStillHere)))
})

function picturesShown(world: World) {
  const people = [...accounts(world).all(), ...members(world).all()]
  const logos = Array.from(teams(world).all(), ({ logo }) => logo)
  return new Set([...people.map(({ avatar }) => avatar), ...logos])
}

/** An upload that nothing has come to name by then is forgotten. In ms. */
export const uploadPatience = 30 * 24 * 60 * 60 * 1000

/** Removes what people uploaded and no row of any other table names. */
export async function removeForgottenUploads(world: World) {
  const now = Date.now()
  const uploads = objects(world)
    .all()
    .filter(({ id }) => id.startsWith('app/'))
  for (const upload of uploads) {
    if (!upload.storedAt) objects(world).put({ ...upload, storedAt: now })
  }
  const old = uploads.filter(({ storedAt = now }) => storedAt + uploadPatience <= now)
  if (!old.length) return
  // Nothing waits between the look and the removal: whoever names one now is too late or in time.
  const named = world.state.textsOutside(['objects', 'spareFiles'])
  const forgotten = old.map(({ id }) => id).filter((key) => !named.has(key))
  await removeObjects(world, forgotten)
}

/** The contents go last: a service that is killed meanwhile finds them again. */
export async function removeObjects(world: World, keys: string[]) {
  const some = keys.flatMap((key) => objects(world).get(key) ?? [])
  const saved = world.state.trackSaves()
  for (const { id, file } of some) {
    objects(world).remove(id)
    spareFiles(world).put({ id: file })
  }
  await saved()
  for (const { file } of some) await removeSpareFile(world, file)
}

async function noteSpareFile(world: World, file: string) {
  const saved = world.state.trackSaves()
  spareFiles(world).put({ id: file })
  await saved()
}

/** For the start: a killed service leaves some behind. */
export async function removeSpareFiles(world: World) {
  for (const { id } of spareFiles(world).all()) await removeSpareFile(world, id)
}

async function removeSpareFile(world: World, file: string) {
  await rm(join(world.objectFolder, file), { force: true })
  spareFiles(world).remove(file)
}

async function writeContents(path: string, contents: AsyncIterable<Buffer>, maxSize: number) {
  let size = 0
  async function* allowedPart() {
    for await (const part of contents) {
      size += part.length
      if (size > maxSize) return
      yield part
    }
  }
  await writeFile(path, allowedPart(), { mode: 0o600, flag: 'wx', flush: true })
  await syncFolder(dirname(path))
  return size <= maxSize
}
