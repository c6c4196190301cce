import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { leaveSpace } from '@/testing/leaveSpace'
import { recordSaver } from '../database'
import { tellRefusedWrites, type RefusedWrite } from '../diskSpace'
import { openStorage, readStorage } from '../storage'
import {
  appendFile,
  deleteFile,
  filesIn,
  fileSize,
  openFiles,
  readFile,
  renameFile,
  writeFile,
} from './files'

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => vi.restoreAllMocks())
afterAll(() => leaveSpace())

test('a full disk keeps the old files, fails the write and tells the user once', async () => {
  const told: RefusedWrite[] = []
  tellRefusedWrites((refusal) => told.push(refusal))
  const recording = 'a'.repeat(100_000)
  await writeFile('recording', recording)
  let cancelled: unknown
  const download = new ReadableStream({
    type: 'bytes',
    pull: (controller) => controller.enqueue(new Uint8Array(1_000_000)),
    cancel: (reason) => void (cancelled = reason),
  })

  await leaveSpace(2_000_000)
  const diskFull = { errCode: 1300028 }
  const large = new Blob([new Uint8Array(3_000_000)])
  await expect(appendFile('recording', large)).rejects.toMatchObject(diskFull)
  await expect(writeFile('recording', large)).rejects.toMatchObject(diskFull)
  await expect(writeFile('download', download)).rejects.toMatchObject(diskFull)
  expect(cancelled).toMatchObject(diskFull)
  expect(told).toEqual(['disk full'])
  expect(fileSize('download')).toBe(-1)

  await leaveSpace()
  await appendFile('recording', 'b')
  await openFiles()
  expect(await (await readFile('recording')).text()).toBe(`${recording}b`)
})

async function reservedSpace() {
  const root = await navigator.storage.getDirectory()
  return (await (await root.getFileHandle('reserve')).getFile()).size
}

test('a full disk has space left for the databases, and no file takes it', async () => {
  await writeFile('sound', 'a')
  expect(await reservedSpace()).toBeGreaterThan(5_000_000)

  await leaveSpace(1_000_000)
  await expect(appendFile('sound', new Uint8Array(3_000_000))).rejects.toThrow('full')
  expect(await reservedSpace()).toBe(0)
  await expect(appendFile('sound', new Uint8Array(3_000_000))).rejects.toThrow('full')

  await leaveSpace()
  await appendFile('sound', 'b')
  expect(await reservedSpace()).toBeGreaterThan(5_000_000)
  expect(await (await readFile('sound')).text()).toBe('ab')
})

test('a database that finds the disk full gets the space that is left for it', async () => {
  await writeFile('sound', 'a')
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('no space', 'QuotaExceededError')
  })
  await recordSaver('storage', () => 'kept', 'relaxed')(['list'])
  expect(await reservedSpace()).toBe(0)
  await openStorage()
  expect(readStorage('list')).toBe('kept')
})

test('an append outlives a database that ends with the space', async () => {
  await writeFile('recording', 'a')
  atNextSave((transaction) =>
    queueMicrotask(() => {
      transaction.db.dispatchEvent(new Event('close'))
      transaction.abort()
    }),
  )
  await appendFile('recording', 'b')
  await openFiles()
  expect(await (await readFile('recording')).text()).toBe('ab')
})

test('what was renamed or deleted stays so, though the disk takes it later only', async () => {
  await writeFile('names/old', 'a')
  await writeFile('names/deleted', 'b')
  atNextSave((transaction) => transaction.abort())
  renameFile('names/old', 'names/new')
  deleteFile('names/deleted')
  await vi.waitFor(() => expect(console.error).toHaveBeenCalledTimes(2))
  await writeFile('later', 'c')
  await openFiles()
  expect(filesIn('/user/names')).toEqual(['/user/names/new'])
  expect(await (await readFile('names/new')).text()).toBe('a')
})

function atNextSave(fail: (transaction: IDBTransaction) => void) {
  vi.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (
    this: IDBTransaction,
  ) {
    fail(this)
  })
}
