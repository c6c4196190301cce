import { refusalWords } from '@/common/failureText'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import {
  classifyListEmptiness,
  deleteFolderRequest,
  renameFolderRequest,
} from '@/common/records/folderApi'
import type { WorkspaceListRequest } from '@/common/records/workspaceLists'
import { apiRequest, type ApiResponse } from '@/common/request'
import { fileCountText } from './collectionEntries'
import type { FolderItem, HomeCollectionsState } from './homeState'

/** How an operation ended. Null: there is nothing to tell the user, or they have been told. */
export type FolderAnswer = Pick<ApiResponse, 'code' | 'message'> | null

type FolderOperation = 'createFolder' | 'renameFolder' | 'deleteFolder'

export interface FolderRights {
  /** Whether the role in a team allows it; a refusal has been shown. */
  authorizeWrite?: (operation: FolderOperation) => Promise<boolean>
  /** After a refusal of the service: whether it has been explained to the user. */
  denied?: (operation: FolderOperation) => Promise<boolean>
}

interface Setting extends FolderRights {
  authorized: () => boolean
  loggedIn: () => boolean
  online: () => boolean
  copy: () => HomeTexts
  fetch: (request: WorkspaceListRequest) => Promise<ApiResponse>
}

interface Loader {
  /** To be asked after each wait: whether it is still the same space. */
  startedNow: () => () => boolean
  reloadFolders: () => Promise<void>
}

const refused = (code: number, message: string) => ({ code, message })

/** What the user does with the folders of the home page. */
export function folderOperations(
  state: HomeCollectionsState,
  { authorized, loggedIn, online, copy, fetch, authorizeWrite, denied }: Setting,
  { startedNow, reloadFolders }: Loader,
) {
  const mayAsk = () => authorized() && loggedIn()
  const folderOf = (id: string) => state.folders.find((folder) => folder.id === id)

  /** Asks for the right, then the service. Null when that has led nowhere. */
  async function request(
    operation: FolderOperation,
    send: () => Promise<ApiResponse>,
  ): Promise<ApiResponse | null> {
    const isCurrent = startedNow()
    if (authorizeWrite && !(await authorizeWrite(operation))) return null
    if (!isCurrent() || !mayAsk()) return null
    return answerOf(operation, isCurrent, send)
  }

  async function answerOf(
    operation: FolderOperation,
    isCurrent: () => boolean,
    send: () => Promise<ApiResponse>,
  ) {
    const answer = await send()
    if (!isCurrent()) return null
    if (answer.code === 403 && (await denied?.(operation))) return null
    return isCurrent() ? { ...answer, message: refusalWords(answer) } : null
  }

  async function createFolder(name: string): Promise<FolderAnswer> {
    const title = name.trim()
    if (!mayAsk()) return refused(401, copy().loginRequired)
    if (!title) return refused(-1, '')
    if (!online()) return refused(-1, copy().offline)
    const isCurrent = startedNow()
    const answer = await request('createFolder', () =>
      apiRequest({ url: 'api/folders', method: 'POST', data: { name: title } }),
    )
    if (answer?.code !== 200) return answer
    await reloadFolders()
    return isCurrent() ? answer : null
  }

  /** Why the folder can't be changed right now. */
  function refusalFor(id: string): FolderAnswer {
    if (!folderOf(id)?.canManage || !mayAsk()) return refused(403, copy().noPermission)
    return online() ? null : refused(-1, copy().offline)
  }

  async function renameFolder(id: string, name: string): Promise<FolderAnswer> {
    const refusal = refusalFor(id)
    if (refusal) return refusal
    const title = name.trim()
    const answer = await request('renameFolder', () => renameFolderRequest(id, title))
    if (answer?.code === 200) changeFolder(id, { title })
    return answer
  }

  function changeFolder(id: string, change: Partial<FolderItem>) {
    state.folders = state.folders.map((one) => (one.id === id ? { ...one, ...change } : one))
  }

  async function checkFolderEmpty(id: string): Promise<FolderAnswer> {
    const refusal = refusalFor(id)
    if (refusal) return refusal
    const answer = await request('deleteFolder', () =>
      fetch({ resource: 'folderFiles', folderId: id, page: 1, pageSize: 1 }),
    )
    if (answer?.code !== 200) return answer
    switch (classifyListEmptiness(answer.data)) {
      case 'nonempty':
        return refused(409, copy().cannotDeleteWithFiles)
      case 'unknown':
        return refused(422, copy().folderEmptyCheckFailed)
      case 'empty':
        changeFolder(id, { fileCount: 0, metadata: fileCountText(0, copy()) })
        return { code: 200, message: '' }
    }
  }

  async function deleteFolder(id: string): Promise<FolderAnswer> {
    const isCurrent = startedNow()
    const check = await checkFolderEmpty(id)
    if (check?.code !== 200) return check
    if (!isCurrent() || !mayAsk()) return null
    const answer = await answerOf('deleteFolder', isCurrent, () => deleteFolderRequest(id))
    if (answer?.code === 200) {
      state.folders = state.folders.filter((folder) => folder.id !== id)
      const { folders } = state.status
      folders.total = Math.max(0, folders.total - 1)
    }
    return answer
  }

  return { createFolder, renameFolder, checkFolderEmpty, deleteFolder }
}

export type FolderOperations = ReturnType<typeof folderOperations>
