import { jsonOrText } from '@/platform/http/request'
import { isCode, isSecret, redacted, redactLogText } from '@/platform/secrets'

/** What a developer may read of a value: no secrets, and not too much. */
export interface HttpLogSnapshot {
  text: string
  /** Something was left out because it was too much. */
  truncated: boolean
}

const maxLength = 16_384
const maxDepth = 8
const maxValues = 1000
const maxEntries = 100

/** Texts named "code" are always hidden, numbers only when asked: in an answer they tell how it went. */
export function snapshotForLog(value: unknown, hidesCodes = false): HttpLogSnapshot {
  const above = new Set<object>()
  let visited = 0
  let truncated = false

  try {
    const copy = visit(value, 0)
    const text = firstOf(typeof copy === 'string' ? copy : asJson(copy), maxLength)
    return { text, truncated }
  } catch {
    return { text: '[Unserializable]', truncated: true }
  }

  function visit(part: unknown, depth: number): unknown {
    visited++
    if (visited > maxValues || depth > maxDepth) return inPlace('[…]')
    if (typeof part === 'string') return visitText(part, depth)
    if (typeof part === 'bigint') return String(part)
    // JSON would ask a function named toJSON what to write.
    if (typeof part === 'function') return null
    if (typeof part !== 'object' || part === null) return part ?? null
    if (above.has(part)) return '[Circular]'
    above.add(part)
    const copy = Array.isArray(part)
      ? firstOf(part, maxEntries).map((entry) => visit(entry, depth + 1))
      : visitObject(part, depth)
    above.delete(part)
    return copy
  }

  function visitObject(part: object, depth: number) {
    const entries = firstOf(Object.entries(part), maxEntries).map(([name, entry]) => {
      const isHidden = isSecret(name) || (isCode(name) && (hidesCodes || typeof entry === 'string'))
      return [redactLogText(name), isHidden ? redacted : visit(entry, depth + 1)]
    })
    return Object.fromEntries(entries)
  }

  function visitText(text: string, depth: number) {
    if (/^\s*[[{]/.test(text)) {
      if (text.length > maxLength) return inPlace('[JSON content exceeds snapshot limit]')
      const content = jsonOrText(text)
      if (content !== text) return asJson(visit(content, depth + 1))
    }
    return redactLogText(firstOf(text, maxLength))
  }

  function firstOf<Part extends string | unknown[]>(whole: Part, length: number) {
    truncated ||= whole.length > length
    return whole.slice(0, length) as Part
  }

  function inPlace(note: string) {
    truncated = true
    return note
  }
}

function asJson(value: unknown) {
  return JSON.stringify(value, null, 2)
}
