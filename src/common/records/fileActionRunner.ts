import { uploadLocalRecordById } from '@/store/listStore'
import { refusalWords } from '../failureText'
import type { MessageKey } from '../i18n/messages'
import { checkTeamAccess, explainTeamDenial, reportTeamAccessError } from '../team/teamAccess'
import type { TeamOperation } from '../team/teamAccessTexts'
import {
  assertWorkspaceContext,
  captureWorkspaceContext,
  WorkspaceAccessError,
} from '../team/workspaceContext'
import { loadFolderChoices } from './folderChoices'
import type { HomeListItem } from './homeListItem'
import { recordApiAction, recycleTeamRecord, type FileActionRequest } from './recordActionApi'
import { isRecordBusy } from './recordStatus'

export interface FileActionHost<Item> {
  /** Changes whenever another user signs in or the space changes. */
  identity: () => unknown
  /** Whether a team space is current. */
  team: () => boolean
  loggedIn: () => boolean
  online: () => boolean
  text: (key: MessageKey) => string
  notify: (message: string) => void
  /** Begins the sign-in. */
  login: () => void
  /** The action has succeeded. */
  changed: (item: Item, request: FileActionRequest) => void
}

type FileActionItem = Pick<
  HomeListItem,
  'id' | 'kind' | 'localId' | 'needsDownload' | 'taskStatus' | 'taskPhase' | 'transferProgress'
>

/**
 * Runs what the user does to one entry of a list: decides whether it may run, asks the service or the
 * phone, and tells the user when it failed. Of each entry, one action runs at a time.
 */
export function createFileActionRunner<Item extends FileActionItem>(host: FileActionHost<Item>) {
  let generation = 0
  const running = new Set<string>()

  /** Tells whether the user is still where they were when it was called. */
  function watchIdentity() {
    const started = generation
    const identity = host.identity()
    return () => generation === started && host.identity() === identity
  }

  const notifyOffline = () => host.notify(host.text('menu.checkNetworkText'))

  function mayRun(item: Item, { action }: FileActionRequest): boolean {
    const isLocal = item.kind === 'local'
    const isOwn = isLocal && (action === 'rename' || action === 'delete')
    const isDownload = isLocal && action === 'retry' && item.needsDownload
    if (running.has(item.id) || item.kind === 'shared' || item.kind === 'example') return false
    if (action === 'read') return host.loggedIn() && host.online()
    if (!host.loggedIn() && !isOwn && !isDownload) {
      host.login()
      return false
    }
    if (!host.online() && !isOwn) {
      notifyOffline()
      return false
    }
    if (isBlocked(item, action)) {
      host.notify(host.text('store.userList.cannotDeleteWhileProcessing'))
      return false
    }
    return true
  }

  /** True when it has succeeded and the host knows. */
  async function run(item: Item, request: FileActionRequest): Promise<boolean> {
    if (!mayRun(item, request)) return false
    const isCurrent = watchIdentity()
    const isQuiet = request.action === 'read'
    const isInTeam = host.team() && !isQuiet
    running.add(item.id)
    try {
      const isDone =
        item.kind === 'local'
          ? await changeLocalRecord(item, request)
          : await changeCloudRecord(item, request, isInTeam, isCurrent)
      if (!isDone || !isCurrent()) return false
      host.changed(item, request)
      return true
    } catch (failure) {
      if (!isCurrent() || isQuiet) return false
      if (isInTeam) reportTeamAccessError(failure)
      else notifyOffline()
      return false
    } finally {
      if (isCurrent()) running.delete(item.id)
    }
  }

  async function changeCloudRecord(
    item: Item,
    request: FileActionRequest,
    isInTeam: boolean,
    isCurrent: () => boolean,
  ): Promise<boolean> {
    if (request.action === 'sync' || request.action === 'retry') return false
    const context = captureWorkspaceContext()
    const operation = teamOperationFor(request)
    if (isInTeam) {
      if (!context.teamId) throw new WorkspaceAccessError('stale')
      await checkTeamAccess(context, operation)
      if (!isCurrent()) return false
      assertWorkspaceContext(context)
    }
    const { code, message } =
      isInTeam && request.action === 'delete'
        ? await recycleTeamRecord(item.id, context.token)
        : await recordApiAction(item.id, request)
    if (!isCurrent()) return false
    if (isInTeam) assertWorkspaceContext(context)
    if (code === 200) return true
    if (isInTeam && code === 403) await explainTeamDenial(operation)
    else if (request.action !== 'read')
      host.notify(refusalWords({ code, message }) || host.text('menu.checkNetworkText'))
    return false
  }

  /** A page of the user's folders, from 1. Rejects when it can't be had. */
  async function folders(page: number) {
    if (!host.loggedIn() || !host.online()) throw new Error(host.text('menu.checkNetworkText'))
    const isCurrent = watchIdentity()
    const choices = await loadFolderChoices(page)
    if (!isCurrent()) throw new Error('Expired')
    return choices
  }

  /** Whatever still runs changes nothing any more. */
  function invalidate() {
    generation++
    running.clear()
  }

  return { run, folders, invalidate }
}

function isBlocked(item: FileActionItem, action: FileActionRequest['action']): boolean {
  if (item.kind === 'local' && action === 'delete') {
    return item.taskStatus === 'recording' || item.taskStatus === 'paused'
  }
  return ['delete', 'sync', 'retry', 'rename'].includes(action) && isRecordBusy(item)
}

async function changeLocalRecord(item: FileActionItem, { action, title }: FileActionRequest) {
  const isKnown =
    action === 'rename' || action === 'delete' || action === 'sync' || action === 'retry'
  if (!isKnown || !item.localId) return false
  const name = action === 'rename' ? (title ?? '') : ''
  await uploadLocalRecordById(item.localId, action, name, item.needsDownload)
  return true
}

function teamOperationFor({ action, collect, remove }: FileActionRequest): TeamOperation {
  switch (action) {
    case 'collect':
      return collect ? 'collect' : 'uncollect'
    case 'folder':
      return remove ? 'removeFromFolder' : 'moveToFolder'
    case 'delete':
      return 'moveToRecycle'
    case 'create-folder':
      return 'createFolder'
    default:
      return 'rename'
  }
}
