/*
 * Checks which stored records belong to the space that is open, and when work begun in one space
 * may go on. The tests change the shared session and boot state directly, then ask the functions,
 * which read that state afresh on every call. A ready personal space of account u1 is set up
 * before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { resetTeamSession, teamSession, workspaceBoot } from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import {
  belongsToCurrentWorkspace,
  captureWorkspaceContext,
  claimRecordWorkspace,
  isWorkspaceContextCurrent,
  workspaceScopeKey,
} from './workspaceContext'

const server = hostFor('api')

beforeEach(() => {
  writeStorage('token', 'login')
  userInfo.user_id = 'u1'
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  resetTeamSession()
})

/**
 * The owner token equals the stored login token, which is what makes the team's token count for
 * this login.
 */
const enterTeam = () =>
  Object.assign(teamSession, { teamId: 't1', token: 'space', ownerToken: 'login' })

test('each record belongs to one space, in the form that phones have stored', () => {
  // Each row holds the stored scope, whether it belongs in the personal space, and whether it
  // belongs in team t1.
  const scopes = {
    'older than teams': [undefined, true, false],
    'recorded while signed out': [scopeOf('', '', server), true, false],
    'of this account': [scopeOf('u1', '', server), true, false],
    'of another account': [scopeOf('u2', '', server), false, false],
    'of the team': [scopeOf('u1', 't1', server), false, true],
    "of the team's other member": [scopeOf('u2', 't1', server), false, false],
    'of another backend': [scopeOf('u1', '', 'https://else.where/'), false, false],
    'half a scope': ['{"account":"u1","teamId":""}', false, false],
    'no scope': ['{', false, false],
  }
  const belongs = () =>
    Object.values(scopes).map(([creation_scope]) =>
      belongsToCurrentWorkspace({ creation_scope: creation_scope as string | undefined }),
    )
  expect(belongs()).toEqual(Object.values(scopes).map(([, inPersonal]) => inPersonal))
  expect(workspaceScopeKey(captureWorkspaceContext())).toBe(scopeOf('u1', '', server))
  enterTeam()
  expect(belongs()).toEqual(Object.values(scopes).map(([, , inTeam]) => inTeam))
  // A record without a scope counts as personal, so claiming it inside a team is refused.
  expect(() => claimRecordWorkspace({})).toThrow(expect.objectContaining({ kind: 'stale' }))
})

/**
 * Written out by hand because keys are compared as text: another order of the fields would no
 * longer match.
 */
function scopeOf(account: string, teamId: string, host: string) {
  return `{"account":"${account}","teamId":"${teamId}","server":"${host}"}`
}

test('work goes on only in the space and under the login that it began with', () => {
  enterTeam()
  const context = captureWorkspaceContext()
  expect(isWorkspaceContextCurrent(context)).toBe(true)
  workspaceBoot.status = 'choose'
  expect(() => claimRecordWorkspace({ creation_scope: workspaceScopeKey(context) })).toThrow(
    expect.objectContaining({ kind: 'login' }),
  )
  workspaceBoot.status = 'ready'
  // Neither the revision nor the token is part of the scope key.
  teamSession.revision++
  teamSession.token = 'renewed'
  expect(isWorkspaceContextCurrent(context)).toBe(true)

  // A team token of another login never leaves the phone.
  teamSession.ownerToken = 'the login before'
  // The context is taken just now, so it can't be stale; the refusal comes from the team's token.
  expect(isWorkspaceContextCurrent(captureWorkspaceContext())).toBe(false)

  enterTeam()
  teamSession.teamId = 't2'
  expect(isWorkspaceContextCurrent(context)).toBe(false)
})
