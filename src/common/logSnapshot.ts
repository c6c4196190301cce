import { jsonOrText } from '@/platform/http/request'

/** What a developer may read of a value: no secrets, and not too much. */
export interface HttpLogSnapshot {
  text: string
  /** Something was left out because it was too much. */
  truncated: boolean
}

const redacted = '[REDACTED]'
const maxLength = 16_384
const maxDepth = 8
const maxValues = 1000
const maxEntries = 100

const secretWords = [
  'token',
  'password',
  'passwd',
  'pwd',
  'secret',
  'authorization',
  'cookie',
  'signature',
  'credential',
  'captcha',
  'verificationcode',
  'smscode',
  'authcode',
  'otp',
  'accesskey',
  'ticket',
  'authkey',
]
/** What signed addresses of media sites call their signature. */
const secretNames = ['sig', 'lsig', 'sign']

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

/**
 * Hides bearer tokens, links that open the app, and what queries and pieces of JSON name as secret.
 * Encoded text counts as what it says, however often it was encoded.
 */
export function redactLogText(text: string): string {
  return hideSecrets(text).replace(/[^\s?&#="'<>]+/g, (word) => {
    const plain = decode(word)
    return plain === word || hideSecrets(plain) === plain ? word : redacted
  })
}

function hideSecrets(text: string): string {
  const plain = text
    .replace(/Bearer\s+[^\s"'<>]+/gi, `Bearer ${redacted}`)
    .replace(/vxapp:\/\/[^\s"'<>]+/gi, `vxapp://${redacted}`)
    .replace(/(^|[?&#\s])([^?&#=\s]+=)[^&#\s]*/g, (pair, mark: string, name: string) =>
      pair.split(/[?&#\s]/).some(isSecretPair) ? mark + name + redacted : pair,
    )
  return hideSecretFields(plain)
}

/** For JSON that stands in a text or was cut, also within a text of its own. */
function hideSecretFields(text: string): string {
  return text.replace(
    /(\\{0,7}["'])([\w.-]+)(\1\s*:\s*\1)((?:(?!\1)(?:\\[^]|[^\\]))+)/g,
    (_, quote: string, name: string, colon: string, value: string) =>
      quote + name + colon + (isSecret(name) || isCode(name) ? redacted : hideSecretFields(value)),
  )
}

function isSecretPair(pair: string): boolean {
  const [name = '', value] = pair.split('=')
  return value !== undefined && (isSecret(decode(name)) || isCode(decode(name)))
}

function isSecret(name: string): boolean {
  const plain = name.replace(/[-_]/g, '').toLowerCase()
  return secretNames.includes(plain) || secretWords.some((word) => plain.includes(word))
}

function isCode(name: string): boolean {
  return name.toLowerCase() === 'code'
}

function asJson(value: unknown) {
  return JSON.stringify(value, null, 2)
}

/** The ASCII characters of a percent-encoded text: names and what divides them are made of no others. */
function decode(text: string): string {
  return text.replace(/%(?:25)*([2-7][\da-f])/gi, (_, digits: string) =>
    String.fromCharCode(Number.parseInt(digits, 16)),
  )
}
