import { coerceObject, coerceString, trimmedString } from '../json'

// What the readers of the assistant's records are made of.

const audioPrefix = 'aud_'

/** "" for what names no recording. */
export function toAudioPublicId(value: unknown): string {
  const id = trimmedString(value)
  return id.startsWith(audioPrefix) && id.length > audioPrefix.length ? id : ''
}

/** The recording that an entry of the service is about, under whichever name it gives it. */
export function audioIdOfResource(value: unknown): string {
  const entry = coerceObject(value)
  return toAudioPublicId(
    entry.resource_public_ref ??
      entry.public_ref ??
      entry.audio_public_id ??
      entry.public_id ??
      entry.resource_public_id,
  )
}

/** The list of a paged answer. Throws when there is none. */
export function readAgentPageItems(value: unknown): unknown[] {
  const entries = pageItemsOf(value)
  if (!entries) throw new Error('Invalid Agent page')
  return entries
}

/** Null for an answer without a list, such as a refusal. */
export function pageItemsOf(value: unknown): unknown[] | null {
  const { items, list } = coerceObject(value)
  const entries = items ?? list
  return Array.isArray(entries) ? entries : null
}

export const nonNegativeNumber = (value: unknown): number | undefined =>
  typeof value === 'number' && value >= 0 && value < Infinity ? value : undefined

/** The first text that isn't empty. */
export const firstText = (values: readonly unknown[]): string =>
  values.map(coerceString).find(Boolean) ?? ''

/** Each once, at its first place: the first of those with the same key, or the last. */
export function uniqueBy<Entry>(
  entries: readonly Entry[],
  keyOf: (entry: Entry) => string,
  kept: 'first' | 'last' = 'last',
): Entry[] {
  const found = new Map<string, Entry>()
  for (const entry of entries) {
    if (kept === 'last' || !found.has(keyOf(entry))) found.set(keyOf(entry), entry)
  }
  return [...found.values()]
}

export const idOf = ({ id }: { id: string }): string => id

/** Kind and id together name a resource. */
export const resourceKey = ({ kind, id }: { kind: string; id: string }): string => `${kind}:${id}`

/** Without the fields that aren't there: laid over another record, it takes nothing away. */
export function withoutGaps<Fields extends object>(record: Fields): Fields {
  const fields = Object.entries(record).filter(([, value]) => value !== undefined)
  return Object.fromEntries(fields) as Fields
}

/** Compares what was read from JSON. Parts that are the same object cost nothing. */
export function isSameValue(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (!isCompound(one) || !isCompound(other) || Array.isArray(one) !== Array.isArray(other)) {
    return false
  }
  const keys = Object.keys({ ...one, ...other }) as (keyof typeof one)[]
  return keys.every((key) => isSameValue(one[key], other[key]))
}

const isCompound = (value: unknown): value is object => typeof value === 'object' && value !== null

/** Its length as people count it: a rare character is one, too. */
export function codePointsIn(text: string): number {
  let count = 0
  for (const _ of text) count++
  return count
}
