import { coerceObject, trimmedString } from '../json'

/** The id by which the service wants to hear of a thing: the public one, in older answers a number. */
export function readId(value: unknown): string {
  const { public_id, id } = coerceObject(value)
  return idText(public_id === undefined ? id : public_id)
}

/** An id that may be a number; "" for none. */
export function idText(value: unknown): string {
  return Number.isSafeInteger(value) && Number(value) > 0 ? String(value) : trimmedString(value)
}
