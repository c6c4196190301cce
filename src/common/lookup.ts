import { isUnclear } from './failureText'
import { countOrZero, isJsonObject, jsonField, type JsonObject } from './json'
import type { ApiResponse } from './request'

// What a look at the service tells of a write whose answer was lost.

export const written = (data: unknown = null): ApiResponse => ({ code: 200, message: '', data })
/** Nobody has said why. */
export const notWritten: ApiResponse = { code: 400, message: '', data: null }
/** Somebody has deleted what was to be changed. */
export const gone: ApiResponse = { code: 404, message: '', data: null }

/**
 * For `find` of a write whose answer was lost: asks for what is there now. `read` gives what was written
 * as the service has it by now, or nothing when it isn't there.
 */
export function lookUp(ask: () => Promise<ApiResponse>, read: (data: unknown) => unknown) {
  return async (): Promise<ApiResponse | null> => {
    const answer = await ask()
    if (answer.code !== 200) return null
    const data = read(answer.data)
    return data ? { ...answer, data } : notWritten
  }
}

/** For a write that begins with a look at what is there: without one, nothing was sent. */
export function notSent(look: ApiResponse): ApiResponse {
  return isUnclear(look) ? notWritten : look
}

const pageSize = 100

/** Looks through a list of the service for the first entry that fits. Null when it can't be read. */
export async function searchList(
  fetch: (page: number, pageSize: number) => Promise<ApiResponse>,
  isIt: (entry: JsonObject) => boolean,
): Promise<{ entry?: JsonObject } | null> {
  for (let page = 1; ; page++) {
    const { code, data } = await fetch(page, pageSize)
    const list = code === 200 ? jsonField(data, 'list') : null
    if (!Array.isArray(list)) return null
    const entry = list.filter(isJsonObject).find(isIt)
    const total = countOrZero(jsonField(jsonField(data, 'pagination'), 'total'))
    if (entry || !list.length || page * pageSize >= total) return { entry }
  }
}

/** Which of the ids the list still holds. Null when it can't be read. */
export async function stillListed<Id extends string | number>(
  fetch: Parameters<typeof searchList>[0],
  ids: readonly Id[],
  idOf: (entry: JsonObject) => unknown,
): Promise<Id[] | null> {
  const left = new Set<Id>()
  const isRead = await searchList(fetch, (entry) => {
    const id = ids.find((one) => one === idOf(entry))
    if (id !== undefined) left.add(id)
    return left.size === ids.length
  })
  return isRead && [...left]
}

/**
 * Of several, others may have deleted some: then the service refuses all, and those that are left go
 * alone. `findLeft` gives null when that can't be read.
 */
export async function sendThoseLeft<Id>(
  ids: readonly Id[],
  send: (ids: readonly Id[]) => Promise<ApiResponse>,
  findLeft: () => Promise<readonly Id[] | null>,
  isHere: () => boolean,
): Promise<ApiResponse> {
  const answer = await send(ids)
  const left = answer.code === 404 && isHere() ? await findLeft() : null
  if (!left || left.length === ids.length || !isHere()) return answer
  return left.length ? send(left) : written()
}
