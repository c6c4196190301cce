import type { LoadError } from '@/common/contentLoad'
import { latestRun } from '@/common/latestRun'
import { readPages } from '@/common/readPages'
import { createFolder as sendNewFolder } from '@/common/records/folderWrites'
import { loadActiveMembers } from '@/common/team/activeMembers'
import { SpaceError } from '@/common/team/spaceError'
import { fetchCurrentTeam, fetchTeamFolders, fetchTeamTrash } from '@/common/team/teamApi'
import { createTeamLoad, teamErrorKind } from '@/common/team/teamLoad'
import { teamRequests, type AskTeam } from '@/common/team/teamRequests'
import { spaceIdentity } from '@/store/spaceIdentity'
import {
  loadWholeBin,
  runInBin,
  type TrashAction,
  type TrashError,
  type TrashResult,
} from './binRun'
import {
  readTrashAccess,
  readTrashFolders,
  readTrashPage,
  type TeamTrashAccess,
  type TeamTrashItem,
  type TeamTrashOption,
  type TrashFolder,
} from './trashModel'

export interface TeamTrashState {
  items: readonly TeamTrashItem[]
  /** The ids of those that the user has chosen. */
  selected: readonly string[]
  keyword: string
  /** The id of the member whose files are shown; "" shows all. */
  manager: string
  members: readonly TeamTrashOption[]
  memberError: boolean
  /** Where files can be restored to. */
  folders: readonly TrashFolder[]
  folderError: boolean
  folderLoading: boolean
  /** Null until it is known what the user may do. */
  access: TeamTrashAccess | null
  /** The last one that is loaded. */
  page: number
  more: boolean
  total: number
  /** Some files are being deleted for good. */
  pending: boolean
  loading: boolean
  ready: boolean
  /** What was confirmed is being done. */
  busy: boolean
  preparing: boolean
  /** Why the last load failed. */
  error: LoadError
  /** Why the last action failed. */
  actionError: TrashError
  /** What the service says of that. */
  actionWords: string
  /** What the user is asked about. */
  confirmation: { action: TrashAction; ids: readonly string[] } | null
}

export const freshTeamTrash = (): TeamTrashState => ({
  items: [],
  selected: [],
  keyword: '',
  manager: '',
  members: [],
  memberError: false,
  folders: [],
  folderError: false,
  folderLoading: false,
  access: null,
  page: 0,
  more: false,
  total: 0,
  pending: false,
  loading: false,
  ready: false,
  busy: false,
  preparing: false,
  error: '',
  actionError: '',
  actionWords: '',
  confirmation: null,
})

interface Page {
  /** The team that the page was opened for is the current one. */
  allowed: () => boolean
  online: () => boolean
  /** Files have come back or gone for good. */
  changed: () => void
}

/** The recycle bin of the current team. */
export function createTeamTrashController(state: TeamTrashState, page: Page) {
  const { allowed, online, changed } = page
  const lives = latestRun(spaceIdentity)
  const folderLoads = latestRun(spaceIdentity)
  let isAlive = lives.start()
  const list = createTeamLoad(state, {
    contents: ['record', 'bin'],
    allowed,
    online,
    read,
    failed,
  })

  /** The list anew, or its next page. Never rejects: the state tells how it went. */
  async function load(next = false) {
    const isFree = !state.busy && !state.preparing
    if (state.loading || (isFree && (!next || state.more))) await list.load(next)
  }

  /** Anew, it has as many pages as before: nobody loses their place. */
  async function read(ask: AskTeam, next: boolean): Promise<Partial<TeamTrashState>> {
    const access = readTrashAccess(await ask(fetchCurrentTeam))
    const { keyword, manager, selected, total } = state
    const reach = { wanted: state.page + Number(next), known: next ? state.page : 0, total }
    const found = await readPages(
      async (at) =>
        readTrashPage(await ask((token) => fetchTeamTrash(token, at, keyword, manager)), at),
      reach,
    )
    const items = new Map((found.isAnew ? [] : state.items).map((item) => [item.id, item]))
    for (const item of found.pages.flatMap((one) => one.items)) {
      if (!items.has(item.id)) items.set(item.id, item)
    }
    return {
      access,
      items: [...items.values()],
      selected: selected.filter((id) => items.has(id)),
      page: found.nextPage - 1,
      more: found.more,
      total: found.total ?? items.size,
      pending:
        (!found.isAnew && state.pending) || found.pages.some(({ purging }) => purging.length > 0),
      ready: true,
    }
  }

  function failed(error: LoadError) {
    if (error === 'login' || error === 'forbidden') {
      Object.assign(state, { items: [], selected: [], access: null })
    }
  }

  async function filter(keyword: string, manager: string) {
    if (state.busy || state.preparing) return
    list.cancel()
    Object.assign(state, { keyword: keyword.trim(), manager, items: [], selected: [] })
    Object.assign(state, { page: 0, ready: false, more: false })
    await load()
  }

  async function members() {
    const isHere = isAlive
    state.memberError = false
    try {
      const active = await loadActiveMembers(teamRequests({ allowed, online, isWanted: isHere }))
      state.members = active.map(({ publicId, name }) => ({ id: publicId, name }))
    } catch {
      if (isHere()) state.memberError = true
    }
  }

  async function folders() {
    const isRestoring = state.confirmation?.action === 'restore'
    if (state.folderLoading || state.busy || !isRestoring) return
    const isCurrent = folderLoads.start()
    Object.assign(state, { folderLoading: true, folderError: false })
    try {
      const found = await loadFolders(teamRequests({ allowed, online, isWanted: isCurrent }))
      state.folders = found
    } catch {
      if (isCurrent()) state.folderError = true
    }
    if (isCurrent()) state.folderLoading = false
  }

  /** Whether there is something to confirm now. Waits for the list that is on its way. */
  async function prepare(action: TrashAction, ids: readonly string[] = []): Promise<boolean> {
    if (state.busy || state.preparing) return false
    const isHere = isAlive
    Object.assign(state, { preparing: true, actionError: '', actionWords: '' })
    try {
      await list.settled()
      const chosen = action === 'clear' ? await allIds(isHere) : [...new Set(ids)]
      if (!isHere()) return false
      if (action !== 'restore' && !state.access?.canPurge) throw new SpaceError('forbidden')
      const isPossible = action === 'clear' || chosen.every((id) => isListed(id, action))
      if (!chosen.length || !isPossible) throw new SpaceError('failed')
      const confirmation = { action, ids: chosen }
      Object.assign(state, { confirmation, folders: [], folderError: false })
      if (action === 'restore') void folders()
      return true
    } catch (failure) {
      if (isHere()) state.actionError = teamErrorKind(failure)
      return false
    } finally {
      if (isHere()) state.preparing = false
    }
  }

  const isListed = (id: string, action: TrashAction) =>
    state.items.some((item) => item.id === id && (action === 'purge' || !item.failed))

  async function allIds(isWanted: () => boolean) {
    const { items } = await loadWholeBin(teamRequests({ allowed, online, isWanted }))
    return [...new Set(items.map(({ id }) => id))]
  }

  /** The user has decided against it, or it is done. */
  function close() {
    if (state.busy) return
    folderLoads.cancel()
    Object.assign(state, { confirmation: null, actionError: '', actionWords: '' })
    Object.assign(state, { folders: [], folderError: false, folderLoading: false })
  }

  /**
   * Does what the user was asked about, also when they leave the page. Restored files go to a folder; 0
   * stands for none. Null: nothing is done, and the user knows why.
   */
  async function confirm(folderId: string | number = 0): Promise<TrashResult | null> {
    const { confirmation, folderLoading, folderError } = state
    if (state.busy || !confirmation || folderLoading || folderError) return null
    const isHere = isAlive
    Object.assign(state, { busy: true, actionError: '', actionWords: '' })
    const done = (gone: string) => isHere() && forget(gone)
    const result = await runInBin({ ...confirmation, folderId, online, done })
    if (result?.succeeded) changed()
    if (!isHere()) return result
    state.busy = false
    if (!result) return null
    Object.assign(state, { confirmation: null, actionError: result.error })
    void load()
    return result
  }

  function forget(gone: string) {
    state.items = state.items.filter(({ id }) => id !== gone)
    state.selected = state.selected.filter((id) => id !== gone)
  }

  /** Whether there is a new folder to restore files to. */
  async function createFolder(name: string): Promise<boolean> {
    const title = name.trim()
    const isPossible = title && state.confirmation?.action === 'restore'
    if (state.busy || state.folderLoading || !isPossible) return false
    const isHere = isAlive
    Object.assign(state, { busy: true, actionError: '', actionWords: '' })
    const known = state.folders.map(({ id }) => id)
    const answer = await sendNewFolder(title, known)
    if (!isHere()) return false
    state.busy = false
    if (answer?.code === 200) void folders()
    else if (answer) Object.assign(state, { actionError: 'failed', actionWords: answer.message })
    return answer?.code === 200
  }

  /** The page has closed, or shows another space. What is confirmed is done all the same. */
  function reset() {
    list.cancel()
    folderLoads.cancel()
    isAlive = lives.start()
    Object.assign(state, freshTeamTrash())
  }

  return { load, filter, members, folders, prepare, close, confirm, createFolder, reset }
}

async function loadFolders(ask: AskTeam): Promise<TrashFolder[]> {
  const { pages } = await readPages(async (page) =>
    readTrashFolders(await ask((token) => fetchTeamFolders(token, page)), page),
  )
  const found = new Map<TrashFolder['id'], TrashFolder>()
  for (const folder of pages.flatMap(({ folders }) => folders)) {
    if (!found.has(folder.id)) found.set(folder.id, folder)
  }
  return [...found.values()]
}
