/*
 * Turns taps on a record's card into actions: opening it, its menu, its status action, playback
 * and seeking. An id is looked up in the list of the tab that is shown, and a record that is not
 * there is ignored. What then happens to the record comes back through `applyFileChange`, which
 * updates the lists or loads them anew.
 */
import { noteOpenedRecord } from '@/common/records/openedRecord'
import type { Ref } from 'vue'
import type { HomeListItem } from '@/common/records/homeListItem'
import { changesOf, type FileActionRequest } from '@/common/records/recordActionApi'
import { openRecordingPage } from '@/common/records/recordingEntry'
import type RecordFileActions from '@/components/record-file-actions/record-file-actions.vue'
import { pageUrl } from '@/platform/pages/address'
import { isRecordingInactive, recordId } from '@/store/recording/recordingState'
import { isWorkspaceUsable } from '@/store/workspaceSession'
import type { WorkspaceTabState } from '../homeState'
import type { useHomeFeed } from '../useHomeFeed'

interface Home {
  tabs: WorkspaceTabState
  feed: ReturnType<typeof useHomeFeed>
  ensureWorkspaceUsable: () => boolean
  openOnce: (url: string) => Promise<void>
}

type FileActions = Readonly<Ref<InstanceType<typeof RecordFileActions> | null>>

/** What a tap on the card of a record does. */
export function createFileHandlers(home: Home, fileActions: FileActions) {
  const { tabs, feed, ensureWorkspaceUsable, openOnce } = home

  function listedFile(id: string): HomeListItem | undefined {
    // This tab has no list of records to search, so here the handlers that look up an id do
    // nothing.
    if (tabs.homeTab === 'folders') return undefined
    return feed.collections.value[tabs.homeTab].find((item) => item.id === id)
  }

  /** As its card shows it. The phone's own records need no space. */
  function usableFile(id: string) {
    const item = listedFile(id)
    // The kind is asked first because `ensureWorkspaceUsable` may show a toast, which a local
    // record must not cause.
    return item && (item.kind === 'local' || ensureWorkspaceUsable())
      ? feed.present(item)
      : undefined
  }

  function openFileMenu(id: string) {
    const item = usableFile(id)
    if (item) void fileActions.value?.open(item)
  }

  /** Also before it is known whether the space is still there: the record's page waits for that. */
  function openHomeFile(id: string) {
    const item = listedFile(id)
    if (!item) return
    if (item.kind === 'local') {
      // Only the record that is being recorded right now leads to the recording page; another
      // local one runs the status action of its card, if it has one.
      const isLive = item.localId === recordId.value && !isRecordingInactive()
      if (isLive) openRecordingPage()
      else runStatusAction(id)
      return
    }
    if (!item.detailId) return
    const isUnread = item.unread && item.kind === 'online'
    const isEarly = !isWorkspaceUsable()
    if (isUnread && !isEarly) void fileActions.value?.run(item, 'read')
    const type = item.detailType === 'share' ? 'share' : undefined
    // The unread mark goes one of two ways. With a usable space, `read` runs here and the address
    // carries no `is_read`; before that, nothing runs and the page gets `is_read` as '0'.
    const is_read = isUnread && isEarly ? '0' : undefined
    noteOpenedRecord(item)
    void openOnce(pageUrl('/pages/detail/index', { record_id: item.detailId, type, is_read }))
  }

  function runStatusAction(id: string) {
    const item = usableFile(id)
    if (item?.statusAction) void fileActions.value?.run(item, item.statusAction)
  }

  function playFile(id: string) {
    const item = usableFile(id)
    if (item) feed.playback.toggle(item)
  }

  function seekFile(target: { id: string; progress: number }) {
    const item = listedFile(target.id)
    // Asks for the state alone, unlike `playFile`: seeking in a space that can't be used yet does
    // nothing and tells nothing.
    if (item && (item.kind === 'local' || isWorkspaceUsable())) feed.playback.seek(item, target)
  }

  /** The phone's own records tell of their changes themselves. */
  function applyFileChange(item: HomeListItem, request: FileActionRequest) {
    const { action } = request
    // Stands before the return for local records, as playback has to let go of a deleted one of
    // either kind.
    if (action === 'delete') feed.playback.handOver(item)
    if (item.kind === 'local') return
    feed.loader.applyFileChange(item.id, request)
    // The row shows it already; the other lists load when they are shown.
    if (changesOf(request)) return
    void feed.loadAllFiles(true)
    void feed.loader.load(tabs.homeTab, true)
  }

  return { openHomeFile, openFileMenu, runStatusAction, playFile, seekFile, applyFileChange }
}
