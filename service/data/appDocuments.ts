/*
 * Writes exported documents into accounts at connected apps, lists them and reads them back. A
 * delivery stores the text as an object first and adds its row last, under the id of the export
 * task. The object's key follows from that id, so a row is enough to find the text. Because
 * storing takes time, the record and the access are looked at again before the row is written.
 */
import { createReadStream } from 'node:fs'
import { Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Text } from '../../src/texts.ts'
import { titleOf, type Document } from '../documents/block.ts'
import { oneLine } from '../documents/printable.ts'
import type { Visit } from '../hosts.ts'
import { readText } from '../json.ts'
import { refusals } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import { siteAddress } from './appSites.ts'
import {
  appAccountId,
  appNames,
  isConnected,
  isPlace,
  noteLastPlace,
  type AppAccount,
} from './connectedApps.ts'
import { exportedDocument } from './exportedDocument.ts'
import { nothingThere } from './exportedFiles.ts'
import type { ExportTask, Outcome } from './exportTasks.ts'
import { contentsOf, objects, removeObjects, storeObject } from './objects.ts'
import { timeLeft } from './progress.ts'
import { ownRecord } from './shares.ts'

/** A document that lies in a connected app. Its text is an object. */
export interface AppDocument {
  /** That of the task that brought it. */
  id: string
  /** The id of the account at the app. */
  account: string
  place: string
  title: string
  /**
   * When the row was written, behind all the waiting, and not when the export began.
   */
  createdAt: number
}

const appDocuments = table<AppDocument>('appDocuments')

/**
 * In bytes. A text that isn't stored, for whatever reason, fails the delivery and leaves no row.
 */
const largest = 32 * 1024 ** 2

/** Writes a document into an account at an app, unless its owner takes the access back meanwhile. */
export async function deliver(
  visit: Visit,
  { id, content, record: recordId, startedAt, isFailure }: ExportTask,
  account: AppAccount,
  place: string,
): Promise<Outcome> {
  const { world } = visit
  const { owner } = account
  // A task that runs again after its document was saved succeeds at once, without a second text or
  // message.
  if (appDocuments(world).get(id)) return {}
  const record = ownRecord(world, owner, recordId)
  if (!record) return { problem: refusals.notFound.message }
  const document = await exportedDocument(world, record, content)
  if (!document) return { problem: nothingThere }
  await sleep(timeLeft({ startedAt, isFailure }))

  const key = keyOf(id)
  const text = Buffer.from(JSON.stringify(document))
  const object = { id: key, owner, space: owner }
  const outcome = await storeObject(world, object, Readable.from([text]), largest)
  if (outcome !== 'stored') return { problem: refusals.failed.message }
  // From here on nothing waits: whoever withdraws the access later finds the document.
  const isSeen = ownRecord(world, owner, recordId)
  // A missing record decides the message first; a lost connection and a place that no longer
  // counts both read as ended access.
  if (!isSeen || !isConnected(world, account) || !isPlace(world, account, place)) {
    // No row names this text yet, so it has to go here.
    await removeObjects(world, [key])
    return { problem: isSeen ? accessEnded : refusals.notFound.message }
  }
  const title = titleOf(document.blocks)
  // Tracking starts before the row is put, and the message waits for it.
  const saved = world.state.trackSaves()
  const createdAt = Date.now()
  appDocuments(world).put({ id, account: appAccountId(account), place, title, createdAt })
  noteLastPlace(world, account, place)
  await saved()
  const site = siteAddress(visit, account)
  world.tell(`${appNames[account.app]} has “${oneLine(title)}” now: ${site}`)
  return {}
}

/** The newest first. */
export function documentsIn(world: World, account: AppAccount) {
  // The order comes from that of the rows alone; createdAt isn't compared.
  return appDocuments(world)
    .all()
    .filter((document) => document.account === appAccountId(account))
    .toReversed()
}

export async function readAppDocument(world: World, { id }: AppDocument): Promise<Document> {
  const object = objects(world).get(keyOf(id))
  // A row whose text is gone reads as an empty document instead of failing.
  if (!object) return { language: '', blocks: [] }
  return JSON.parse(await readText(createReadStream(contentsOf(world, object))))
}

/**
 * Rows don't hold the key: a change here would cut saved documents off from their texts.
 */
function keyOf(id: string) {
  return `connected/${id}.json`
}

export const accessEnded: Text = [
  '授权已失效，请重新连接',
  '授權已失效，請重新連結',
  'The access was withdrawn. Please connect again.',
  'アクセスの許可が取り消されました。もう一度連携してください。',
]

/** The texts go with all that the account has. */
onAccountEnd((world, { id: owner }) =>
  appDocuments(world).removeWhere(({ account }) => account.startsWith(`${owner}-`)),
)
