import { wellFormed } from '@/platform/pages/address'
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

/**
 * The id as one step of a URL's path. Browsers take "." and "..", encoded or not, for a way to another
 * path; encoded twice, they name a thing that doesn't exist.
 */
export function idInPath(id: string): string {
  const isWay = id === '.' || id === '..'
  return isWay ? id.replaceAll('.', '%252E') : encodeURIComponent(wellFormed(id))
}

/** 13 letters and digits. */
export function randomText() {
  const bytes = crypto.getRandomValues(new Uint8Array(13))
  return Array.from(bytes, (byte) => (byte % 36).toString(36)).join('')
}
