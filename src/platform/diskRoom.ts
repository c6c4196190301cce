import { isFullDisk } from './diskSpace'
import { askContentWorker } from './files/askContentWorker'
import { inTurn } from './files/inTurn'
import { sleep } from './sleep'

// Once a write to a database or a cache meets a full disk, Chromium 156 may delete all that the app
// has stored, recordings too. So they are left alone until a file has found room: nothing is lost
// when that one fails.

/** In MB; more than the databases take between two looks. */
const enough = 1
/** In MB. A disk that was full counts as nearly full until it has as much. */
const plenty = 4

/** In ms. */
const lookAgainAfter = 1000
/** Timers rest while a phone sleeps. */
const outdatedAfter = 3000

let hasPlenty = false
let lookedAt = -Infinity

/**
 * Runs what may write to a database or a cache; it rejects while the disk has no room. Waits for a look at the
 * disk only when that is full or nearly so, or nobody has looked for a while.
 */
export async function withRoom<T>(work: () => Promise<T>): Promise<T> {
  if (isKnownToHavePlenty()) return work()
  return inTurn('little room', async () => {
    if (!isKnownToHavePlenty()) await look()
    return work()
  })
}

function isKnownToHavePlenty() {
  return hasPlenty && performance.now() - lookedAt < outdatedAfter
}

async function look() {
  const start = performance.now()
  hasPlenty = await hasRoomFor(plenty)
  lookedAt = start
  if (hasPlenty) void keepLooking()
  else if (!(await hasRoomFor(enough))) throw fullDisk()
}

/**
 * Runs a write to a file. One that fails takes the last space for a moment, so no database is written
 * to meanwhile once the disk is nearly full.
 */
export async function besideDatabases<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await (hasPlenty ? write() : inTurn('little room', write))
  } catch (reason) {
    if (isFullDisk(reason)) hasPlenty = false
    throw reason
  }
}

/** A database met the end of the disk in spite of all. */
export function doubtRoom() {
  hasPlenty = false
}

let isLooking = false

/** Databases needn't wait for a look while this one goes on. */
async function keepLooking() {
  if (isLooking) return
  isLooking = true
  while (hasPlenty) {
    await sleep(lookAgainAfter)
    const start = performance.now()
    if (await hasRoomFor(enough)) lookedAt = start
    else hasPlenty = false
  }
  isLooking = false
}

/** For files that grow by themselves: what is left belongs to the databases. */
export const stillHasRoom = () => hasRoomFor(enough)

async function hasRoomFor(megabytes: number): Promise<boolean> {
  try {
    await askContentWorker({ kind: 'try room', megabytes })
    return true
  } catch (reason) {
    // Whatever else kept the look from its end says nothing about the disk.
    return !isFullDisk(reason)
  }
}

const fullDisk = () => new DOMException('the disk has no room for a database', 'QuotaExceededError')
