import type { HomeTab } from '../homeState'

/** What the user wants of the home page. Records and folders are named by their ids. */
export interface HomeEvents {
  openFile: [id: string]
  fileMenu: [id: string]
  playFile: [id: string]
  seekFile: [target: { id: string; progress: number }]
  fileAction: [id: string]
  openFolder: [id: string]
  folderMenu: [id: string]
  createFolder: []
  login: []
  /** Wants `complete` called when it is over, however it ended. */
  refresh: [request: { tab: HomeTab; complete: () => void }]
  loadMore: [tab: HomeTab]
  record: []
  importFile: []
  desktop: []
}
