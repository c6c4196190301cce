import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { leaveSpace } from '@/testing/leaveSpace'
import { withRoom } from '../diskRoom'
import { tellRefusedWrites, type RefusedWrite } from '../diskSpace'
import { openStorage, readStorage, writeStorage } from '../storage'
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

test('no file takes the room that the databases need', async () => {
  await writeFile('sound', 'a')
  await leaveSpace(3_000_000)
  await expect(appendFile('sound', new Uint8Array(2_500_000))).rejects.toThrow('full')
  writeStorage('list', 'kept')
  await appendFile('sound', 'b')
  await openStorage()
  expect(readStorage('list')).toBe('kept')
  expect(await (await readFile('sound')).text()).toBe('ab')
})

test('without room no database is touched, and what waits is saved once there is some', async () => {
  const told: RefusedWrite[] = []
  tellRefusedWrites((refusal) => told.push(refusal))
  const begin = vi.spyOn(IDBDatabase.prototype, 'transaction')
  await leaveSpace(500_000)
  await vi.waitUntil(async () => !(await withRoom(async () => true).catch(() => false)))
  begin.mockClear()

  writeStorage('list', 'late')
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled())
  expect(begin).not.toHaveBeenCalled()

  await leaveSpace()
  await vi.waitFor(() => expect(begin).toHaveBeenCalled())
  await openStorage()
  expect(readStorage('list')).toBe('late')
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
