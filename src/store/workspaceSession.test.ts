/*
 * Follows one module instance through sign-in, sign-out and team changes, and checks which space
 * and token count at each step. The tests share its state and depend on their order: the first
 * needs the startup login unused, since the first boot that begins uses it up.
 */
import { computed } from 'vue'
import { expect, test } from 'vitest'
import { writeStorage } from '@/platform/storage'

// The module looks for the login of the last run as it loads.
writeStorage('token', 'login 1')
/**
 * Static imports are hoisted above the write; the module would then find no login and start as
 * "ready" instead of "loading".
 */
const {
  beginWorkspaceBoot,
  currentLocalListKey,
  effectiveAuthToken,
  isWorkspaceReady,
  isWorkspaceUsable,
  loadWorkspaceChoice,
  removeLoginToken,
  resetTeamSession,
  saveWorkspaceChoice,
  teamSession,
  workspaceBoot,
  writeLoginToken,
} = await import('./workspaceSession')

test('the first boot restores the space, every later login chooses', () => {
  expect(workspaceBoot).toMatchObject({ status: 'loading', mode: 'choose' })

  beginWorkspaceBoot('42')
  expect(workspaceBoot).toEqual({
    account: '42',
    token: 'login 1',
    mode: 'restore',
    status: 'loading',
  })
  expect(teamSession.revision).toBe(0)
  expect([isWorkspaceReady(), isWorkspaceUsable()]).toEqual([false, false])

  workspaceBoot.status = 'ready'
  beginWorkspaceBoot('42')
  expect(isWorkspaceReady()).toBe(true)

  removeLoginToken()
  expect(isWorkspaceReady()).toBe(true)
  beginWorkspaceBoot('')
  expect(workspaceBoot).toMatchObject({ mode: 'choose', status: 'ready' })

  writeLoginToken('login 1')
  // The boot still belongs to the signed-out state: its token is "", not "login 1", so even the
  // personal space has to wait for `beginWorkspaceBoot`.
  expect([isWorkspaceReady(), isWorkspaceUsable()]).toEqual([false, false])
  beginWorkspaceBoot('42')
  expect(workspaceBoot).toMatchObject({ mode: 'choose', status: 'loading' })
  expect([isWorkspaceReady(), isWorkspaceUsable()]).toEqual([false, true])
  // One reset for the signed-out boot and one for the new login; restoring and the repeated call
  // added none.
  expect(teamSession.revision).toBe(2)
})

test('a screen that opened signed out follows the next sign-in', () => {
  removeLoginToken()
  beginWorkspaceBoot('')
  const isReady = computed(isWorkspaceReady)
  // Reading it here matters: a computed is lazy and collects its dependencies, here while signed
  // out, only when evaluated.
  expect(isReady.value).toBe(true)

  writeLoginToken('login 2')
  beginWorkspaceBoot('42')
  expect(isReady.value).toBe(false)
  workspaceBoot.status = 'ready'
  expect(isReady.value).toBe(true)
})

test('a team token is sent only under the login that it was made for', () => {
  writeLoginToken('login 1')
  expect(effectiveAuthToken()).toBe('login 1')
  Object.assign(teamSession, { teamId: 't1', token: 'team 1', ownerToken: 'login 1' })
  expect(effectiveAuthToken()).toBe('team 1')
  expect(currentLocalListKey('42')).toBe('team_local_list_42_t1')

  // The team stays selected, but its `ownerToken` is still "login 1", so the result is "" rather
  // than either token until the reset.
  writeLoginToken('login 2')
  expect(effectiveAuthToken()).toBe('')
  resetTeamSession()
  expect(effectiveAuthToken()).toBe('login 2')
  expect(currentLocalListKey('42')).toBe('user_local_list_42')
})

test('each account has a choice of its own on each server', () => {
  saveWorkspaceChoice('42', 'https://one/', 't1')
  expect(loadWorkspaceChoice('42', 'https://one/')).toBe('t1')
  expect(loadWorkspaceChoice('42', 'https://two/')).toBe('')
  expect(loadWorkspaceChoice('43', 'https://one/')).toBe('')
})
