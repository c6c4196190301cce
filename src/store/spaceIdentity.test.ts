/*
 * Puts the session and the user through changes and checks the identity's number, both as a
 * watched value and as what `latestRun` goes by. The tests share that state, so they compare
 * numbers with each other and not with fixed ones.
 */
import { nextTick, watch } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { latestRun } from '@/common/latestRun'
import { storeServerChoice } from '@/common/serverChoice'
import { spaceIdentity } from './spaceIdentity'
import { accountRevision, userInfo } from './userInfo'
import {
  removeLoginToken,
  replaceTeamToken,
  resetTeamSession,
  teamSession,
  writeLoginToken,
} from './workspaceSession'

test('every change of login, account, space or server is seen, and makes what runs stale', async () => {
  const seen = vi.fn<(identity: number) => void>()
  onTestFinished(watch(spaceIdentity, seen))
  const runs = latestRun(spaceIdentity)
  // The order counts: `resetTeamSession` has a team to leave only after the change before it.
  const changes = [
    () => writeLoginToken('one'),
    () => Object.assign(userInfo, { isLogin: true, user_id: '42' }),
    () => Object.assign(teamSession, { teamId: 't1', revision: teamSession.revision + 1 }),
    resetTeamSession,
    () => storeServerChoice('env', 'dev'),
    () => writeLoginToken('another'),
    removeLoginToken,
  ]
  for (const [at, change] of changes.entries()) {
    const isCurrent = runs.start()
    change()
    expect(isCurrent()).toBe(false)
    // Vue calls watchers in batches, so without this wait several changes could reach `seen` as
    // one call. `isCurrent` needs no wait: reading a computed value brings it up to date.
    await nextTick()
    expect(seen).toHaveBeenCalledTimes(at + 1)
  }
  expect(new Set(seen.mock.calls.map(([identity]) => identity)).size).toBe(changes.length)
})

test('a change back is a change, what stays the same is none', () => {
  writeLoginToken('one')
  const before = spaceIdentity()
  writeLoginToken('one')
  Object.assign(userInfo, { user_id: userInfo.user_id, nickname: 'Mei' })
  Object.assign(teamSession, { teamName: 'New name', revision: teamSession.revision + 1 })
  replaceTeamToken('renewed', 'later')
  accountRevision.value++
  expect(spaceIdentity()).toBe(before)

  // The identity counts changes instead of naming the token, so a return to 'one' gives another
  // number.
  writeLoginToken('another')
  writeLoginToken('one')
  expect(spaceIdentity()).not.toBe(before)
})
