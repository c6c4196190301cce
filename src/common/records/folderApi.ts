/*
 * Sends the requests that create, rename and delete folders, and judges from a page's entries and
 * total whether a list is empty. Given a blank id, renaming and deleting answer with
 * `missingFolder` and send nothing.
 */
import { idInPath } from '../ids'
import { isJsonObject } from '../json'
import { apiRequest, type ApiResponse } from '../request'

export function createFolderRequest(name: string): Promise<ApiResponse> {
  return apiRequest({ url: 'api/folders', method: 'POST', data: { name } })
}

export async function renameFolderRequest(id: string, name: string): Promise<ApiResponse> {
  if (!id.trim()) return missingFolder
  const url = `api/folders/${idInPath(id)}/rename`
  return apiRequest({ url, method: 'PUT', data: { name } })
}

export async function deleteFolderRequest(id: string): Promise<ApiResponse> {
  if (!id.trim()) return missingFolder
  return apiRequest({ url: `api/folders/${idInPath(id)}`, method: 'DELETE' })
}

const missingFolder: ApiResponse = { code: -1, message: 'Missing folder public_id', data: null }

/**
 * Whether a page of a list says that the list is empty. Folders are deleted on the strength of it:
 * what isn't clear is "unknown".
 */
export function classifyListEmptiness(data: unknown): 'empty' | 'nonempty' | 'unknown' {
  if (!isJsonObject(data)) return 'unknown'
  const { list, pagination } = data
  if (list !== undefined && list !== null && !Array.isArray(list)) return 'unknown'
  // Entries count for more than the total: a page that has one is "nonempty" even beside a total
  // of 0.
  if (list?.length) return 'nonempty'
  // Where `pagination` is an object, a total beside it is ignored, even if `pagination` has none.
  const { total } = isJsonObject(pagination) ? pagination : data
  // `Number(' ')` is 0, so blank text would otherwise pass for an empty list.
  const isNumber = typeof total === 'number' || (typeof total === 'string' && total.trim() !== '')
  const count = isNumber ? Number(total) : NaN
  if (!Number.isInteger(count) || count < 0) return 'unknown'
  return count ? 'nonempty' : 'empty'
}
