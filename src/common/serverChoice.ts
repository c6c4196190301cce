import { ref } from 'vue'
import { readStorage, writeStorage } from '@/platform/storage'

/** What the phone keeps of the choice between backends: the region, and "dev" for the test hosts. */
type ServerChoice = 'login_region' | 'env'

const changes = ref(0)

/** Screens and identities that follow the server learn of a change made here. */
export function storeServerChoice(key: ServerChoice, value: string) {
  if (readStorage(key) === value) return
  writeStorage(key, value)
  changes.value++
}

export function readServerChoice(key: ServerChoice): unknown {
  void changes.value
  return readStorage(key)
}
