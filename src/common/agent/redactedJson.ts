import { parseJson } from '../json'

/** Of keys whose values nobody is to read over a shoulder. */
export const secretKeyPattern = /token|password|secret|authorization|cookie|credential|api[_-]?key/i

/** For people to read: JSON is indented and loses its secrets, any other text stays as it is. */
export function formatRedactedJson(value: unknown): string {
  if (value === null || value === undefined) return ''
  if (typeof value !== 'string') return withoutSecrets(value)
  const parsed = /^\s*[[{]/.test(value) ? parseJson(value) : null
  return parsed === null ? value : withoutSecrets(parsed)
}

function withoutSecrets(value: unknown): string {
  const keep = (key: string, entry: unknown) => (secretKeyPattern.test(key) ? undefined : entry)
  return JSON.stringify(value, keep, 2)
}
