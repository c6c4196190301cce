/**
 * The phone's one IndexedDB database. Storage and the file index live in it; both are read whole
 * when the phone starts and written record by record afterwards.
 */
export type StoreName = 'storage' | 'files'

const databaseName = 'voxiny'
const storeNames: StoreName[] = ['storage', 'files']

let opened: Promise<IDBDatabase> | undefined

function openDatabase() {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(databaseName, 1)
    request.addEventListener('upgradeneeded', () => {
      for (const name of storeNames) request.result.createObjectStore(name)
    })
    request.addEventListener('success', () => {
      // The browser closes it after a fault of its own. Whoever needs it next opens it anew.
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
export async function readRecords(store: StoreName): Promise<[key: string, value: unknown][]> {
  const database = await openDatabase()
  const records = database.transaction(store).objectStore(store)
  const [keys, values] = await Promise.all([
    answerOf(records.getAllKeys()),
    answerOf(records.getAll()),
  ])
  return keys.map((key, at) => [String(key), values[at]])
}

export interface RecordChange {
  key: string
  /** `undefined` removes the record. */
  value: unknown
}

/**
 * Writes all changes or none, in the order of the calls. They leave the page in the same turn, so
 * that they last even if it ends right after; once this resolves, they outlive an empty battery.
 */
export async function writeRecords(store: StoreName, changes: RecordChange[]): Promise<void> {
  const database = await openDatabase()
  const transaction = database.transaction(store, 'readwrite', { durability: 'strict' })
  const records = transaction.objectStore(store)
  for (const { key, value } of changes) {
    if (value === undefined) records.delete(key)
    else records.put(value, key)
  }
  transaction.commit()
  await new Promise<void>((resolve, reject) => {
    transaction.addEventListener('complete', () => resolve())
    transaction.addEventListener('abort', () => reject(transaction.error))
  })
}

function answerOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result))
    request.addEventListener('error', () => reject(request.error))
  })
}
