import { beforeEach, inject } from 'vitest'
import { changeNames, openIndex, pathsUnder } from '@/platform/files/fileIndex'
import { cacheDir, userDataDir } from '@/platform/files/paths'
import { openStorage, removeStorage, storageKeys } from '@/platform/storage'
import { useServiceWorld } from '@/platform/localService'

/** Each test file gets an empty phone and a world of its own in the service. */
await Promise.all([openStorage(), openIndex()])
for (const key of storageKeys()) removeStorage(key)
await changeNames([userDataDir, cacheDir].flatMap(pathsUnder).map((path) => [path, undefined]))
useServiceWorld(crypto.randomUUID())

beforeEach(() => {
  if (!inject('servicePort')) throw new Error('the local service of the tests is not running')
})
