import type { HomeTexts } from '@/common/i18n/homeTexts'
import * as writes from '@/common/records/folderWrites'
import type { createRecordPages } from '@/common/records/recordPages'
import type { ApiResponse } from '@/common/request'
import type { WriteGuard } from '@/common/team/spaceWork'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import { fileCountText } from './collectionEntries'
import type { FolderItem, HomeCollectionsState } from './homeState'

/** How an operation ended. Null: there is nothing to tell the user, or they have been told. */
export type FolderAnswer = Pick<ApiResponse, 'code' | 'message'> | null

export interface FolderRights {
  /** Whether the role in a team allows it; a refusal has been shown. */
  authorizeWrite?: (operation: TeamOperation) => Promise<boolean>
  /** After a refusal of the service: whether it has been explained to the user. */
  denied?: (operation: TeamOperation) => Promise<boolean>
}

interface Setting extends FolderRights {
  identity: () => unknown
  authorized: () => boolean
  loggedIn: () => boolean
  online: () => boolean
  copy: () => HomeTexts
}

const refused = (code: number, message: string) => ({ code, message })

/** What the user does with the folders of the home page. */
export function folderOperations(
  state: HomeCollectionsState,
  pages: ReturnType<typeof createRecordPages<FolderItem>>,
  setting: Setting,
) {
  const { identity, authorized, loggedIn, online, copy } = setting
  const { authorizeWrite = async () => true, denied = async () => false } = setting
  const guard: WriteGuard = { identity, online, authorize: authorizeWrite, denied }
  const mayAsk = () => authorized() && loggedIn()

  async function createFolder(name: string): Promise<FolderAnswer> {
    const title = name.trim()
    if (!mayAsk()) return refused(401, copy().loginRequired)
    if (!title) return refused(-1, '')
    if (!online()) return refused(-1, copy().offline)
    const known = state.folders.map(({ id }) => id)
    const answer = await writes.createFolder(title, known, guard)
    if (answer?.code !== 200) return answer
    const space = identity()
    await pages.reload()
    return space === identity() ? answer : null
  }

  /** Unless the folder can't be changed right now. What somebody has deleted goes from the list. */
  async function change(
    id: string,
    write: () => Promise<FolderAnswer>,
    taken: () => void,
  ): Promise<FolderAnswer> {
    const folder = state.folders.find((one) => one.id === id)
    if (!folder?.canManage || !mayAsk()) return refused(403, copy().noPermission)
    if (!online()) return refused(-1, copy().offline)
    const answer = await write()
    if (answer?.code === 200) taken()
    else if (answer?.code === 404) pages.remove([id])
    return answer
  }

  /** What somebody else has called it meanwhile shows in the list, too. */
  async function lookAtName(id: string, isAwaited: () => boolean) {
    const title = await writes.readFolderName(id)
    if (title && isAwaited()) pages.change(id, { title })
    return title ? { text: title } : undefined
  }

  function renameFolder(id: string, name: string): Promise<FolderAnswer> {
    const title = name.trim()
    return change(
      id,
      () => writes.renameFolder(id, title, guard),
      () => pages.change(id, { title }),
    )
  }

  function checkFolderEmpty(id: string): Promise<FolderAnswer> {
    const empty = { fileCount: 0, metadata: fileCountText(0, copy()) }
    return change(
      id,
      () => writes.checkFolderEmpty(id, guard),
      () => pages.change(id, empty),
    )
  }

  function deleteFolder(id: string): Promise<FolderAnswer> {
    return change(
      id,
      () => writes.deleteFolder(id, guard),
      () => pages.remove([id]),
    )
  }

  return { createFolder, lookAtName, renameFolder, checkFolderEmpty, deleteFolder }
}

export type FolderOperations = ReturnType<typeof folderOperations>
