/**
 * JSON from outside is read once, where it comes in. What has the wrong type counts as absent, and
 * after that the code trusts its types.
 *
 * A reader takes any value and answers a typed one, so readers are made of readers. A record that
 * keeps the service's names is a table; its type follows from it, comments at the fields included:
 *
 *     export type Folder = ReadBy<typeof readFolder>
 *     export const readFolder = recordOf({ name: coerceString, file_count: finiteNumberOr })
 *     export const readFolders = listOf(readFolder)
 *
 * One that gets names or rules of its own is a function:
 *
 *     export type Member = ReadBy<typeof readMember>
 *     export function readMember(value: unknown) {
 *       const row = coerceObject(value)
 *       const id = trimmedString(row.public_id)
 *       return id ? { id, name: coerceString(row.display_name) || coerceString(row.name) } : null
 *     }
 *
 * Only a record that holds others of its kind needs an interface of its own.
 */
export type Reader<T> = (value: unknown) => T

/** What a reader makes of a usable value. */
export type ReadBy<Read extends Reader<unknown>> = NonNullable<ReturnType<Read>>

export type JsonObject = Record<string, unknown>

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

export function coerceObject(value: unknown): JsonObject {
  return isJsonObject(value) ? value : {}
}

export function coerceString(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

export function trimmedString(value: unknown): string {
  return coerceString(value).trim()
}

export function finiteNumberOr(value: unknown, fallback = 0): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : fallback
}

/** A number from 0 on, which some answers write as text; null when there is none. */
export function countOrNull(value: unknown): number | null {
  const count = trimmedString(value) ? Number(value) : value
  return typeof count === 'number' && count >= 0 && count < Infinity ? count : null
}

export function countOrZero(value: unknown): number {
  return countOrNull(value) ?? 0
}

/** From 0 on, as ids, places and times are. */
export function isWholeNumber(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0
}

export function coerceBoolean(value: unknown): boolean {
  return value === true
}

/** The texts of a list, trimmed, without the empty ones. */
export function trimmedStringList(value: unknown): string[] {
  if (!Array.isArray(value)) return []
  return value.map(trimmedString).filter(Boolean)
}

/** One of the known texts, else the fallback. */
export function oneOf<const Known extends string, Fallback>(
  known: readonly Known[],
  fallback: Fallback,
): Reader<Known | Fallback> {
  return (value) => known.find((text) => text === value) ?? fallback
}

/** `undefined` stays apart from an empty value: the field was not there. */
export function optional<T>(read: Reader<T>): Reader<T | undefined> {
  return (value) => (value === undefined || value === null ? undefined : read(value))
}

/** The objects of a list. An entry that its reader answers with null is left out. */
export function listOf<T>(read: Reader<T | null>): Reader<T[]> {
  return (value) => {
    if (!Array.isArray(value)) return []
    return value
      .filter(isJsonObject)
      .map((entry) => read(entry))
      .filter((entry) => entry !== null)
  }
}

/** A record with a reader for each field, under the field's own name. */
export function recordOf<Fields extends FieldReaders>(fields: Fields): Reader<ReadRecord<Fields>> {
  return (value) => {
    const source = coerceObject(value)
    const record: JsonObject = {}
    for (const name in fields) record[name] = fields[name]?.(source[name])
    return record as ReadRecord<Fields>
  }
}

type FieldReaders = Record<string, Reader<unknown>>

/** A field that its reader may leave `undefined` need not be there at all. */
type ReadRecord<Fields extends FieldReaders> = Flat<
  Answers<Fields, Exclude<keyof Fields, OptionalName<Fields>>> &
    Partial<Answers<Fields, OptionalName<Fields>>>
>

type OptionalName<Fields extends FieldReaders> = {
  [Name in keyof Fields]: undefined extends ReturnType<Fields[Name]> ? Name : never
}[keyof Fields]

type Answers<Fields extends FieldReaders, Names extends keyof Fields> = {
  [Name in Names]: ReturnType<Fields[Name]>
}

/** One object type, which editors show field by field. */
type Flat<T> = { [Name in keyof T]: T[Name] }

/** Null for a text that is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** A field of a value that may be anything; null when the value has no such field of its own. */
export function jsonField(value: unknown, key: string): unknown {
  return isJsonObject(value) && Object.hasOwn(value, key) ? value[key] : null
}

export function jsonString(value: unknown, key: string): string | null {
  const field = jsonField(value, key)
  return typeof field === 'string' ? field : null
}

export function jsonNumber(value: unknown, key: string): number | null {
  const field = jsonField(value, key)
  return typeof field === 'number' && Number.isFinite(field) ? field : null
}

export function jsonBool(value: unknown, key: string): boolean | null {
  const field = jsonField(value, key)
  return typeof field === 'boolean' ? field : null
}
