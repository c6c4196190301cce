import { noteFolderNames } from '@/store/cloudRecords/recordChanges'
import { writeFailure } from '../failureText'
import { currentLocale, translate } from '../i18n'
import { selectHomeTexts } from '../i18n/homeTexts'
import { trimmedString, type JsonObject } from '../json'
import { gone, notSent, notWritten, searchList, written } from '../lookup'
import type { ApiResponse } from '../request'
import { asDeletion, sendInSpace, type SpaceWrite, type WriteGuard } from '../team/spaceWork'
import {
  classifyListEmptiness,
  createFolderRequest,
  deleteFolderRequest,
  renameFolderRequest,
} from './folderApi'
import { fetchFolders, fetchWorkspaceList } from './workspaceLists'

// What the user does with the folders of the current space. Each answer holds what they are told of it;
// null: there is nothing to tell.

const allFolders = (page: number, page_size: number) =>
  fetchFolders({ page, page_size, sort_type: 'created_at_desc' })
const findFolder = (id: string) => searchList(allFolders, ({ public_id }) => public_id === id)

/** `known` are folders that were there before, at least the newest, by any id that they have. */
export async function createFolder(
  name: string,
  known: readonly (string | number)[],
  guard?: WriteGuard,
): Promise<ApiResponse | null> {
  const isKnown = (folder: JsonObject) =>
    known.some((id) => id === folder.id || id === folder.public_id)
  const write: SpaceWrite = {
    name: `folder:new:${name}`,
    isNew: true,
    async find() {
      // The new one comes before all that are known: another of that name may lie further down.
      const found = await searchList(
        allFolders,
        (folder) => folder.name === name || isKnown(folder),
      )
      const isMade = found?.entry && !isKnown(found.entry)
      return found && (isMade ? written(found.entry) : notWritten)
    },
  }
  const answer = await sendInSpace('createFolder', () => createFolderRequest(name), write, guard)
  return inWords(answer, translate('store.folder.createFailed'))
}

/** As the service has it by now. Nothing when that can't be read. */
export async function readFolderName(id: string): Promise<string | undefined> {
  const found = await findFolder(id)
  return found?.entry && trimmedString(found.entry.name)
}

export async function renameFolder(
  id: string,
  name: string,
  guard?: WriteGuard,
): Promise<ApiResponse | null> {
  const write: SpaceWrite = {
    name: `folder:${id}`,
    async find() {
      const found = await findFolder(id)
      if (!found?.entry) return found && gone
      return found.entry.name === name ? written() : notWritten
    },
  }
  const send = () => renameFolderRequest(id, name)
  const answer = await sendInSpace('renameFolder', send, write, guard)
  if (answer?.code === 200) noteFolderNames([{ id, title: name }])
  return inWords(answer, translate('store.folder.renameFailed'))
}

/** Before the user is asked whether to delete it. */
export async function checkFolderEmpty(
  id: string,
  guard?: WriteGuard,
): Promise<ApiResponse | null> {
  const answer = await sendInSpace('deleteFolder', () => askWhetherEmpty(id), undefined, guard)
  return inWords(answer, homeTexts().folderEmptyCheckFailed)
}

/** Only an empty one: others may have put something into it meanwhile. */
export async function deleteFolder(id: string, guard?: WriteGuard): Promise<ApiResponse | null> {
  const send = async (isHere: () => boolean) => {
    const check = await askWhetherEmpty(id)
    if (!isHere()) return notWritten
    return check.code === 200 ? deleteFolderRequest(id) : check
  }
  const write: SpaceWrite = {
    name: `folder:${id}`,
    async find() {
      const found = await findFolder(id)
      return found && (found.entry ? notWritten : written())
    },
  }
  const answer = await sendInSpace(
    'deleteFolder',
    (isHere) => asDeletion(send(isHere)),
    write,
    guard,
  )
  return inWords(answer, translate('store.folder.deleteFailed'))
}

async function askWhetherEmpty(folderId: string): Promise<ApiResponse> {
  const page = { page: 1, pageSize: 1 }
  const answer = await fetchWorkspaceList({ resource: 'folderFiles', folderId, ...page })
  if (answer.code !== 200) return notSent(answer)
  const { cannotDeleteWithFiles, folderEmptyCheckFailed } = homeTexts()
  switch (classifyListEmptiness(answer.data)) {
    case 'empty':
      return written()
    case 'nonempty':
      return { code: 409, message: cannotDeleteWithFiles, data: null }
    case 'unknown':
      return { code: 422, message: folderEmptyCheckFailed, data: null }
  }
}

const homeTexts = () => selectHomeTexts(currentLocale())

function inWords(answer: ApiResponse | null, failed: string): ApiResponse | null {
  if (!answer || answer.code === 200) return answer
  const isDeleted = answer.code === 404
  const message = isDeleted
    ? translate('store.folder.alreadyDeleted')
    : writeFailure(answer, failed)
  return { ...answer, message }
}
