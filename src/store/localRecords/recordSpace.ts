import { isOnlyInvited } from '@/common/team/invitedTeam'
import {
  belongsToCurrentWorkspace,
  captureWorkspaceContext,
  readWorkspaceScope,
  workspaceScopeKey,
  type WorkspaceContext,
} from '@/common/team/workspaceContext'
import type { RecordingItem } from '@/common/types/recording'
import { resolveRecordAudio } from './localAudio'
import { findLocalRecord, patchRecord } from './localList'

/**
 * Whether a record goes into the current space by itself. What people record follows them through
 * their spaces, also from before they signed in. Nobody else's does: phones are lent and sold.
 */
export function followsUser(record: RecordingItem, { account, server, teamId }: WorkspaceContext) {
  if (belongsToCurrentWorkspace(record)) return true
  if (isOnlyInvited(teamId)) return false
  if (!record.creation_scope) return true
  const owner = readWorkspaceScope(record.creation_scope)
  if (!owner) return false
  return !owner.account || (owner.account === account && owner.server === server)
}

/** Whether another account than the one that is signed in has recorded or imported it. */
export function isForeignRecord(id = 0): boolean {
  const owner = readWorkspaceScope(findLocalRecord(id)?.creation_scope ?? '')
  const { account, server } = captureWorkspaceContext()
  if (!owner?.account || !account) return false
  return owner.account !== account || owner.server !== server
}

/**
 * From now on the record belongs to this space. What another space has of it stays there, so it goes
 * only with its sound; false without.
 */
export function moveRecord(record: RecordingItem, context: WorkspaceContext): boolean {
  const { id, source } = record
  const creation_scope = workspaceScopeKey(context)
  if (record.creation_scope === creation_scope) return true
  if (!record.creation_scope) {
    patchRecord(id, { creation_scope })
    return true
  }
  if (!resolveRecordAudio(record)) return false
  patchRecord(id, {
    creation_scope,
    ...withoutKeys(record),
    recording_session_id: '',
    folder_public_id: '',
    ...(source === 'network' && { source: 'upload', network_task_id: 0 }),
  })
  return true
}

/** For a service that has none of its files. */
export function withoutKeys({ attach }: RecordingItem) {
  return {
    file_path_oss_key: '',
    transcription_file_path_oss_key: '',
    attach: attach.map((picture) => ({ ...picture, oss_key: '' })),
  }
}
