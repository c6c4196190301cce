import { idInPath } from '../ids'
import { apiRequest } from '../request'
import type { ShareTarget } from '../types/sharing'

/** A public link to a record; the same one each time. */
export function enableShareLink(recordId: string, token: string) {
  const data = { audio_public_id: recordId }
  return apiRequest({ url: 'api/share/enable', method: 'POST', data, header: bearer(token) })
}

/** With whom the user has shared before, and who of them has this record. */
export function fetchRecentRecipients(recordId: string, token: string) {
  const data = { page: 1, page_size: 100, audio_public_id: recordId }
  return apiRequest({ url: 'api/share/recent', method: 'GET', data, header: bearer(token) })
}

export function shareToUser(data: ShareTarget, token: string) {
  return apiRequest({ url: 'api/share/to-user', method: 'POST', data, header: bearer(token) })
}

export function fetchAudioDetail(recordId: string, token: string) {
  const url = `api/audio-detail/${idInPath(recordId)}`
  return apiRequest({ url, method: 'GET', header: bearer(token) })
}

/** Takes records that others shared out of the user's list, for good. */
export async function removeReceivedShares(ids: readonly string[]) {
  if (!areReceivedShares(ids)) {
    return { code: -1, message: 'Missing share public ID', data: null }
  }
  const data = { public_ids: ids }
  return apiRequest({ url: 'api/share/list/batch-remove', method: 'POST', data })
}

export function areReceivedShares(ids: readonly string[]): boolean {
  return ids.length > 0 && ids.every((id) => id.startsWith('shr_'))
}

function bearer(token: string) {
  return { Authorization: `Bearer ${token}` }
}
