/*
 * Turns the state of a collection into the flat rows that the list view draws. Record rows are
 * made beforehand by `rowsOfFiles` and handed to `collectionRows`, which adds what belongs around
 * them: an introduction, a note for an empty team, or an example for someone signed out. Keys
 * begin with the kind of row, so a folder and a record with the same id don't collide.
 */
import type { HomeTexts } from '@/common/i18n/homeTexts'
import type { HomeListItem } from '@/common/records/homeListItem'
import type { ViewListRow } from '@/components/uni-view-list/uni-view-list.vue'
import type { CollectionStatus, FolderItem, HomeTab } from '../../homeState'

type RowData =
  | { kind: 'intro' | 'team-empty' }
  | { kind: 'folder'; folder: FolderItem; isFirst: boolean }
  | {
      kind: 'file'
      file: HomeListItem
      /** The header above it; "" for none. */
      group: string
    }

export type CollectionRow = ViewListRow & { data: RowData }

export interface Collection {
  tab: HomeTab
  status: CollectionStatus
  isLoggedIn: boolean
  spaceType: 'personal' | 'team'
  hasTodayFiles: boolean
  folders: readonly FolderItem[]
}

/** Each kind of row has a layout of its own. */
const layouts = { file: 0, intro: 1, folder: 2, 'team-empty': 3 }

const row = (key: string, data: RowData): CollectionRow => ({
  key,
  type: layouts[data.kind],
  paddingTop: data.kind === 'intro' ? 12 : 8,
  data,
})

/** `files` are the rows of the collection's records: there may be thousands, and they change less often. */
export function collectionRows(
  collection: Collection,
  files: CollectionRow[],
  copy: HomeTexts,
): CollectionRow[] {
  const { tab, status, isLoggedIn, spaceType, folders } = collection
  // Folder rows depend on neither `files` nor `status`; without folders there are no rows.
  if (tab === 'folders') {
    return folders.map((folder, index) =>
      row(`folder:${folder.id}`, { kind: 'folder', folder, isFirst: index === 0 }),
    )
  }
  // This is the caller's own array, not a copy, so the result must not be changed in place.
  if (tab !== 'all') return files

  // Copied because rows are added below, while the caller may use `files` again.
  const rows = files.length || isLoggedIn ? [...files] : rowsOfFiles([officialGuide(copy)])
  // Before a load has gone well, nobody can say that today is empty, so the rows stay as they are.
  if (!status.ready || status.error) return rows
  if (!isLoggedIn) rows.unshift(row('intro:welcome', { kind: 'intro' }))
  else if (!collection.hasTodayFiles) rows.unshift(row('intro:today-empty', { kind: 'intro' }))
  // Asks `files`, not `rows`, which may hold an introduction by now.
  if (spaceType === 'team' && !status.loading && !files.length) {
    rows.push(row('team:all-empty', { kind: 'team-empty' }))
  }
  return rows
}

/** Only the first record of a group has its header. */
export function rowsOfFiles(files: readonly HomeListItem[]): CollectionRow[] {
  return files.map((file, index) => {
    // Looks only at the record before, so groups must come in one piece: A, A, B, A gives the
    // headers A, "", B, A.
    const group = file.group === files[index - 1]?.group ? '' : file.group
    return row(`file:${file.id}`, { kind: 'file', file, group })
  })
}

/** Stands where a signed-out user would see nothing. It can't be opened. */
function officialGuide(copy: HomeTexts): HomeListItem {
  return {
    id: 'official-guide',
    kind: 'example',
    taskStatus: '',
    taskPhase: '',
    title: copy.exampleTitle,
    metadata: copy.exampleMetadata,
    group: copy.recent,
    createdAt: 0,
    keyPoints: [],
    attachmentCount: 0,
    attachmentImages: [],
    attachmentPreviewImages: [],
    aiMessageCount: 0,
    folderId: '',
    folderName: '',
    favorite: false,
    unread: false,
    audioUrl: '',
    durationSeconds: 0,
    canPlay: false,
    canManage: false,
    detailId: '',
    detailType: 'record',
    playing: false,
    progress: 0,
    elapsed: '',
    duration: '',
  }
}
