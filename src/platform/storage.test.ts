/*
 * Checks the storage against the browser's own database. Writes land in memory at once, and
 * openStorage() then fills the memory anew from the disk, which stands for a restart. The first
 * test compares all keys, so it needs a storage that nothing else has written to.
 */
import { expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { openStorage, readStorage, removeStorage, storageKeys, writeStorage } from './storage'

test('values keep their type over a restart', async () => {
  const stored = { flag: true, text: 'true', number: 480, record: { list: [1, null] } }
  for (const [key, value] of Object.entries(stored)) writeStorage(key, value)
  writeStorage('gone', 'x')
  removeStorage('gone')

  await openStorage()

  expect(Object.fromEntries(storageKeys().map((key) => [key, readStorage(key)]))).toEqual(stored)
  expect(readStorage('gone')).toBe('')
})

test('a value changed after it was stored or read does not change the storage', () => {
  // Copies are made both ways, so neither the writer's object nor the reader's is the stored one.
  const record = reactive({ name: 'before' })
  writeStorage('record', record)
  record.name = 'after'
  const read = readStorage('record') as typeof record
  read.name = 'after'
  expect(readStorage('record')).toEqual({ name: 'before' })
})

test('what is stored in one turn reaches the disk together or not at all', async () => {
  const commit = vi.spyOn(IDBTransaction.prototype, 'commit')
  // Ten keys are written a hundred times each. The last number for "list 8" is 998, as 998 % 10 is
  // 8.
  for (let number = 0; number < 1000; number++) writeStorage(`list ${number % 10}`, number)
  removeStorage('list 9')

  await openStorage()

  expect(commit).toHaveBeenCalledOnce()
  expect(readStorage('list 8')).toBe(998)
  expect(readStorage('list 9')).toBe('')
})

test('what the disk refused is saved with the next write', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('input/output error', 'UnknownError')
  })
  writeStorage('refused', 'kept')
  // The failure has to be over first, or both writes would share one turn.
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled())
  writeStorage('other', 1)

  await openStorage()

  expect(readStorage('refused')).toBe('kept')
})
