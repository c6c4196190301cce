import { currentLocale, translate } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { jsonField, jsonString, listOf } from '@/common/json'
import { recordToHomeListItem } from '@/common/records/homeListItem'
import { fetchAudioStatus, fetchSimpleList } from '@/common/records/recordApi'
import { createRecordPages, freshRecordPages, type RecordPages } from '@/common/records/recordPages'
import { isRecordBusy } from '@/common/records/recordStatus'
import { deleteRecords, moveRecords } from '@/common/records/recordWrites'
import { showAppToast } from '@/common/toast'
import { isInProgressStatus } from '@/common/types/recording'
import { readAudioTaskStatus } from '@/common/types/records'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { followRecords } from '@/store/cloudRecords/recordChanges'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { cloudList } from '@/store/userListStore'

interface BatchFilesState extends RecordPages {
  /** The ids of the chosen ones. */
  selected: readonly string[]
  /** Something is being done to them. */
  busy: boolean
}

export const freshBatchFiles = (): BatchFilesState => ({
  ...freshRecordPages(),
  selected: [],
  busy: false,
})

interface Page {
  /** The number of the folder whose files are shown; 0 shows all. */
  folder: () => number
  keyword: () => string
  /** The files of this folder are others now. */
  changed: (folder: number) => void
}

/** Chooses some of the files of the current space, to do the same to all of them. */
export function createBatchFilesController(
  state: BatchFilesState,
  { folder, keyword, changed }: Page,
) {
  const pages = createRecordPages(state, {
    identity: spaceIdentity,
    obstacle() {
      if (!userInfo.isLogin) return 'login'
      return isConnected() ? '' : 'offline'
    },
    async fetch(page, pageSize) {
      const answer = await fetchSimpleList(page, pageSize, folder(), keyword())
      return hasOnlyRecords(answer.data)
        ? answer
        : { ...answer, code: answer.code === 200 ? -1 : answer.code }
    },
    readEntry: (entry) =>
      recordToHomeListItem(entry, selectHomeTexts(currentLocale()), currentLocale()),
  })

  followRecords(pages)

  /** Another list: nothing of the last one is chosen. */
  function restart() {
    state.selected = []
    return pages.restart()
  }

  /** Whether it is done to all that are chosen. If not, the user knows why. */
  async function run(kind: 'delete' | 'add' | 'remove', folderId = folder()): Promise<boolean> {
    const ids = state.selected
    if (state.busy || state.loading || !ids.length) return false
    state.busy = true
    if (kind === 'delete' && (await isAnyProcessing(ids))) {
      state.busy = false
      showAppToast({ title: translate('store.userList.cannotDeleteWhileProcessing') })
      return false
    }
    const answer = await (kind === 'delete'
      ? deleteRecords(ids)
      : moveRecords(String(folderId), kind, ids))
    state.busy = false
    if (answer?.code !== 200) {
      if (answer) showAppToast({ title: answer.message })
      return false
    }
    state.selected = []
    if (folderId) changed(folderId)
    if (kind === 'add') void pages.reload()
    else pages.remove(ids)
    return true
  }

  /** The lists of the phone may be older than the end of the work. */
  async function isAnyProcessing(ids: readonly string[]): Promise<boolean> {
    const listed = [
      ...state.files.filter(isRecordBusy).map(({ id }) => id),
      ...cloudList.value
        .filter(({ list_status }) => isInProgressStatus(list_status))
        .map(({ public_id = '' }) => public_id),
    ]
    const busy = ids.filter((id) => listed.includes(id))
    if (!busy.length) return false
    const { code, data } = await fetchAudioStatus(busy)
    return code !== 200 || readStatuses(data).some((one) => isInProgressStatus(one.list_status))
  }

  /** What is shown belongs to one space. */
  function clear() {
    pages.clear()
    Object.assign(state, freshBatchFiles())
  }

  const { loadMore, refresh, reload, retry } = pages
  return { loadMore, refresh, reload, retry, restart, run, clear }
}

const readStatuses = listOf(readAudioTaskStatus)

/** Whoever chooses all must not get something else along. */
function hasOnlyRecords(data: unknown): boolean {
  const list = jsonField(data, 'list')
  const isRecord = (entry: unknown) => jsonString(entry, 'public_id')?.startsWith('aud_') ?? false
  return Array.isArray(list) && list.every(isRecord)
}
