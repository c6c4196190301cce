import { idInPath } from '../ids'
import { apiRequest, type ApiResponse } from '../request'

export interface WorkspaceListRequest {
  resource: 'shared' | 'favorites' | 'folderFiles' | 'folders'
  page: number
  pageSize: number
  /** Only for the files of a folder, which can also be sorted and searched by name. */
  folderId?: string
  sortType?: string
  filename?: string
}

/** One page of what a space holds beside the list of all its records. */
export async function fetchWorkspaceList(request: WorkspaceListRequest): Promise<ApiResponse> {
  const { resource, folderId, sortType, filename } = request
  const page = { page: request.page, page_size: request.pageSize }
  switch (resource) {
    case 'shared':
      return list('api/share/list', page)
    case 'favorites':
      return list('api/audio-list', { ...page, is_collect: true, sort_order: 'desc' })
    case 'folderFiles':
      if (!folderId) return { code: -1, message: 'Missing folder ID', data: null }
      return list(`api/folders/${idInPath(folderId)}/files`, {
        ...page,
        sort_type: sortType || 'added_at_desc',
        ...(filename && { filename }),
      })
    case 'folders':
      return list('api/folders', page)
  }
}

export function fetchFolders(query: object) {
  return list('api/folders', query)
}

function list(url: string, data: object) {
  return apiRequest({ url, method: 'GET', data })
}
