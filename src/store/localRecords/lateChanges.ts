import { isUnclear } from '@/common/failureText'
import { changeRecord } from '@/common/records/recordWrites'
import {
  belongsToCurrentWorkspace,
  captureWorkspaceContext,
  isSameWorkspace,
  readWorkspaceScope,
} from '@/common/team/workspaceContext'
import { isInProgressStatus, type RecordingItem } from '@/common/types/recording'
import { readStorage, writeStorage } from '@/platform/storage'

// Somebody may delete or rename a recording of this phone while the service makes a record of it. As
// soon as that record turns up, the same happens to it.

interface LateChange {
  action: 'delete' | 'rename'
  title: string
  /** Of the sound, which no other record has. */
  key: string
  /** The space that the recording was sent to. */
  creation_scope: string
  submittedAt: number
}

const storageKey = 'late_record_changes'

function allChanges(): LateChange[] {
  const changes = readStorage(storageKey)
  return Array.isArray(changes) ? changes : []
}

/** Those that wait for a record in the current space. */
export function lateChanges(): LateChange[] {
  return allChanges().filter(belongsToCurrentWorkspace)
}

/**
 * Remembered through a kill, too. What was never sent makes no record, and whoever has borrowed the phone
 * changes nothing in the account of somebody else.
 */
export function noteLateChange(record: RecordingItem, action: LateChange['action'], title = '') {
  const { status, file_path_oss_key: key, creation_scope = '', submitted_at } = record
  // Refused meanwhile: it will be sent as it is now.
  if (status !== 'create_pending') return forgetLateChanges([key])
  if (!key || !isOwn(creation_scope)) return
  const submittedAt = submitted_at ?? Date.now()
  const others = allChanges().filter((change) => change.key !== key)
  writeStorage(storageKey, [...others, { action, title, key, creation_scope, submittedAt }])
}

function isOwn(scope: string): boolean {
  const owner = readWorkspaceScope(scope)
  const { account, server } = captureWorkspaceContext()
  return account !== '' && owner?.account === account && owner.server === server
}

export function forgetLateChanges(keys: readonly string[]) {
  const left = allChanges().filter(({ key }) => !keys.includes(key))
  if (left.length < allChanges().length) writeStorage(storageKey, left)
}

/** Whether the record of the service has the sound that was uploaded under the key. */
export function hasSound({ file_url }: RecordingItem, key: string): boolean {
  const [address = ''] = (file_url ?? '').split('?')
  return key !== '' && address.endsWith(`/${key}`)
}

/** Each is asked for once in each state of the record: a service may refuse it while it works on that. */
const asked = new Set<string>()

export function applyLateChanges(cloudItems: readonly RecordingItem[]) {
  for (const change of lateChanges()) {
    const item = cloudItems.find((one) => hasSound(one, change.key))
    if (item) void apply(change, item)
  }
}

async function apply({ action, title, key }: LateChange, item: RecordingItem) {
  const { public_id = '', list_status } = item
  const attempt = [key, action, title, list_status].join()
  if (!public_id || asked.has(attempt)) return
  asked.add(attempt)
  const context = captureWorkspaceContext()
  const answer = await changeRecord(public_id, { action, title })
  if (answer ? isUnclear(answer) : !isSameWorkspace(context)) asked.delete(attempt)
  else if (answer?.code === 200 || !isInProgressStatus(list_status)) forgetLateChanges([key])
}
