import { stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import { agentTasks, worksOf, type AgentTask } from './agentTasks.ts'
import { agentFolder } from './objectAddresses.ts'
import {
  contentsOf,
  moveObject,
  objects,
  removeObjects,
  storeObject,
  uploadPatience,
} from './objects.ts'
import { newNumber } from './records.ts'
import { onSpaceEnd } from './spaces.ts'
import type { Asker } from './tokens.ts'

/** A file or picture that somebody attached to a question, or that the assistant made. */
interface AgentFile {
  /** "art_" and a number. */
  id: string
  account: string
  space: string
  /** Of the uploaded object. */
  key: string
  kind: 'document' | 'image'
  name: string
  type: string
  size: number
  createdAt: number
  /** What the assistant made, such as "chart" or "pdf_file"; missing for what people attached. */
  artifactType?: string
}

const agentFiles = table<AgentFile>('agentFiles')

/** In bytes. */
const largest = 30 * 1024 ** 2

const types = new Set([
  'application/pdf',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'application/vnd.ms-powerpoint',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  'image/jpeg',
  'image/png',
])

/** Undefined for what nobody may attach, and for objects that are uploaded for anything else. */
export async function attachFile(
  world: World,
  { account, space }: Asker,
  { key, name, type }: Pick<AgentFile, 'key' | 'name' | 'type'>,
): Promise<AgentFile | undefined> {
  const object = objects(world).get(key)
  const isOwn = object?.owner === account.id && key.startsWith(agentFolder)
  if (!isOwn || !name || !types.has(type)) return undefined
  const { size } = await stat(contentsOf(world, object))
  const isSameObject = objects(world).get(key)?.file === object.file
  if (!isSameObject || size === 0 || size > largest) return undefined

  const isSame = (one: AgentFile) => one.key === key && one.space === space
  const known = agentFiles(world).all().find(isSame)
  const file: AgentFile = known ?? {
    id: `art_${newNumber()}`,
    account: account.id,
    space,
    key,
    kind: type.startsWith('image/') ? 'image' : 'document',
    name,
    type,
    size,
    createdAt: Date.now(),
  }
  agentFiles(world).put(file)
  // It goes with its owner, whose conversations nobody else in a team sees.
  moveObject(world, key, account.id)
  return file
}

type Made = Required<Pick<AgentFile, 'name' | 'type' | 'artifactType'>> & { contents: Buffer }

/** Nobody can upload anything under its key. */
export async function keepMadeFile(
  world: World,
  { account, space }: Asker,
  { contents, ...made }: Made,
): Promise<AgentFile> {
  const id = `art_${newNumber()}`
  const ending = made.name.split('.').at(-1) ?? ''
  const key = `made/${id}.${ending}`
  const file: AgentFile = {
    id,
    account: account.id,
    space,
    key,
    kind: made.type.startsWith('image/') ? 'image' : 'document',
    ...made,
    size: contents.length,
    createdAt: Date.now(),
  }
  // It comes first: a service that is killed meanwhile would never remove an object that no file names.
  agentFiles(world).put(file)
  const object = { id: key, owner: account.id, space: account.id }
  await storeObject(world, object, Readable.from([contents]), largest)
  return file
}

/** By its id alone, for whoever may see the question that it belongs to. */
export function agentFile(world: World, id: string) {
  return agentFiles(world).get(id)
}

export function findFile(world: World, { account, space }: Asker, id: string) {
  const file = agentFiles(world).get(id)
  return file?.account === account.id && file.space === space ? file : undefined
}

/** In ms. By then, a question refers to what was made for it, unless somebody has deleted it. */
const longestMaking = 60 * 60 * 1000

/**
 * Removes those that no question refers to any more, or never did. One that was never sent may wait in
 * the app for its question to be finished.
 */
export async function removeUnusedFiles(world: World, sentBefore: ReadonlySet<string> = new Set()) {
  const used = new Set(agentTasks(world).all().flatMap(filesIn))
  const isOver = ({ id, createdAt, artifactType }: AgentFile) =>
    sentBefore.has(id) ||
    Math.abs(Date.now() - createdAt) > (artifactType ? longestMaking : uploadPatience)
  await removeFiles(world, (file) => !used.has(file.id) && isOver(file))
}

/** The ids of all that a question refers to, and of the files that came of it. */
export function filesIn(task: AgentTask) {
  const made = worksOf(task).flatMap(({ files = [] }) => files)
  return [...task.resources.map(({ id }) => id), ...made]
}

async function removeFiles(world: World, isWanted: (file: AgentFile) => boolean) {
  const some = agentFiles(world).all().filter(isWanted)
  for (const { id } of some) agentFiles(world).remove(id)
  const kept = new Set(Array.from(agentFiles(world).all(), ({ key }) => key))
  await removeObjects(
    world,
    some.map(({ key }) => key).filter((key) => !kept.has(key)),
  )
}

onSpaceEnd((world, ended) => removeFiles(world, ({ space }) => space === ended))

/** The objects go with the account's own space. */
onAccountEnd((world, { id }) => agentFiles(world).removeWhere(({ account }) => account === id))
