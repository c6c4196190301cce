/*
 * Feeds `followTeam` with answers of the service and checks what they change in the session and in
 * what the phone keeps. An answer counts only if its token, or the one that has replaced it, is
 * the session's current one, so the tests send some with 'another token' that must have no effect.
 * The session is shared by all tests here, and each one sets the fields it depends on first.
 */
import { expect, test } from 'vitest'
import { watch } from 'vue'
import { keepDraftText, newInSpace, openDraft, readDraftText } from '@/store/drafts'
import { addLocalRecord, findLocalRecord } from '@/store/localRecords/localList'
import { spaceIdentity } from '@/store/spaceIdentity'
import {
  localListKey,
  loadWorkspaceChoice,
  saveWorkspaceChoice,
  teamSession,
} from '@/store/workspaceSession'
import { readRecordingItem } from '@/common/types/recording'
import { readStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { hostFor } from '../hosts'
import { isOnlyInvited, noteInvitedEntry } from './invitedTeam'
import { followTeam } from './teamIdChange'
import { captureWorkspaceContext, isSameWorkspace, workspaceScopeKey } from './workspaceContext'

test('a team whose ID another phone has changed keeps all that is here for it', () => {
  const server = hostFor('api')
  userInfo.user_id = 'u1'
  Object.assign(teamSession, { teamId: 'old', token: 'space', ownerToken: 'login' })
  const context = captureWorkspaceContext()
  const record = (teamId: string, at = server) => {
    const creation_scope = workspaceScopeKey({ account: 'u1', teamId, server: at })
    return addLocalRecord(readRecordingItem({ name: teamId, creation_scope })).id
  }
  const ours = record('old')
  // Neither may be renamed: one is of another team on this server, the other has the same team ID
  // on another server.
  const others = [record('older'), record('old', 'https://other.test/')]
  saveWorkspaceChoice('u1', server, 'old')
  saveWorkspaceChoice('u2', server, 'older')
  writeStorage(localListKey('u1', 'old'), '[1]')
  noteInvitedEntry('old')
  keepDraftText(newInSpace('question'), 'When?')
  const folder = openDraft(newInSpace('folder'), { name: '' })
  folder.keep({ name: 'Pla' })
  let changes = 0
  // Sync, so that even a change that is undone at once would be counted.
  watch(spaceIdentity, () => changes++, { flush: 'sync' })

  followTeam('another token', {
    team: { public_id: 'elsewhere' },
    current_member: { role: 'guest' },
  })
  followTeam('space', { team: { public_id: 'new' } })
  // An answer that has been on its way since before.
  followTeam('space', { team: { public_id: 'old' } })

  // The late answer names 'old', whose newest ID is already 'new', so it doesn't turn the team
  // back.
  expect(teamSession.teamId).toBe('new')
  // Another ID for the same team is no move to another space; a change here would make its
  // followers load anew.
  expect(changes).toBe(0)
  // Work that captured its context under the old ID still belongs to the current space.
  expect(isSameWorkspace(context)).toBe(true)
  expect(workspaceScopeKey(context)).toBe(workspaceScopeKey(captureWorkspaceContext()))
  const scopeOf = (id: number) => findLocalRecord(id)?.creation_scope
  expect(scopeOf(ours)).toBe(workspaceScopeKey(context))
  // The quotes matter: without them "old" would also be found in "older".
  expect(others.map(scopeOf)).toEqual([
    expect.stringContaining('"older"'),
    expect.stringContaining('"old"'),
  ])
  expect(loadWorkspaceChoice('u1', server)).toBe('new')
  expect(loadWorkspaceChoice('u2', server)).toBe('older')
  expect(readStorage(localListKey('u1', 'new'))).toBe('[1]')
  expect(isOnlyInvited('new')).toBe(true)
  expect(readDraftText(newInSpace('question'))).toBe('When?')
  // This handle was opened under the old ID and must write to the draft that has moved, not bring
  // back one for 'old'.
  folder.keep({ name: 'Plans' })
  expect(openDraft(newInSpace('folder'), { name: '' }).texts).toEqual({ name: 'Plans' })
  folder.drop()
  expect(openDraft(newInSpace('folder'), { name: '' }).isRestored).toBe(false)
  // Leaving the team does count, which shows that the watcher was working when it saw no change
  // above.
  teamSession.teamId = ''
  expect(changes).toBe(1)
})

test('a team that somebody has given another name and picture shows them', () => {
  Object.assign(teamSession, { teamId: 't1', teamName: 'Design', token: 'space', avatar: '' })
  followTeam('another token', { team: { public_id: 't2', name: 'Elsewhere' } })
  // A name or picture that the answer leaves out stays as it was.
  followTeam('space', { team: { public_id: 't1' } })
  expect(teamSession).toMatchObject({ teamName: 'Design', avatar: '' })
  const logo_url = 'https://pictures.test/1.png'
  followTeam('space', { team: { public_id: 't1', name: 'Products', logo_url } })
  expect(teamSession).toMatchObject({ teamName: 'Products', avatar: logo_url })
})

test('who has become an admin while the team was open may do what admins do, and the other way round', () => {
  Object.assign(teamSession, { teamId: 't1', role: 'member', token: 'space', ownerToken: 'login' })
  followTeam('another token', { current_member: { role: 'owner' } })
  expect(teamSession.role).toBe('member')
  followTeam('space', { team: { public_id: 't1' }, current_member: { role: 'admin' } })
  expect(teamSession.role).toBe('admin')
  // Without a `current_member` the role is taken from the team itself.
  followTeam('space', { team: { public_id: 't1', current_user_role: 'guest' } })
  expect(teamSession.role).toBe('guest')
})
