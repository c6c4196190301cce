import { changePaths, openIndex, pathsUnder } from '@/platform/files/fileIndex'
import { cacheDir, userDataDir } from '@/platform/files/paths'
import { useServiceWorld } from '@/platform/localService'
import { openStorage, removeStorage, storageKeys } from '@/platform/storage'

/** Each test file gets an empty phone and a world of its own in the service. */
await Promise.all([openStorage(), openIndex()])
for (const key of storageKeys()) removeStorage(key)
await changePaths([userDataDir, cacheDir].flatMap(pathsUnder).map((path) => [path, undefined]))
useServiceWorld(crypto.randomUUID())
