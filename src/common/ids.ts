import { writeStorage } from '@/platform/storage'
import { systemInfo } from '@/platform/system'
import { storedText } from './storedText'

/** Sorts by the time at which it was made. */
export function timeRandomId(): string {
  return `${Date.now()}${randomText()}`
}

export function uuidV4(): string {
  return crypto.randomUUID()
}

/** Names this phone to the service; made once when the system gives no id. */
export function visitorDeviceId(): string {
  const known = systemInfo().deviceId || storedText('u_vid')
  if (known) return known
  const id = `uvid${randomText()}`
  writeStorage('u_vid', id)
  return id
}

/** 13 letters and digits. */
function randomText() {
  const bytes = crypto.getRandomValues(new Uint8Array(13))
  return Array.from(bytes, (byte) => (byte % 36).toString(36)).join('')
}
