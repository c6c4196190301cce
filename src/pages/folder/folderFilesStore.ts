import { refusalWords } from '@/common/failureText'
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { listOf, trimmedString } from '@/common/json'
import {
  classifyListEmptiness,
  deleteFolderRequest,
  renameFolderRequest,
} from '@/common/records/folderApi'
import { recordToHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import {
  changeFolder,
  recordApiAction,
  type FileActionRequest,
} from '@/common/records/recordActionApi'
import { fetchAudioStatus } from '@/common/records/recordApi'
import { createRecordPages, type RecordPages } from '@/common/records/recordPages'
import { isRecordBusy } from '@/common/records/recordStatus'
import { fetchWorkspaceList } from '@/common/records/workspaceLists'
import type { ApiResponse } from '@/common/request'
import { isPendingOrProcessing } from '@/common/types/recording'
import { readAudioTaskStatus, type AudioTaskStatus } from '@/common/types/records'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'

export type FolderFilesState = RecordPages

export type FolderFilesStore = ReturnType<typeof createFolderFilesStore>

/** 200 is success. */
export type FolderOpResult = Pick<ApiResponse, 'code' | 'message'>

interface Place {
  /** Changes whenever another user signs in or the space changes. */
  identity: () => string
  folderId: () => string
}

/** The files of one folder, and what can be done to the folder. Pages show what it answers. */
export function createFolderFilesStore(state: FolderFilesState, { identity, folderId }: Place) {
  let keyword = ''
  let sortType = 'added_at_desc'
  const copy = () => selectHomeTexts(currentLocale())

  const pages = createRecordPages(state, {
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
      const public_id = isNamed ? entry.public_id : `unavailable:${place}`
      const file = recordToHomeListItem({ ...entry, public_id }, copy(), currentLocale())
      return (
        file && {
          ...file,
          folderId: file.folderId || folderId(),
          ...(!isNamed && { canManage: false, detailId: '' }),
        }
      )
    },
  })

  function setFilter(text: string, sort = sortType) {
    keyword = text.trim()
    sortType = sort
    return pages.restart()
  }

  /** Shows what an action has done to a file. */
  function applyMutation(id: string, request: FileActionRequest) {
    const { action, title, collect, remove } = request
    const hasLeft = action === 'folder' && (remove || request.folderId !== folderId())
    if (action === 'delete' || hasLeft) pages.remove([id])
    else if (action === 'read') pages.change(id, { unread: false })
    else if (action === 'collect') pages.change(id, { favorite: collect })
    else if (action === 'rename') pages.change(id, { title })
  }

  // What the service is still working on

  let polling: Promise<void> | undefined

  function pollProcessing(): Promise<void> {
    const ids = state.files
      .filter((file) => isRecordBusy(file) && file.id.startsWith('aud_'))
      .map(({ id }) => id)
    const canAsk = !state.loading && !state.error && userInfo.isLogin && isConnected()
    if (!polling && (!canAsk || !ids.length)) return Promise.resolve()
    return (polling ??= poll(ids).finally(() => (polling = undefined)))
  }

  async function poll(ids: string[]) {
    const isHere = watchPlace()
    const { code, data } = await fetchAudioStatus(ids)
    if (!isHere() || code !== 200) return
    const known = readStatuses(data).filter(({ list_status }) => list_status)
    if (!known.length) return
    const statuses = new Map(known.map((status) => [status.audio_public_id, status]))
    state.files = state.files.map((file) => {
      const status = statuses.get(file.id)
      return status ? withStatus(file, status) : file
    })
  }

  // The folder itself

  /** Whether the user is still in the same folder of the same space. */
  function watchPlace() {
    const place = [identity(), folderId()].join()
    return () => userInfo.isLogin && place === [identity(), folderId()].join()
  }

  /** Undefined when the user has gone elsewhere meanwhile. */
  async function attempt(
    operate: (folder: string, isHere: () => boolean) => Promise<FolderOpResult | undefined>,
  ): Promise<FolderOpResult | undefined> {
    const folder = folderId()
    if (!folder || !userInfo.isLogin) return { code: 401, message: copy().loginRequired }
    if (!isConnected()) return { code: -1, message: copy().offline }
    const isHere = watchPlace()
    const result = await operate(folder, isHere)
    return isHere() && result ? { code: result.code, message: refusalWords(result) } : undefined
  }

  const renameFolder = (name: string) => attempt((folder) => renameFolderRequest(folder, name))

  const checkFolderEmpty = () =>
    attempt(async (folder) => {
      const page = { page: 1, pageSize: 1 }
      const answer = await fetchWorkspaceList({
        resource: 'folderFiles',
        folderId: folder,
        ...page,
      })
      if (answer.code !== 200) return answer
      switch (classifyListEmptiness(answer.data)) {
        case 'empty':
          return { code: 200, message: '' }
        case 'nonempty':
          return { code: 409, message: copy().cannotDeleteWithFiles }
        case 'unknown':
          return { code: 422, message: copy().folderEmptyCheckFailed }
      }
    })

  async function deleteFolder() {
    const isHere = watchPlace()
    const check = await checkFolderEmpty()
    if (check?.code !== 200 || !isHere()) return check
    return attempt(deleteFolderRequest)
  }

  /** Takes them out of the folder; the records stay. */
  async function removeFiles(ids: string[]): Promise<FolderOpResult | undefined> {
    if (!ids.length || !ids.every((id) => id.trim())) return missingId
    return attempt((folder) => changeFolder(folder, 'remove', ids))
  }

  /** One after the other; the first that fails ends it. */
  async function deleteFiles(ids: string[]): Promise<FolderOpResult | undefined> {
    if (!ids.length) return missingId
    return attempt(async (_, isHere) => {
      for (const id of ids) {
        if (!isHere()) return undefined
        const answer = await recordApiAction(id, { action: 'delete' })
        if (answer.code !== 200) return answer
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
    renameFolder,
    checkFolderEmpty,
    deleteFolder,
    removeFiles,
    deleteFiles,
  }
}

const missingId: FolderOpResult = { code: -1, message: 'Missing public_id' }

const readStatuses = listOf(readAudioTaskStatus)

function withStatus(file: HomeListItem, status: AudioTaskStatus): HomeListItem {
  const { list_status, generation_status, ai_title, outputs } = status
  const count = (name: string) => outputs?.find(({ key }) => key === name)?.total
  return {
    ...file,
    taskStatus: list_status,
    taskPhase: isPendingOrProcessing(list_status) ? (generation_status?.label ?? '') : '',
    title: ai_title || file.title,
    attachmentCount: count('attachments') ?? file.attachmentCount,
    aiMessageCount: count('ai_message_count') ?? file.aiMessageCount,
  }
}
