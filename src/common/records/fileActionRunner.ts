import { isForeignRecord, successorOf, uploadLocalRecordById } from '@/store/listStore'
import type { MessageKey } from '../i18n/messages'
import { reportTeamAccessError } from '../team/teamAccess'
import { confirmForeignRecord } from './confirmForeignRecord'
import { loadFolderChoices } from './folderChoices'
import { createFolder } from './folderWrites'
import type { HomeListItem } from './homeListItem'
import { markAudioRead, type FileActionRequest } from './recordActionApi'
import { isRecordBusy } from './recordStatus'
import { changeRecord } from './recordWrites'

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
 * Runs what the user does to the entries of a list: decides whether it may run, asks the service or the
 * phone, and tells the user when it failed, wherever they are by then.
 */
export function createFileActionRunner<Item extends FileActionItem>(host: FileActionHost<Item>) {
  let generation = 0
  /** A second tap on the same is none. */
  const running = new Set<string>()
  /** The folders that were seen: a new one is none of them. */
  const knownFolders = new Set<string>()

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
    if (item.kind === 'shared' || item.kind === 'example') return false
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

  /** True when it has succeeded and the host knows. `saved` runs wherever the user is by then. */
  async function run(item: Item, request: FileActionRequest, saved = () => {}): Promise<boolean> {
    const tap = JSON.stringify([item.id, request])
    if (running.has(tap) || !mayRun(item, request)) return false
    const isCurrent = watchIdentity()
    running.add(tap)
    if (isSurprising(item, request) && !((await isMeant(request)) && isCurrent())) {
      running.delete(tap)
      return false
    }
    // The service may have it by now.
    const successor = item.kind === 'local' ? successorOf(item.localId) : item.id
    const isCopyGone = item.kind === 'local' && successor && request.onlyCopy
    const isDone =
      Boolean(isCopyGone) ||
      (await (successor ? changeCloudRecord(successor, request) : changeLocalRecord(item, request)))
    if (isDone) saved()
    if (!isCurrent()) return false
    running.delete(tap)
    if (isDone) host.changed(item, request)
    return isDone
  }

  async function changeLocalRecord({ localId, needsDownload }: Item, request: FileActionRequest) {
    const { action, title = '' } = request
    const isKnown =
      action === 'rename' || action === 'delete' || action === 'sync' || action === 'retry'
    if (!isKnown || !localId) return false
    try {
      await uploadLocalRecordById(localId, action, action === 'rename' ? title : '', needsDownload)
      return true
    } catch (failure) {
      if (host.team()) reportTeamAccessError(failure)
      else notifyOffline()
      return false
    }
  }

  async function changeCloudRecord(id: string, request: FileActionRequest): Promise<boolean> {
    const { action, title = '' } = request
    if (action === 'sync' || action === 'retry') return false
    if (action === 'read') return (await markAudioRead(id)).code === 200
    const answer = await (action === 'create-folder'
      ? createFolder(title, [...knownFolders])
      : changeRecord(id, request))
    if (answer && answer.code !== 200) host.notify(answer.message)
    return answer?.code === 200
  }

  /** A page of the user's folders, from 1. Rejects when it can't be had. */
  async function folders(page: number) {
    if (!host.loggedIn() || !host.online()) throw new Error(host.text('menu.checkNetworkText'))
    const isCurrent = watchIdentity()
    const choices = await loadFolderChoices(page)
    if (!isCurrent()) throw new Error('Expired')
    for (const { id } of choices.folders) knownFolders.add(id)
    return choices
  }

  /** Whatever still runs changes nothing any more. */
  function invalidate() {
    generation++
    running.clear()
    knownFolders.clear()
  }

  return { run, folders, invalidate }
}

/** Whether it would delete or take what somebody else has recorded. */
function isSurprising({ kind, localId }: FileActionItem, { action }: FileActionRequest) {
  const isWeighty = action === 'delete' || action === 'sync' || action === 'retry'
  return kind === 'local' && isWeighty && isForeignRecord(localId)
}

const isMeant = ({ action }: FileActionRequest) =>
  confirmForeignRecord(action === 'delete' ? 'delete' : 'submit')

function isBlocked(item: FileActionItem, action: FileActionRequest['action']): boolean {
  if (item.kind === 'local' && action === 'delete') {
    return item.taskStatus === 'recording' || item.taskStatus === 'paused'
  }
  return ['delete', 'sync', 'retry', 'rename'].includes(action) && isRecordBusy(item)
}
