import { reactive, shallowReactive } from 'vue'
import type { CardPlayback } from '@/common/records/fileCardPlayback'
import type { HomeListItem } from '@/common/records/homeListItem'
import { freshRecordPages, type RecordPages } from '@/common/records/recordPages'
import type { RecordStatus } from '@/common/records/recordStatus'

export type WorkspaceTab = 'home' | 'ai' | 'todos' | 'mine'
export type HomeTab = 'all' | 'folders' | 'favorites' | 'shared'
export type TodoFilter = 'all' | 'pending' | 'done'

/** Which panes are in front, and which have been made: a pane lives on from its first visit. */
export interface WorkspaceTabState {
  activeTab: WorkspaceTab
  homeTab: HomeTab
  visited: Record<WorkspaceTab, boolean>
  homeVisited: Record<HomeTab, boolean>
  todoFilter: TodoFilter
}

/** The space that the page shows. Another key is another account or space, whose data it doesn't share. */
export interface WorkspaceIdentity {
  key: string
  type: 'personal' | 'team'
  name: string
  avatar: string
}

/** How far a collection is loaded. */
export type CollectionStatus = Omit<RecordPages, 'files'>

/** A record with all that its card says about it. */
export type PresentedFile = HomeListItem & RecordStatus & CardPlayback

export interface FolderItem {
  id: string
  title: string
  metadata: string
  fileCount?: number
  createdAt: string
  canManage: boolean
}

/** The lists that come by the page; all records of the space have a store of their own. */
export type Collection = Exclude<HomeTab, 'all'>

export interface HomeCollectionsState {
  /** Of the service only; the phone's own records stand before them. */
  all: HomeListItem[]
  readonly favorites: readonly HomeListItem[]
  readonly shared: readonly HomeListItem[]
  readonly folders: readonly FolderItem[]
  allReady: boolean
  status: Record<HomeTab, CollectionStatus> & {
    favorites: RecordPages
    shared: RecordPages
    folders: RecordPages<FolderItem>
  }
}

export const freshTabs = (): WorkspaceTabState => ({
  activeTab: 'home',
  homeTab: 'all',
  visited: { home: true, ai: false, todos: false, mine: false },
  homeVisited: { all: true, folders: false, favorites: false, shared: false },
  todoFilter: 'all',
})

export function freshStatus(): CollectionStatus {
  const { files: _, ...status } = freshRecordPages()
  return status
}

/** Observed as far as the lists: they are replaced whole, and may hold thousands of entries. */
export function freshCollections(): HomeCollectionsState {
  const status = {
    all: reactive(freshStatus()),
    folders: shallowReactive(freshRecordPages<FolderItem>()),
    favorites: shallowReactive(freshRecordPages()),
    shared: shallowReactive(freshRecordPages()),
  }
  return shallowReactive({
    all: [],
    get favorites() {
      return status.favorites.files
    },
    get shared() {
      return status.shared.files
    },
    get folders() {
      return status.folders.files
    },
    allReady: false,
    status,
  })
}

export function selectWorkspaceTab(state: WorkspaceTabState, tab: WorkspaceTab) {
  state.visited[tab] = true
  state.activeTab = tab
}

export function selectHomeTab(state: WorkspaceTabState, tab: HomeTab) {
  state.homeVisited[tab] = true
  state.homeTab = tab
}
