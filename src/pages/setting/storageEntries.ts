/*
 * Lists the stored entries with short, redacted previews and lets single entries be edited or
 * removed as JSON text. A value is opened with storedJson, and saving parses that text back, so
 * the two have to stay each other's inverse. The login token takes its own way through the session
 * store, for writing as well as removing.
 */
import { logFor } from '@/platform/log'
import { isSecret, redacted, redactLogText } from '@/platform/secrets'
import { readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { removeLoginToken, writeLoginToken } from '@/store/workspaceSession'

export interface StorageEntry {
  key: string
  preview: string
  /** Its value holds a login or the like, which no page shows. */
  isSecret: boolean
}

const { warn } = logFor('pages/setting')

const previewLength = 120

export function storageEntries(): StorageEntry[] {
  return storageKeys().map((key) => {
    const text = storedJson(key)
    // A secret key hides its whole value, other keys only the parts that redactLogText replaces.
    // An empty value under a secret key is still shown as empty.
    const shown = isSecret(key) && text ? redacted : redactLogText(text)
    const isCut = shown.length > previewLength
    const preview = isCut ? `${shown.slice(0, previewLength)}…` : shown || '(空)'
    // Compared with the uncut text, so a preview that is merely long does not count as secret.
    return { key, preview, isSecret: shown !== text }
  })
}

/** "" when there is no value. */
export function storedJson(key: string): string {
  const value = readStorage(key)
  return value === '' ? '' : JSON.stringify(value)
}

export function saveEditedStorageValue(key: string, text: string) {
  const value = valueOf(text)
  if (key === 'token') writeLoginToken(String(value))
  else writeStorage(key, value)
}

export function removeStorageEntry(key: string) {
  if (key === 'token') removeLoginToken()
  else removeStorage(key)
}

/** A value that was opened and saved unchanged keeps its type. */
function valueOf(text: string): unknown {
  const trimmed = text.trim()
  // The round trip keeps "1.0" and "1e3" as text, as they would print as "1" and "1000".
  // "Infinity" survives it, hence the check for finite numbers.
  const isNumber = String(Number(trimmed)) === trimmed && Number.isFinite(Number(trimmed))
  if (!/^[[{"]/.test(trimmed) && !isNumber && !['true', 'false'].includes(trimmed)) return text
  try {
    return JSON.parse(trimmed)
  } catch {
    // Text that only looks like JSON, such as an unclosed brace, is kept as typed, untrimmed. The
    // warning leaves the text out.
    warn('saveEditedStorageValue parse failed')
    return text
  }
}
