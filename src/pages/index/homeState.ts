import { reactive, shallowReactive } from 'vue'
import type { CardPlayback } from '@/common/records/fileCardPlayback'
import type { HomeListItem } from '@/common/records/homeListItem'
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

export interface CollectionStatus {
  ready: boolean
  loading: boolean
  /** The page to ask for next. */
  page: number
  total: number
  hasMore: boolean
  error: '' | 'login' | 'forbidden' | 'offline' | 'failed'
}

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

export interface HomeCollectionsState {
  /** Of the service only; the phone's own records stand before them. */
  all: HomeListItem[]
  favorites: HomeListItem[]
  shared: HomeListItem[]
  folders: FolderItem[]
  allReady: boolean
  status: Record<HomeTab, CollectionStatus>
}

export const freshTabs = (): WorkspaceTabState => ({
  activeTab: 'home',
  homeTab: 'all',
  visited: { home: true, ai: false, todos: false, mine: false },
  homeVisited: { all: true, folders: false, favorites: false, shared: false },
  todoFilter: 'all',
})

export const freshStatus = (): CollectionStatus => ({
  ready: false,
  loading: false,
  page: 1,
  total: 0,
  hasMore: true,
  error: '',
})

/** Observed as far as the lists: they are replaced whole, and may hold thousands of entries. */
export const freshCollections = (): HomeCollectionsState =>
  shallowReactive({
    all: [],
    favorites: [],
    shared: [],
    folders: [],
    allReady: false,
    status: reactive({
      all: freshStatus(),
      folders: freshStatus(),
      favorites: freshStatus(),
      shared: freshStatus(),
    }),
  })

export function selectWorkspaceTab(state: WorkspaceTabState, tab: WorkspaceTab) {
  state.visited[tab] = true
  state.activeTab = tab
}

export function selectHomeTab(state: WorkspaceTabState, tab: HomeTab) {
  state.homeVisited[tab] = true
  state.homeTab = tab
}
