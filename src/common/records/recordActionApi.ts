import { noteRecordChange } from '@/store/cloudRecords/recordChanges'
import { idInPath } from '../ids'
import { apiRequest, type ApiResponse } from '../request'
import { createFolderRequest } from './folderApi'
import type { HomeListItem } from './homeListItem'

export async function markAudioRead(id: string) {
  if (!id.trim()) return missing('Missing public_id')
  const answer = await apiRequest({
    url: 'api/audio/mark-read',
    method: 'POST',
    data: { audio_public_id: id },
  })
  if (answer.code === 200) noteRecordChange(id, { unread: false })
  return answer
}

/** What the user can do to a record of a list. */
export interface FileActionRequest {
  action: 'rename' | 'collect' | 'delete' | 'read' | 'folder' | 'create-folder' | 'sync' | 'retry'
  /** The new name of a record, or the name of a new folder. */
  title?: string
  /** Whether it becomes a favourite. */
  collect?: boolean
  folderId?: string
  /** Out of the folder, not into it. */
  remove?: boolean
  /** The user saw the record of the service beside that of the phone, and means the latter alone. */
  onlyCopy?: boolean
}

/** What the card of the record shows of it; undefined where that can't be told. */
export function changesOf({
  action,
  title,
  collect,
}: FileActionRequest): Partial<HomeListItem> | undefined {
  if (action === 'read') return { unread: false }
  if (action === 'rename') return { title }
  return action === 'collect' ? { favorite: collect } : undefined
}

/** Asks the service for it. `recordWrites` does so as people expect it. */
export async function recordApiAction(id: string, request: FileActionRequest) {
  const { action, title, collect = false, folderId = '', remove } = request
  if (!id.trim()) return missing('Missing public_id')
  switch (action) {
    case 'create-folder':
      return createFolderRequest(title ?? '')
    case 'rename':
      return apiRequest({
        url: `api/audio-update/${idInPath(id)}`,
        method: 'PUT',
        data: { title },
      })
    case 'collect':
      return apiRequest({
        url: 'api/audio/collect',
        method: 'POST',
        data: { audio_public_id: id, collect },
      })
    case 'delete':
      return apiRequest({ url: `api/audio-delete/${idInPath(id)}`, method: 'DELETE' })
    case 'read':
      return markAudioRead(id)
    case 'folder':
      if (!folderId.trim()) return missing('Missing folder public_id')
      return changeFolder(folderId, remove ? 'remove' : 'add', [id])
    default:
      return missing(`The service knows no "${action}"`)
  }
}

/** Moves all of them or none. */
export function changeFolder(folderId: string, action: 'add' | 'remove', ids: readonly string[]) {
  return apiRequest({
    url: `api/folders/${idInPath(folderId)}/files/batch`,
    method: 'POST',
    data: { action, file_public_ids: ids },
  })
}

export function requestDeletions(ids: readonly string[]) {
  return apiRequest({
    url: 'api/audio-delete/batch',
    method: 'DELETE',
    data: { audio_public_ids: ids },
  })
}

/** To the recycle bin of the team that the token is for. */
export async function recycleTeamRecord(id: string, token: string) {
  if (!id || !token) return missing('Missing team token or public_id')
  return apiRequest({
    url: `api/team/audio/${idInPath(id)}`,
    method: 'DELETE',
    header: { Authorization: `Bearer ${token}` },
  })
}

function missing(message: string): ApiResponse {
  return { code: -1, message, data: null }
}
