import { readStorage } from '@/platform/storage'

/** The text stored under the key; the fallback when there is none or the value is no text. */
export function storedText(key: string, fallback = ''): string {
  const value = readStorage(key)
  return typeof value === 'string' && value ? value : fallback
}
