import { doubtRoom, withRoom } from './diskRoom'
import { isFullDisk } from './diskSpace'

/**
 * The phone's one IndexedDB database. Storage and the file index live in it; both are read whole
 * when the phone starts and written record by record afterwards.
 */
type StoreName = 'storage' | 'files'
export type StoredRecord = [key: string, value: unknown]

const databaseName = 'voxiny'
const storeNames: StoreName[] = ['storage', 'files']

let opened: Promise<IDBDatabase> | undefined
let wasOpened = false

function openDatabase() {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(databaseName, 1)
    request.addEventListener('upgradeneeded', () => {
      for (const name of storeNames) request.result.createObjectStore(name)
      // The user cleared the app's data while it ran. A phone ends the app then.
      if (wasOpened) location.reload()
    })
    request.addEventListener('success', () => {
      wasOpened = true
      // The browser closes it when the disk is full. Whoever needs it next opens it anew.
      request.result.addEventListener('close', forgetDatabase)
      resolve(request.result)
    })
    request.addEventListener('error', () => {
      forgetDatabase()
      reject(request.error)
    })
  })
  return opened
}

function forgetDatabase() {
  opened = undefined
}

/** Every record of a store, in the order of its keys. */
export function readRecords(store: StoreName): Promise<StoredRecord[]> {
  // To open a database is to write to it.
  return withSecondTry(() => withRoom(async () => recordsIn(await openDatabase(), store)))
}

/** A database that met the end of the disk is closed. Opened anew, it knows better. */
async function withSecondTry<T>(work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (reason) {
    if (!isFullDisk(reason)) throw reason
    doubtRoom()
    return work()
  }
}

/**
 * The same for a tab that isn't the app. Its build may be older or newer than the one that runs, so
 * it takes the database as it is, and lets go of it at once.
 */
export function glanceAtRecords(store: StoreName): Promise<StoredRecord[]> {
  return withRoom(() => glance(store))
}

async function glance(store: StoreName) {
  const request = indexedDB.open(databaseName)
  // There is none yet, and only the app makes it.
  request.addEventListener('upgradeneeded', () => request.transaction?.abort())
  const database = await answerOf(request)
  const records = recordsIn(database, store)
  // The browser waits for the reading to end.
  database.close()
  return records
}

async function recordsIn(database: IDBDatabase, store: StoreName): Promise<StoredRecord[]> {
  const records = database.transaction(store).objectStore(store)
  const [keys, values] = await Promise.all([
    answerOf(records.getAllKeys()),
    answerOf(records.getAll()),
  ])
  return keys.map((key, at) => [String(key), values[at]])
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result))
    request.addEventListener('error', () => reject(request.error))
  })
}

/** In ms. */
const retryAfter = 2000

/**
 * Answers a function that saves the current values of some records. All that is saved in one turn
 * reaches the disk together or not at all, and leaves the page in that turn. Once this resolves, it
 * outlives the end of the page and of the browser; "strict", also an empty battery. `undefined`
 * removes a record.
 *
 * Strict writes take a phone's disk tens of ms each, and what still waits in line behind them is lost
 * when the page ends.
 *
 * What the disk refuses goes along with the next call, or by itself a little later.
 */
export function recordSaver(
  store: StoreName,
  valueOf: (key: string) => unknown,
  durability: 'strict' | 'relaxed',
) {
  const unsaved = new Set<string>()
  let savingOfTurn: Promise<void> | undefined
  let retry = 0

  function save(keys: string[]): Promise<void> {
    return withSecondTry(() => saveInTurn(keys))
  }

  function saveInTurn(keys: string[]): Promise<void> {
    for (const key of keys) unsaved.add(key)
    savingOfTurn ??= startSaving()
    return savingOfTurn
  }

  function startSaving() {
    const saving = withRoom(saveTurn).catch((reason) => {
      if (savingOfTurn === saving) savingOfTurn = undefined
      clearTimeout(retry)
      retry = setTimeout(() => save([]).catch(() => {}), retryAfter)
      throw reason
    })
    return saving
  }

  async function saveTurn() {
    // By then, the turn has named all that it saves.
    const database = await openDatabase()
    savingOfTurn = undefined
    const keys = [...unsaved]
    unsaved.clear()
    try {
      const records = keys.map((key): StoredRecord => [key, valueOf(key)])
      const transaction = database.transaction(store, 'readwrite', { durability })
      await writeRecords(transaction.objectStore(store), records)
    } catch (reason) {
      for (const key of keys) unsaved.add(key)
      throw reason
    }
  }

  return save
}

async function writeRecords(target: IDBObjectStore, records: StoredRecord[]) {
  for (const [key, value] of records) {
    if (value === undefined) target.delete(key)
    else target.put(value, key)
  }
  target.transaction.commit()
  await endOf(target.transaction)
}

/** A database that a full disk closes leaves its waiting transactions without a word. */
function endOf(transaction: IDBTransaction) {
  const { db } = transaction
  const closed = new AbortController()
  return new Promise<void>((resolve, reject) => {
    const lose = () => reject(new DOMException('the database closed', 'QuotaExceededError'))
    db.addEventListener('close', lose, { signal: closed.signal })
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('abort', () => reject(transaction.error))
  }).finally(() => closed.abort())
}
