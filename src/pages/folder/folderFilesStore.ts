/*
 * Keeps the paged file list of one folder up to date and carries out what the user does to the
 * folder or its files. Loading, refreshing and clearing are left to the record pages, which are
 * told here how to fetch a page and read an entry. Changes reach the list in three ways: through
 * followed records, through `applyMutation`, and through polling for files still being processed.
 * Operations on the folder go through `attempt`, which answers with a message when the user isn't
 * signed in or connected.
 */
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { listOf, trimmedString } from '@/common/json'
import { checkFolderEmpty, deleteFolder, renameFolder } from '@/common/records/folderWrites'
import { recordToHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import type { FileActionRequest } from '@/common/records/recordActionApi'
import { fetchAudioStatus } from '@/common/records/recordApi'
import { createRecordPages, type RecordPages } from '@/common/records/recordPages'
import { isRecordBusy } from '@/common/records/recordStatus'
import { changeRecord, moveRecords } from '@/common/records/recordWrites'
import { fetchWorkspaceList } from '@/common/records/workspaceLists'
import type { ApiResponse } from '@/common/request'
import { isInProgressStatus } from '@/common/types/recording'
import { readAudioTaskStatus, type AudioTaskStatus } from '@/common/types/records'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { followRecords } from '@/store/cloudRecords/recordChanges'
import { userInfo } from '@/store/userInfo'

type FolderFilesState = RecordPages

export type FolderFilesStore = ReturnType<typeof createFolderFilesStore>

/** 200 is success; of all else, the message tells the user. */
export type FolderOpResult = Pick<ApiResponse, 'code' | 'message'>

interface Place {
  /** Changes whenever another user signs in or the space changes. */
  identity: () => string
  /**
   * While this is empty nothing is loaded, and operations answer 401.
   */
  folderId: () => string
}

/** The files of one folder, and what can be done to the folder. Pages show what it answers. */
export function createFolderFilesStore(state: FolderFilesState, { identity, folderId }: Place) {
  let keyword = ''
  let sortType = 'added_at_desc'
  const copy = () => selectHomeTexts(currentLocale())

  const pages = createRecordPages(state, {
    // Another user, space, folder or sign-in state each gives a different identity, so one
    // folder's pages aren't taken for another's.
    identity: () => `${identity()}:${folderId()}:${userInfo.isLogin}`,
    obstacle() {
      if (!folderId() || !userInfo.isLogin) return 'login'
      return isConnected() ? '' : 'offline'
    },
    fetch: (page, pageSize) =>
      fetchWorkspaceList({
        resource: 'folderFiles',
        folderId: folderId(),
        page,
        pageSize,
        sortType,
        filename: keyword,
      }),
    readEntry(entry, place) {
      // What has no id can't be opened, but it counts: a folder that holds it isn't empty.
      const isNamed = trimmedString(entry.public_id) !== ''
      // `place` keeps several files without an id apart, as in `unavailable:1:1`.
      const public_id = isNamed ? entry.public_id : `unavailable:${place}`
      const file = recordToHomeListItem({ ...entry, public_id }, copy(), currentLocale())
      // An entry that can't be read is passed on as it is. Spreading `false` adds nothing, so a
      // file with an id keeps its own rights and details.
      return (
        file && {
          ...file,
          folderId: file.folderId || folderId(),
          ...(!isNamed && { canManage: false, detailId: '' }),
        }
      )
    },
  })

  // Brings in new titles, read marks and deletions noted elsewhere in the app.
  followRecords(pages)

  function setFilter(text: string, sort = sortType) {
    // Both values are read by `fetch`, so they must be set before the restart. Without a second
    // argument the present order is kept.
    keyword = text.trim()
    sortType = sort
    return pages.restart()
  }

  /** An action may have taken a file out of the folder. */
  function applyMutation(id: string, { action, remove, folderId: target }: FileActionRequest) {
    // With `fld_1` open, adding a file to `fld_2` drops it from the list, and so does any removal;
    // adding it to `fld_1` leaves it there.
    if (action === 'folder' && (remove || target !== folderId())) pages.remove([id])
  }

  /** Whether the user is still in the same folder of the same space. */
  function watchPlace() {
    // The place is noted at the call, and the returned function compares it with the place at that
    // later time.
    const place = [identity(), folderId()].join()
    return () => userInfo.isLogin && place === [identity(), folderId()].join()
  }

  // What the service is still working on

  let polling: Promise<void> | undefined

  function pollProcessing(): Promise<void> {
    // The prefix leaves out files with made-up ids, which the service couldn't look up.
    const ids = state.files
      .filter((file) => isRecordBusy(file) && file.id.startsWith('aud_'))
      .map(({ id }) => id)
    const canAsk = !state.loading && !state.error && userInfo.isLogin && isConnected()
    if (!polling && (!canAsk || !ids.length)) return Promise.resolve()
    // A call during a running poll gets the same promise, so requests don't pile up. It is cleared
    // on failure as well, or no later poll could start.
    return (polling ??= poll(ids).finally(() => (polling = undefined)))
  }

  async function poll(ids: string[]) {
    const isHere = watchPlace()
    const { code, data } = await fetchAudioStatus(ids)
    // An answer for a place the user has left is dropped. Other failures are passed over in
    // silence, since a later poll can ask again.
    if (!isHere() || code !== 200) return
    // A record without a status would otherwise blank the one in the list.
    const known = readStatuses(data).filter(({ list_status }) => list_status)
    if (!known.length) return
    const statuses = new Map(known.map((status) => [status.audio_public_id, status]))
    // The list is read again after the wait, so files changed or removed in the meantime stay that
    // way.
    state.files = state.files.map((file) => {
      const status = statuses.get(file.id)
      return status ? withStatus(file, status) : file
    })
  }

  // The folder itself

  async function attempt(
    operate: (folder: string) => Promise<FolderOpResult | null>,
  ): Promise<FolderOpResult | null> {
    // Guards every operation in a fixed order: folder and sign-in first, then the connection. Only
    // when all hold is `operate` called with the folder's id.
    const folder = folderId()
    if (!folder || !userInfo.isLogin) return { code: 401, message: copy().loginRequired }
    if (!isConnected()) return { code: -1, message: copy().offline }
    return operate(folder)
  }

  async function rename(folderName: string): Promise<FolderOpResult | null> {
    const answer = await attempt((folder) => renameFolder(folder, folderName))
    // Each file carries the folder's name, so it is updated in place without loading the list
    // again.
    if (answer?.code === 200) state.files = state.files.map((file) => ({ ...file, folderName }))
    return answer
  }

  /** Takes them out of the folder; the records stay. */
  async function removeFiles(ids: string[]): Promise<FolderOpResult | null> {
    // One blank id refuses the whole list, so that no part of it is moved.
    if (!ids.length || !ids.every((id) => id.trim())) return missingId
    return attempt((folder) => moveRecords(folder, 'remove', ids))
  }

  /** One after the other; the first that fails ends it. */
  async function deleteFiles(ids: string[]): Promise<FolderOpResult | null> {
    if (!ids.length) return missingId
    // The folder's id isn't needed here; `attempt` is used for its checks.
    return attempt(async () => {
      for (const id of ids) {
        const answer = await changeRecord(id, { action: 'delete' })
        // A missing answer ends the loop as well. Records deleted before the failure stay deleted:
        // if the second of three fails, the first is gone and the third untouched.
        if (answer?.code !== 200) return answer
      }
      return { code: 200, message: '' }
    })
  }

  return {
    load: pages.loadMore,
    reload: pages.reload,
    refresh: pages.refresh,
    restart: pages.restart,
    retry: pages.retry,
    clear: pages.clear,
    setFilter,
    applyMutation,
    removeVisibleFiles: pages.remove,
    pollProcessing,
    renameFolder: rename,
    checkFolderEmpty: () => attempt(checkFolderEmpty),
    // The deletion looks first whether the folder is empty, and answers 409 if it still holds
    // files.
    deleteFolder: () => attempt(deleteFolder),
    removeFiles,
    deleteFiles,
  }
}

const missingId: FolderOpResult = { code: -1, message: 'Missing public_id' }

const readStatuses = listOf(readAudioTaskStatus)

function withStatus(file: HomeListItem, status: AudioTaskStatus): HomeListItem {
  const { list_status, generation_status, ai_title, outputs } = status
  // Gives `undefined` for an output that isn't reported, so the old count stays, while a reported
  // 0 replaces it.
  const count = (name: string) => outputs?.find(({ key }) => key === name)?.total
  // Lays the new status over the old file. The phase is emptied once work has ended, and an empty
  // title from the service doesn't wipe out the present one.
  return {
    ...file,
    taskStatus: list_status,
    taskPhase: isInProgressStatus(list_status) ? (generation_status?.label ?? '') : '',
    title: ai_title || file.title,
    attachmentCount: count('attachments') ?? file.attachmentCount,
    aiMessageCount: count('ai_message_count') ?? file.aiMessageCount,
  }
}
