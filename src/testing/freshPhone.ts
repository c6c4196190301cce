import { beforeEach, inject } from 'vitest'
import { openStorage, removeStorage, storageKeys } from '@/platform/storage'
import { useServiceWorld } from '@/platform/localService'

declare module 'vitest' {
  export interface ProvidedContext {
    servicePort: number
  }
}

/** Each test file gets an empty phone and a world of its own in the service. */
await openStorage()
for (const key of storageKeys()) removeStorage(key)
useServiceWorld(crypto.randomUUID())

beforeEach(() => {
  if (!inject('servicePort')) throw new Error('the local service of the tests is not running')
})
