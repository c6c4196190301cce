import { idInPath } from '../ids'
import { apiRequest, type ApiResponse } from '../request'
import type { AudioListQuery } from '../types/records'

export function fetchAudioList(query: AudioListQuery) {
  return apiRequest({ url: 'api/audio-list', method: 'GET', data: query })
}

/** For choosing some of them: the records of a folder, by its number, or with 0 all. */
export function fetchSimpleList(
  page: number,
  page_size: number,
  folder_id: number,
  filename: string,
) {
  const data = { page, page_size, filename, folder_id }
  return apiRequest({ url: 'api/audio-list/simple', method: 'GET', data })
}

/** How far the service is with records. Ids that aren't its own would lose the whole answer. */
export async function fetchAudioStatus(ids: string[]): Promise<ApiResponse> {
  if (ids.length === 0 || !ids.every((id) => id.startsWith('aud_'))) {
    return { code: -1, message: 'Missing audio public ID', data: null }
  }
  const data = { audio_public_id_list: ids.join(',') }
  return apiRequest({ url: 'api/audio-status', method: 'GET', data })
}

/** Without a `language`, the page comes without translations. */
export function fetchTranscriptPage(id: string, offset: number, limit: number, language: string) {
  return fetchPageOf('api/transcript', id, offset, limit, language)
}

/** The same of a record that somebody shared, by the id of the share. */
export function fetchSharedTranscriptPage(
  id: string,
  offset: number,
  limit: number,
  language: string,
) {
  return fetchPageOf('api/share/transcript', id, offset, limit, language)
}

function fetchPageOf(path: string, id: string, offset: number, limit: number, language: string) {
  const data = { offset, limit, translation_language: language }
  return apiRequest({ url: `${path}/${idInPath(id)}`, method: 'GET', data })
}
