/** A JSON object from outside: the readers below give its fields their types. */
export type JsonObject = Record<string, unknown>

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The named fields as texts; "" for what is missing or no text. */
export function texts<Name extends string>(object: JsonObject, ...names: Name[]) {
  const read = (name: Name) => {
    const value = object[name]
    return typeof value === 'string' ? value : ''
  }
  return Object.fromEntries(names.map((name) => [name, read(name)])) as Record<Name, string>
}
