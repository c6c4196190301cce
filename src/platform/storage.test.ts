import { expect, test } from 'vitest'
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
  const record = { name: 'before' }
  writeStorage('record', record)
  record.name = 'after'
  const read = readStorage('record') as typeof record
  read.name = 'after'
  expect(readStorage('record')).toEqual({ name: 'before' })
})
