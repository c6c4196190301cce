/** A JSON object from outside: the readers below give its fields their types. */
export type JsonObject = Record<string, unknown>

function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Undefined for any other text. */
export function readJsonObject(text: string): JsonObject | undefined {
  try {
    const value: unknown = JSON.parse(text)
    return isJsonObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** More than the app ever sends. */
const longestText = 32 * 1024 ** 2

/** Reads the body of a request. What is longer is cut, so that it fills no memory and is no JSON. */
export async function readText(incoming: AsyncIterable<Buffer>) {
  const parts: Buffer[] = []
  let room = longestText
  for await (const part of incoming) {
    if (room > 0) parts.push(part.subarray(0, room))
    room -= part.length
  }
  return Buffer.concat(parts).toString()
}

/** The named field as an object; undefined when it is missing or anything else. */
export function readObject(object: JsonObject, name: string): JsonObject | undefined {
  const value = object[name]
  return isJsonObject(value) ? value : undefined
}

/** The named field as a list of texts; undefined when it is missing or anything else. */
export function textList(object: JsonObject, name: string): string[] | undefined {
  const value = object[name]
  return Array.isArray(value) && value.every((item) => typeof item === 'string') ? value : undefined
}

/** The named fields as texts; "" for what is missing or no text. */
export function texts<Name extends string>(object: JsonObject, ...names: Name[]) {
  const read = (name: Name) => {
    const value = object[name]
    return typeof value === 'string' ? value : ''
  }
  return Object.fromEntries(names.map((name) => [name, read(name)])) as Record<Name, string>
}

/** The named field as a number of 0 or more; 0 for what is missing or anything else. */
export function amount(object: JsonObject, name: string) {
  const value = object[name]
  return typeof value === 'number' && value > 0 && Number.isFinite(value) ? value : 0
}

/** The JSON objects in the named list. */
export function objectList(object: JsonObject, name: string): JsonObject[] {
  const value = object[name]
  return Array.isArray(value) ? value.filter(isJsonObject) : []
}
