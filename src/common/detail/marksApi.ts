import { idInPath } from '../ids'
import { apiRequest } from '../request'

/** The service takes no longer ones. */
export const longestComment = 5000

/** Rows of one page of comments. */
export const marksPerPage = 50

export function fetchMarks(
  recordId: string,
  isShared: boolean,
  page: number,
  limit = marksPerPage,
) {
  return isShared
    ? apiRequest({
        url: `api/share/marks/${idInPath(recordId)}`,
        method: 'GET',
        data: { page, page_size: limit },
      })
    : apiRequest({
        url: 'api/marks',
        method: 'GET',
        data: { audio_public_id: recordId, page, limit },
      })
}

/** A comment that somebody is about to make. */
export interface NewMark {
  content: string
  /** The comment that it answers, or "". */
  parentId: string
  /** In whole ms from the start of the recording; null for a comment on all of it. */
  time: number | null
}

export function createMark(recordId: string, { content, parentId, time }: NewMark) {
  const parent = parentId ? { parent_public_id: parentId } : { parent_id: null }
  const data = { audio_public_id: recordId, content, mark_time: time, ...parent }
  return apiRequest({ url: 'api/marks', method: 'POST', data })
}

export const editMark = (id: string, content: string) =>
  apiRequest({ url: `api/marks/${idInPath(id)}`, method: 'PUT', data: { content } })

export const deleteMark = (id: string) =>
  apiRequest({ url: `api/marks/${idInPath(id)}`, method: 'DELETE' })
